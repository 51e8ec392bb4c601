// LCASE and UCASE of wide text, for the letters of today's Latin, Greek, Cyrillic and Armenian.
//
// The C library's own functions know no letters beyond A to Z unless a locale is set, and no two systems
// have the same locales.

#include "text/wstring.h"

#include <stdbool.h>
#include <stddef.h>

enum { CASEMODE_ASCII = 1, ASCII_END = 0x80 };

// Small letters: every step-th from first to last stands `distance` behind its capital.
typedef struct {
    uint16_t first, last;
    int16_t  distance;
    uint8_t  step;
} LETTERS;

static const LETTERS letters[] = {
    { 'a',    'z',     32, 1 },
    { 0x00E0, 0x00F6,  32, 1 },  // Latin with accents
    { 0x00F8, 0x00FE,  32, 1 },
    { 0x00FF, 0x00FF, -121, 1 },
    { 0x0101, 0x012F,   1, 2 },
    { 0x0133, 0x0137,   1, 2 },
    { 0x013A, 0x0148,   1, 2 },
    { 0x014B, 0x0177,   1, 2 },
    { 0x017A, 0x017E,   1, 2 },
    { 0x01A1, 0x01A1,   1, 1 },
    { 0x01B0, 0x01B0,   1, 1 },
    { 0x01F9, 0x021F,   1, 2 },
    { 0x0223, 0x0233,   1, 2 },
    { 0x1E01, 0x1E95,   1, 2 },
    { 0x1EA1, 0x1EFF,   1, 2 },
    { 0x03AC, 0x03AC,  38, 1 },  // Greek
    { 0x03AD, 0x03AF,  37, 1 },
    { 0x03B1, 0x03C1,  32, 1 },
    { 0x03C3, 0x03CB,  32, 1 },
    { 0x03C2, 0x03C2,  31, 1 },  // the sigma that ends a word: no capital becomes it
    { 0x03CC, 0x03CC,  64, 1 },
    { 0x03CD, 0x03CE,  63, 1 },
    { 0x0430, 0x044F,  32, 1 },  // Cyrillic
    { 0x0450, 0x045F,  80, 1 },
    { 0x0461, 0x0481,   1, 2 },
    { 0x048B, 0x04BF,   1, 2 },
    { 0x04C2, 0x04CE,   1, 2 },
    { 0x04D1, 0x052F,   1, 2 },
    { 0x0561, 0x0586,  48, 1 },  // Armenian
};

static ZQWCHAR changeletter(ZQWCHAR c, bool tocapital, size_t rows)
{
    for( const LETTERS *row = letters; row < letters + rows; row++ ) {
        const int shift = tocapital ? 0 : row->distance;
        const int place = (int)c + shift - row->first;
        if( place >= 0 && place <= row->last - row->first && place % row->step == 0 ) {
            return (ZQWCHAR)(tocapital ? c - row->distance : c + row->distance);
        }
    }
    return c;
}

static ZQWCHAR *changecase(const ZQWCHAR *text, bool tocapital, int32_t mode)
{
    const size_t allrows = sizeof letters / sizeof *letters;
    ZQWCHAR *result = zq_hWideFrom( text, zq_hWideLen( text ) );
    for( ZQWCHAR *p = result; *p; p++ ) {
        *p = changeletter( *p, tocapital, mode == CASEMODE_ASCII || *p < ASCII_END ? 1 : allrows );
    }
    return result;
}

ZQWCHAR *ZQCALL zq_WstrLcase2(const ZQWCHAR *text, int32_t mode)
{
    return changecase( text, false, mode );
}

ZQWCHAR *ZQCALL zq_WstrUcase2(const ZQWCHAR *text, int32_t mode)
{
    return changecase( text, true, mode );
}
