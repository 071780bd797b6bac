/*
 * Registers the lists of stored stock adjustments and production documents.
 */
#pragma once

void registerOpsbenchQueries();
