/*
 * Registers the windows for repair orders and labour charges.
 */
#pragma once

void registerRepairWindows();
