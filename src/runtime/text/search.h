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

static size_t findany(const CHAR *text, size_t len, size_t from, const CHAR *set, size_t setlen)
{
    for( size_t i = from; i < len; i++ ) {
        if( among( text[i], set, setlen ) ) {
            return i;
        }
    }
    return NOTFOUND;
}

// The last place that begins at or before from.
static size_t findlast(const CHAR *text, size_t len, size_t from, const CHAR *pattern, size_t patternlen)
{
    if( patternlen == 0 || patternlen > len ) {
        return NOTFOUND;
    }
    size_t i = from < len - patternlen ? from : len - patternlen;
    do {
        if( text[i] == *pattern && memcmp( text + i, pattern, patternlen * sizeof( CHAR ) ) == 0 ) {
            return i;
        }
    } while( i-- > 0 );
    return NOTFOUND;
}

static size_t findlastany(const CHAR *text, size_t len, size_t from, const CHAR *set, size_t setlen)
{
    for( size_t i = from < len ? from + 1 : len; i-- > 0; ) {
        if( among( text[i], set, setlen ) ) {
            return i;
        }
    }
    return NOTFOUND;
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
        while( r.end > 0 && among( text[r.end - 1], set, setlen ) ) {
            r.end--;
        }
    }
    if( sides & TRIM_LEFT ) {
        while( r.begin < r.end && among( text[r.begin], set, setlen ) ) {
            r.begin++;
        }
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
