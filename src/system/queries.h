/*
 * Declares the call that registers the transfer, return and account windows.
 */
#pragma once

void registerSystemQueries();
