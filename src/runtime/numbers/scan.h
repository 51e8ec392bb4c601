// Numbers as READ and INPUT take them: "true" is -1. Integers also come from "1e3" and "2.5", which round.
#ifndef ZQ_SCAN_H
#define ZQ_SCAN_H

#include "zq.h"

double   zq_hScanDouble(const char *text, size_t len);
int64_t  zq_hScanInt(const char *text, size_t len);
uint64_t zq_hScanUInt(const char *text, size_t len);

#endif
