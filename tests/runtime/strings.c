// Strings where memory is at stake: texts inside their own target, fixed-length buffers, and
// temporaries that are passed on from call to call.
#include <stdio.h>
#include "text/string.h"

// Runs the string functions in one long sequence on two variables, a and b, and on a small
// character buffer, comparing the text after each step with what is expected. The steps build on
// each other: a and the buffer carry their contents from one check to the next, so moving a step
// changes what later ones should see. Failures are counted and printed with their line, and the
// run goes on to the end.
ZQSTRING *ZQCALL zq_StrConcat(ZQSTRING *, const void *, ZQINT, const void *, ZQINT);
ZQSTRING *ZQCALL zq_StrConcatByref(void *, ZQINT, const void *, ZQINT, int32_t);
ZQSTRING *ZQCALL zq_StrAllocTempDescF(const void *, ZQINT);
ZQSTRING *ZQCALL zq_StrAllocTempDescZ(const char *);
ZQSTRING *ZQCALL zq_StrAllocTempResult(const ZQSTRING *);
ZQSTRING *ZQCALL zq_StrMid(const ZQSTRING *, ZQINT, ZQINT);
ZQSTRING *ZQCALL zq_TrimEx(const ZQSTRING *, const ZQSTRING *);
ZQINT ZQCALL zq_StrInstr(ZQINT, const ZQSTRING *, const ZQSTRING *);
ZQINT ZQCALL zq_StrInstrRev(const ZQSTRING *, const ZQSTRING *, ZQINT);
int32_t ZQCALL zq_StrCompare(const void *, ZQINT, const void *, ZQINT);
void ZQCALL zq_StrAssignMid(ZQSTRING *, ZQINT, ZQINT, const ZQSTRING *);
void ZQCALL zq_StrLset(ZQSTRING *, const ZQSTRING *);
void ZQCALL zq_StrRset(ZQSTRING *, const ZQSTRING *);
void ZQCALL zq_StrSwap(void *, ZQINT, int32_t, void *, ZQINT, int32_t);

static int failures;

static void check(int line, const char *got, size_t gotlen, const char *want)
{
    // One byte more than the length is compared, so the terminating zero must be there too, even
    // behind an empty text.
    if( gotlen != strlen( want ) || memcmp( got, want, gotlen + 1 ) != 0 ) {
        printf( "line %d: \"%s\" (%d) in place of \"%s\"\n", line, got, (int)gotlen, want );
        failures++;
    }
}

// S is evaluated twice, so it should be a plain pointer and not a call. __LINE__ gives the line of
// the check that uses the macro.
#define TEXT( S, WANT )   check( __LINE__, (S)->data, (S)->len, WANT )
#define BUFFER( B, WANT ) check( __LINE__, B, strlen( B ), WANT )
#define NUMBER( N, WANT ) do { if( (N) != (WANT) ) { printf( "line %d\n", __LINE__ ); failures++; } } while( 0 )

static ZQSTRING *lit(const char *text)
{
    return zq_StrAllocTempDescZ( text );
}

int main(void)
{
    // This size marks an operand as a ZQSTRING; plain characters come with 0 or the size of their
    // array.
    enum { STR = ZQ_SIZE_STRING };
    ZQSTRING a = { 0 }, b = { 0 };

    // Parts of a string, and the string itself, go back into it.
    zq_StrAssign( &a, STR, "0123456789", 11, 0 );
    // The source lies inside the target, so the old characters must last until they have been
    // copied.
    zq_StrAssign( &a, STR, a.data + 3, 0, 0 );
    TEXT( &a, "3456789" );
    zq_StrConcatByref( &a, STR, &a, STR, 0 );
    zq_StrConcatByref( &a, STR, &a, STR, 0 );
    // Two doublings have made 28 characters of 7, so this points at the last two, "89", in memory
    // that may have to move to make room for them.
    zq_StrConcatByref( &a, STR, a.data + 26, 0, 0 );
    TEXT( &a, "345678934567893456789345678989" );
    zq_StrAssign( &a, STR, zq_StrMid( &a, 2, 3 ), STR, 0 );
    TEXT( &a, "456" );

    // A chain of temporaries, short and long, and one that a literal's record begins.
    for( int i = 0; i < 100; i++ ) {
        ZQSTRING *s = lit( "" );
        char want[101] = "";
        for( int n = 0; n < i; n++ ) {
            s = zq_StrConcat( &(ZQSTRING){ 0 }, s, STR, n & 1 ? "ab" : "c", 0 );
            strcat( want, n & 1 ? "ab" : "c" );
            // At most 97 characters before a piece of two make 99, which fits into want with its
            // zero.
            if( strlen( want ) > 97 ) {
                break;
            }
        }
        zq_StrAssign( &b, STR, zq_StrMid( s, 1, -1 ), STR, 0 );
        TEXT( &b, want );
    }

    // A function's result moves; its variable may be used again.
    ZQSTRING result = { 0 };
    zq_StrAssign( &result, STR, "a text that is too long for a small record", 0, 0 );
    ZQSTRING *moved = zq_StrAllocTempResult( &result );
    // The characters now belong to the temporary, which is why result is not deleted at the end.
    NUMBER( result.data == NULL, 1 );
    zq_StrAssign( &a, STR, zq_TrimEx( moved, lit( "a " ) ), STR, 0 );
    TEXT( &a, "text that is too long for a small record" );

    // What is left of a long text keeps none of its room.
    zq_StrAssign( &a, STR, zq_StrMid( zq_hTempAlloc( 1000000 ), 1, 0 ), STR, 0 );
    NUMBER( a.size < 10000, 1 );

    // STRING * 5: a buffer of 6 bytes, filled with zeros, written in place.
    char fixed[8] = "......!";
    zq_StrAssign( fixed, 6, "ab", 3, -1 );
    NUMBER( memcmp( fixed, "ab\0\0\0\0!", 8 ), 0 );
    zq_StrLset( zq_StrAllocTempDescF( fixed, 6 ), lit( "c" ) );
    BUFFER( fixed, "c    " );
    // A text that is too long keeps its first five characters, even when set to the right.
    zq_StrRset( zq_StrAllocTempDescF( fixed, 6 ), lit( "1234567" ) );
    BUFFER( fixed, "12345" );
    // Only two places are left from position 4, so the z is dropped and the length stays the same.
    zq_StrAssignMid( zq_StrAllocTempDescF( fixed, 6 ), 4, -1, lit( "xyz" ) );
    BUFFER( fixed, "123xy" );
    zq_StrConcatByref( fixed, 6, "more", 0, -1 );
    BUFFER( fixed, "123xy" );
    zq_StrAssign( &a, STR, "longer than five", 0, 0 );
    // Each side takes the other's text: the buffer cuts it to five characters, while the variable
    // takes all it gets.
    zq_StrSwap( fixed, 6, -1, &a, STR, 0 );
    BUFFER( fixed, "longe" );
    TEXT( &a, "123xy" );
    NUMBER( fixed[6], '!' );

    // Never-assigned and empty texts.
    ZQSTRING none = { 0 };
    NUMBER( zq_StrCompare( &none, STR, "", 1 ), 0 );
    NUMBER( zq_StrInstr( 1, &none, lit( "a" ) ), 0 );
    NUMBER( zq_StrInstr( 1, lit( "abc" ), &none ), 0 );
    // b held a long text before; now it must have a terminating zero to read, though the source
    // has no data at all.
    zq_StrAssign( &b, STR, &none, STR, 0 );
    TEXT( &b, "" );

    NUMBER( zq_StrInstr( 2, lit( "abcabc" ), lit( "bc" ) ), 2 );
    // The match at 2 begins before the start position, so the next one counts.
    NUMBER( zq_StrInstr( 3, lit( "abcabc" ), lit( "bc" ) ), 5 );
    NUMBER( zq_StrInstrRev( lit( "abcabc" ), lit( "bc" ), -1 ), 5 );
    // Searching back from 4 passes over the match that begins at 5; -1 above starts from the end.
    NUMBER( zq_StrInstrRev( lit( "abcabc" ), lit( "bc" ), 4 ), 2 );
    // Bytes compare as unsigned: as a signed char, 0x80 would come before "a".
    NUMBER( zq_StrCompare( "\x80", 0, "a", 0 ) > 0, 1 );
    NUMBER( zq_StrCompare( "ab", 0, "abc", 0 ) < 0, 1 );
    zq_StrDelete( &a );
    zq_StrDelete( &b );
    return failures > 0;
}
