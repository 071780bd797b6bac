#pragma once

// Makes known the windows of stocktaking, re-pricing, quotations, orders and production.
void registerOtherDocuments();
