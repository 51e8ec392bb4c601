// What the files on wide strings share.
#ifndef ZQ_WSTRING_H
#define ZQ_WSTRING_H

#include "text/string.h"

// Heap buffers for results; len does not count the terminator.
ZQWCHAR *zq_hWideAlloc(size_t len);
ZQWCHAR *zq_hWideFrom(const ZQWCHAR *text, size_t len);
ZQWCHAR *zq_hWideFromText(const char *text, size_t len);
ZQSTRING *ZQCALL zq_WstrToStr(const ZQWCHAR *text);

// Writes a code point, which takes a pair of characters where they have 16 bits; returns its end.
ZQWCHAR *zq_hWidePut(ZQWCHAR *to, uint32_t code);

#endif
