// Searching and trimming, for narrow and wide text alike.
//
// Include it once per file, with CHAR defined as the character type. Positions count from 0 here;
// NOTFOUND means none.
#include <stddef.h>
#include <string.h>

#define NOTFOUND ((size_t)-1)

static int among(CHAR c, const CHAR *set, size_t setlen)
{
    for( size_t i = 0; i < setlen; i++ ) {
        if( set[i] == c ) {
            return 1;
        }
    }
    return 0;
}

static const CHAR *findchar(const CHAR *from, const CHAR *end, CHAR c)
{
    if( sizeof( CHAR ) == 1 ) {
        return memchr( from, (unsigned char)c, end - from );
    }
    while( from < end && *from != c ) {
        from++;
    }
    return from < end ? from : NULL;
}

// The first place of the pattern at or after from.
static size_t find(const CHAR *text, size_t len, size_t from, const CHAR *pattern, size_t patternlen)
{
    if( patternlen == 0 || from + patternlen > len ) {
        return NOTFOUND;
    }
    const CHAR *end = text + len - patternlen + 1;
    const CHAR *p = text + from;
    while( (p = findchar( p, end, *pattern )) != NULL ) {
        if( patternlen == 1 || memcmp( p + 1, pattern + 1, (patternlen - 1) * sizeof( CHAR ) ) == 0 ) {
            return p - text;
        }
        p++;
    }
    return NOTFOUND;
}

// How many characters from a place on, in steps of 1 or -1, are in the set, or are not. The table knows the last byte
// of each one in the set: of a narrow one that is all.
static size_t runbytable(const CHAR *text, size_t at, int step, size_t count, const CHAR *set, size_t setlen, int isin)
{
    enum { BYTES = 256 };
    char known[BYTES] = { 0 };
    for( size_t i = 0; i < setlen; i++ ) {
        known[(unsigned char)set[i]] = 1;
    }
    for( size_t passed = 0; passed < count; passed++, at += (size_t)step ) {
        int found = known[(unsigned char)text[at]] && (sizeof( CHAR ) == 1 || among( text[at], set, setlen ));
        if( found != isin ) {
            return passed;
        }
    }
    return count;
}

// The same for all lengths. Most runs end soon, and there the table would not pay.
static inline size_t run(const CHAR *text, size_t at, int step, size_t count, const CHAR *set, size_t setlen, int isin)
{
    enum { SOON = 8 };
    size_t plain = setlen == 1 || count < SOON ? count : SOON;
    for( size_t passed = 0; passed < plain; passed++, at += (size_t)step ) {
        if( among( text[at], set, setlen ) != isin ) {
            return passed;
        }
    }
    return plain == count ? count : plain + runbytable( text, at, step, count - plain, set, setlen, isin );
}

static size_t findany(const CHAR *text, size_t len, size_t from, const CHAR *set, size_t setlen)
{
    size_t passed = run( text, from, 1, len - from, set, setlen, 0 );
    return passed < len - from ? from + passed : NOTFOUND;
}

static int holds(const CHAR *block, size_t len, CHAR c)
{
    CHAR found = 0;             // as wide as they are, for vector code
    for( size_t i = 0; i < len; i++ ) {
        found |= block[i] == c;
    }
    return found;
}

// The last place that begins at or before from.
static size_t findlast(const CHAR *text, size_t len, size_t from, const CHAR *pattern, size_t patternlen)
{
    enum { BLOCK = 64 };        // a constant length becomes vector code
    if( patternlen == 0 || patternlen > len ) {
        return NOTFOUND;
    }
    size_t end = (from < len - patternlen ? from : len - patternlen) + 1;
    while( end > 0 ) {
        size_t begin = end > BLOCK ? end - BLOCK : 0;   // most blocks hold no first character
        if( end - begin == BLOCK && !holds( text + begin, BLOCK, *pattern ) ) {
            end = begin;
        }
        for( ; end > begin; end-- ) {
            const CHAR *p = text + end - 1;
            if( *p == *pattern && memcmp( p, pattern, patternlen * sizeof( CHAR ) ) == 0 ) {
                return end - 1;
            }
        }
    }
    return NOTFOUND;
}

static size_t findlastany(const CHAR *text, size_t len, size_t from, const CHAR *set, size_t setlen)
{
    size_t count = from < len ? from + 1 : len;
    size_t passed = run( text, count - 1, -1, count, set, setlen, 0 );
    return passed < count ? count - 1 - passed : NOTFOUND;
}

// INSTR and INSTRREV with the dialect's positions: from 1, 0 = not found, a start of -1 in
// INSTRREV = from the end.
typedef size_t SEARCH(const CHAR *, size_t, size_t, const CHAR *, size_t);

static ptrdiff_t instr(SEARCH *search, ptrdiff_t start, const CHAR *text, size_t len,
                       const CHAR *pattern, size_t patternlen)
{
    if( start < 1 || (size_t)start > len || patternlen == 0 ) {
        return 0;
    }
    return search( text, len, start - 1, pattern, patternlen ) + 1;
}

static ptrdiff_t instrrev(SEARCH *search, ptrdiff_t start, const CHAR *text, size_t len,
                          const CHAR *pattern, size_t patternlen)
{
    if( start == -1 || start > (ptrdiff_t)len ) {
        start = len;
    }
    return instr( search, start, text, len, pattern, patternlen );
}

// Where the text begins and ends after trimming.
typedef struct {
    size_t begin;
    size_t end;
} RANGE;

enum { TRIM_LEFT = 1, TRIM_RIGHT = 2, TRIM_BOTH = 3 };

static RANGE trimany(const CHAR *text, size_t len, const CHAR *set, size_t setlen, int sides)
{
    RANGE r = { 0, len };
    if( sides & TRIM_RIGHT ) {
        r.end -= run( text, len - 1, -1, len, set, setlen, 1 );
    }
    if( sides & TRIM_LEFT ) {
        r.begin = run( text, 0, 1, r.end, set, setlen, 1 );
    }
    return r;
}

// Removes whole copies of the pattern.
static RANGE trimtext(const CHAR *text, size_t len, const CHAR *pattern, size_t patternlen, int sides)
{
    RANGE r = { 0, len };
    size_t bytes = patternlen * sizeof( CHAR );
    if( patternlen == 0 ) {
        return r;
    }
    if( sides & TRIM_RIGHT ) {
        while( r.end >= patternlen && memcmp( text + r.end - patternlen, pattern, bytes ) == 0 ) {
            r.end -= patternlen;
        }
    }
    if( sides & TRIM_LEFT ) {
        while( r.end - r.begin >= patternlen && memcmp( text + r.begin, pattern, bytes ) == 0 ) {
            r.begin += patternlen;
        }
    }
    return r;
}

// The part that MID means; length -1 = the rest.
static RANGE midrange(size_t len, ptrdiff_t start, ptrdiff_t length)
{
    if( start < 1 || (size_t)start > len ) {
        return (RANGE){ 0, 0 };
    }
    size_t begin = start - 1;
    size_t count = length < 0 || (size_t)length > len - begin ? len - begin : (size_t)length;
    return (RANGE){ begin, begin + count };
}

static size_t clampcount(ptrdiff_t count, size_t len)
{
    return count <= 0 ? 0 : (size_t)count < len ? (size_t)count : len;
}
