#pragma once

// Registers the analysis of the gross profit with its ten views.
void registerGrossProfit();
