// Wide strings: assignment, concatenation, comparison and conversion.
//
// A result is a heap buffer that the program frees with zq_WstrDelete. Arguments are never freed
// here: nothing tells a result from a program's own buffer.
#include <stdlib.h>
#include <wchar.h>
#include "text/wstring.h"

// Length in ZQWCHAR units without the terminator. Null counts as empty, and the other functions
// rely on that to accept null arguments.
size_t zq_hWideLen(const ZQWCHAR *text)
{
    if( !text ) {
        return 0;
    }
    // Not everywhere are these characters C's.
    if( sizeof( wchar_t ) == sizeof( ZQWCHAR ) && (uintptr_t)text % sizeof( wchar_t ) == 0 ) {
        // wcslen may expect aligned characters, so text at an odd address is counted by the loop
        // below instead.
        return wcslen( (const wchar_t *)text );
    }
    size_t len = 0;
    while( text[len] ) {
        len++;
    }
    return len;
}

ZQWCHAR *zq_hWideAlloc(size_t len)
{
    // Tested before the multiplication, so that the byte count, terminator included, cannot wrap
    // around or pass ZQ_STR_LIMIT.
    if( len >= ZQ_STR_LIMIT / sizeof( ZQWCHAR ) ) {
        zq_hAbort( ZQ_ERR_MEMORY );
    }
    ZQWCHAR *text = zq_hAlloc( (len + 1) * sizeof( ZQWCHAR ) );
    // Only the last place is set. The caller fills those before it, or puts a terminator further
    // ahead when the text turns out shorter.
    text[len] = 0;
    return text;
}

ZQWCHAR *zq_hWideFrom(const ZQWCHAR *text, size_t len)
{
    ZQWCHAR *copy = zq_hWideAlloc( len );
    // memcpy must not be given a null pointer, even for no bytes, and a null text arrives here
    // with len 0.
    if( len > 0 ) {
        memcpy( copy, text, len * sizeof( ZQWCHAR ) );
    }
    return copy;
}

ZQWCHAR *zq_hWideFromText(const char *text, size_t len)
{
    ZQWCHAR *copy = zq_hWideAlloc( len );
    // Relies on a byte never becoming more than one character, so len places are enough. Several
    // bytes may become one; the terminator goes where zq_hWiden stopped.
    copy[zq_hWiden( copy, text, len )] = 0;
    return copy;
}

ZQWCHAR *ZQCALL zq_WstrAlloc(ZQINT len)
{
    // Room for len characters, but the text starts out empty; a negative len counts as 0.
    ZQWCHAR *text = zq_hWideAlloc( len > 0 ? len : 0 );
    *text = 0;
    return text;
}

void ZQCALL zq_WstrDelete(const ZQWCHAR *text)
{
    free( (void *)text );
}

// ---------------------------------------------------------------------------- assignment

// Room for len characters at offset at in a buffer of size characters (0 = unknown).
static size_t fitting(size_t at, ZQINT size, size_t len)
{
    if( size <= 0 ) {
        return len;
    }
    // Compared by addition, because size - 1 - at would wrap around if at were too large. Size 10
    // and at 4 leave room for 5 characters and the terminator; at 9 leaves none.
    size_t room = at + 1 < (size_t)size ? size - 1 - at : 0;
    return len < room ? len : room;
}

static ZQWCHAR *settext(ZQWCHAR *target, size_t at, ZQINT size, const ZQWCHAR *text, size_t len)
{
    if( target == NULL ) {
        return target;
    }
    len = fitting( at, size, len );
    if( len > 0 ) {
        // The text may be part of the target, hence memmove, and hence the terminator only
        // afterwards: set earlier, it could wipe out a character still to be moved.
        memmove( target + at, text, len * sizeof( ZQWCHAR ) );
    }
    target[at + len] = 0;
    return target;
}

ZQWCHAR *ZQCALL zq_WstrAssign(ZQWCHAR *target, ZQINT size, const ZQWCHAR *source)
{
    return settext( target, 0, size, source, zq_hWideLen( source ) );
}

ZQWCHAR *ZQCALL zq_WstrConcatAssign(ZQWCHAR *target, ZQINT size, const ZQWCHAR *source)
{
    // Both lengths are taken before anything is written, so a text can be appended to itself: "ab"
    // with size 4 becomes "aba". If there is no room, only the terminator already there is written
    // again.
    return settext( target, zq_hWideLen( target ), size, source, zq_hWideLen( source ) );
}

void zq_hAssignTextWide(ZQWCHAR *target, ZQINT size, const char *text, size_t len)
{
    if( !target ) {
        return;
    }
    if( size > 0 && len > (size_t)size * ZQ_NARROW_MAX ) {
        len = (size_t)size * ZQ_NARROW_MAX;         // the buffer is full before that
    }
    uintptr_t from = (uintptr_t)text, to = (uintptr_t)target;
    // Widening in place would overwrite bytes not yet read: with two-byte characters, the first
    // one written already covers the second byte of the source.
    int overlap = from < to + len * sizeof( ZQWCHAR ) && to < from + len;       // both in one union
    // The limit is in characters but len is in bytes. With size 10, 12 bytes may or may not fit,
    // so they are widened apart and settext cuts the result by characters.
    if( overlap || fitting( 0, size, len ) < len ) {
        ZQWCHAR *wide = zq_hWideAlloc( len );
        settext( target, 0, size, wide, zq_hWiden( wide, text, len ) );
        free( wide );
    } else {
        target[zq_hWiden( target, text, len )] = 0;
    }
}

ZQWCHAR *ZQCALL zq_WstrAssignFromA(ZQWCHAR *target, ZQINT size, const void *source, ZQINT sourcesize)
{
    size_t len;
    const char *text = zq_hOperand( source, sourcesize, &len );
    zq_hAssignTextWide( target, size, text, len );
    // Freed only now, as text may point into the operand. This also happens for a null target,
    // where nothing was assigned.
    zq_hFreeOperand( source, sourcesize );
    return target;
}

static ZQSTRING *narrowed(const ZQWCHAR *text)
{
    size_t len = zq_hWideLen( text );
    // Short texts are converted on the stack and need no block of their own. Each character is
    // given room for ZQ_NARROW_MAX bytes.
    char part[256], *narrow = len <= sizeof part / ZQ_NARROW_MAX ? part : zq_hAlloc( len * ZQ_NARROW_MAX );
    ZQSTRING *s = zq_hTempFrom( narrow, zq_hNarrow( narrow, text, len ) );
    if( narrow != part ) {
        free( narrow );
    }
    return s;
}

ZQSTRING *ZQCALL zq_WstrAssignToA(void *target, ZQINT size, const ZQWCHAR *source, int32_t fixed)
{
    // ZQ_SIZE_STRING says that the source is a string record, not a plain buffer. The temporary is
    // handed over and not freed here.
    return zq_StrAssign( target, size, narrowed( source ), ZQ_SIZE_STRING, fixed );
}

ZQSTRING *ZQCALL zq_WstrAssignToA_Init(void *target, ZQINT size, const ZQWCHAR *source, ZQINT fixed)
{
    // fixed is a ZQINT here, unlike above; the comparison keeps every nonzero value nonzero,
    // whatever width it is passed on in.
    return zq_StrInit( target, size, narrowed( source ), ZQ_SIZE_STRING, fixed != 0 );
}

ZQSTRING *ZQCALL zq_WstrToStr(const ZQWCHAR *text)
{
    return narrowed( text );
}

ZQWCHAR *ZQCALL zq_StrToWstr(const char *text)
{
    return zq_hWideFromText( text, text ? strlen( text ) : 0 );
}

// ---------------------------------------------------------------------------- concatenation

ZQWCHAR *ZQCALL zq_WstrConcat(const ZQWCHAR *left, const ZQWCHAR *right)
{
    size_t leftlen = zq_hWideLen( left ), rightlen = zq_hWideLen( right );
    ZQWCHAR *result = zq_hWideAlloc( leftlen + rightlen );
    // Size 0 means no limit, as the buffer was made to fit. For "ab" and "cde" this puts a
    // terminator at 2, which the next call overwrites with "c".
    settext( result, 0, 0, left, leftlen );
    return settext( result, leftlen, 0, right, rightlen );
}

ZQWCHAR *ZQCALL zq_WstrConcatWA(const ZQWCHAR *left, const void *right, ZQINT rightsize)
{
    size_t leftlen = zq_hWideLen( left ), rightlen;
    const char *righttext = zq_hOperand( right, rightsize, &rightlen );
    ZQWCHAR *result = zq_hWideAlloc( leftlen + rightlen );
    settext( result, 0, 0, left, leftlen );
    zq_hAssignTextWide( result + leftlen, 0, righttext, rightlen );
    zq_hFreeOperand( right, rightsize );
    return result;
}

ZQWCHAR *ZQCALL zq_WstrConcatAW(const void *left, ZQINT leftsize, const ZQWCHAR *right)
{
    size_t leftlen, rightlen = zq_hWideLen( right );
    const char *lefttext = zq_hOperand( left, leftsize, &leftlen );
    ZQWCHAR *result = zq_hWideAlloc( leftlen + rightlen );
    // From bytes to characters: if 5 bytes became 4 characters, the right text must start at 4, or
    // a gap would remain.
    leftlen = zq_hWiden( result, lefttext, leftlen );
    zq_hFreeOperand( left, leftsize );
    return settext( result, leftlen, 0, right, rightlen );
}

// ---------------------------------------------------------------------------- comparison, length

int32_t ZQCALL zq_WstrCompare(const ZQWCHAR *left, const ZQWCHAR *right)
{
    // Static storage starts as zero, so this is an empty text that stands in for null.
    static const ZQWCHAR none[1];
    left = left ? left : none;
    right = right ? right : none;
    while( *left && *left == *right ) {
        left++;
        right++;
    }
    // Gives 1, 0 or -1 by unit value, without regard to language. "ab" against "abc" compares the
    // terminator with "c" and gives -1.
    return (*left > *right) - (*left < *right);
}

ZQINT ZQCALL zq_WstrLen(const ZQWCHAR *text)
{
    return zq_hWideLen( text );
}

void ZQCALL zq_WstrSwap(ZQWCHAR *left, ZQINT leftsize, ZQWCHAR *right, ZQINT rightsize)
{
    // The left text is saved before it is overwritten. Each side is cut to the other's buffer:
    // "hello" put into size 4 becomes "hel".
    ZQWCHAR *copy = zq_hWideFrom( left, zq_hWideLen( left ) );
    zq_WstrAssign( left, leftsize, right );
    zq_WstrAssign( right, rightsize, copy );
    free( copy );
}
