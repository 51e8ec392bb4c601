// PRINT USING.
//
// The format stands still between two items at a field whose literal text in front is printed;
// behind the last field it starts again. Numbers round as their decimal text does, halves up, so
// that 0.125 with "#.##" prints 0.13.
#include <math.h>
#include <stdlib.h>
#include "console/console.h"
#include "files/file.h"
#include "text/string.h"

// One PRINT USING under way. An item may call a procedure that has its own.
typedef struct ZQUSING {
    // The one that was under way when this began; drop() puts it back as the thread's current one.
    struct ZQUSING *outer;
    ZQSTRING format;
    // Offset where the next item looks for its field; 0 also stands for a format that starts
    // again.
    size_t   at;
} USING;

// A whole mask value, compared with == and not tested as a bit.
enum { LAST_ITEM = (int32_t)0x80000001 };

// ---------------------------------------------------------------------------- the format

typedef enum {
    FIELD_NONE,
    FIELD_NUMBER,
    FIELD_ALL,                  // &
    FIELD_WIDTH                 // ! and \ \ .
} FIELDKIND;

typedef struct {
    FIELDKIND kind;
    // printfield() moves on by this much once the item is printed.
    size_t length;              // in the format
    int width;                  // FIELD_WIDTH: characters
    int whole;                  // positions before the point, stars, dollars and commas included
    int decimals;
    // 0, 4 or 5; fewer carets are literal text.
    int exponent;               // count of ^
    // The plus has a position of its own that `whole` does not count.
    unsigned stars : 1, dollar : 1, commas : 1, plus : 1;
    char trailing;              // '+' or '-' behind the number, or 0
} FIELD;

// The character at an offset, 0 behind the end.
static char at(const ZQSTRING *format, size_t offset)
{
    // The 0 matches no format character, so the scanners may look one or two characters ahead
    // without checking the length.
    return offset < (size_t)format->len ? format->data[offset] : 0;
}

// What fills the positions in front of the digits, or marks the currency
static size_t skipprefix(const ZQSTRING *f, size_t p, FIELD *field)
{
    // The longest comes first: with "**" in front, the dollar of "**$" would never be reached.
    static const struct {
        char     text[4];
        unsigned stars : 1, dollar : 1;
    } prefixes[] = { { "**$", 1, 1 }, { "**", 1, 0 }, { "$$", 0, 1 } };
    for( size_t i = 0; i < sizeof prefixes / sizeof *prefixes; i++ ) {
        size_t len = strlen( prefixes[i].text );
        if( p + len <= (size_t)f->len && memcmp( f->data + p, prefixes[i].text, len ) == 0 ) {
            field->stars = prefixes[i].stars;
            field->dollar = prefixes[i].dollar;
            // The prefix gives room for digits as well. "$$##.##" has 4 whole positions and a
            // width of 7, so that 12.5 prints as " $12.50".
            field->whole += (int)len;
            return p + len;
        }
    }
    return p;
}

// Digits before the point, with commas between them
static size_t skipwhole(const ZQSTRING *f, size_t p, FIELD *field, int *digits)
{
    for( ;; p++ ) {
        if( at( f, p ) == '#' ) {
            // Only # counts as a digit here; `whole` grows for commas too.
            ++*digits;
        } else if( at( f, p ) == ',' && *digits > 0
                && (at( f, p + 1 ) == '#' || (at( f, p + 1 ) == '.' && at( f, p + 2 ) == '#')) ) {
            // Where the comma stands does not matter later: printpadded() groups by threes. A
            // comma without a # or ".#" behind it stays literal text.
            field->commas = 1;
        } else {
            return p;
        }
        field->whole++;
    }
}

static size_t skipdecimals(const ZQSTRING *f, size_t p, FIELD *field)
{
    // A point without a # behind it is not part of the field: "##." is a field of two digits and a
    // literal point.
    if( at( f, p ) == '.' && at( f, p + 1 ) == '#' ) {
        for( p++; at( f, p ) == '#'; p++ ) {
            field->decimals++;
        }
    }
    return p;
}

static size_t skipexponent(const ZQSTRING *f, size_t p, FIELD *field)
{
    enum { SHORT_EXPONENT = 4, LONG_EXPONENT = 5 };
    int carets = 0;
    // Stops at five, so a sixth caret is literal text.
    while( carets < LONG_EXPONENT && at( f, p + carets ) == '^' ) {
        carets++;
    }
    field->exponent = carets >= SHORT_EXPONENT ? carets : 0;
    return p + field->exponent;
}

static FIELD numberfield(const ZQSTRING *f, size_t begin)
{
    FIELD field = { .kind = FIELD_NONE, .plus = at( f, begin ) == '+' };
    int digits = 0;
    // field.plus is 0 or 1 and so steps over the sign.
    size_t p = skipprefix( f, begin + field.plus, &field );
    p = skipwhole( f, p, &field, &digits );
    p = skipdecimals( f, p, &field );
    // Without a single # there is no number: "+", "**" or "$$" alone are literal text. The kind is
    // still FIELD_NONE here, which is what the callers look at.
    if( digits + field.decimals == 0 ) {
        return field;
    }
    p = skipexponent( f, p, &field );
    // In "##-##" the minus is text between two fields.
    if( !field.plus && (at( f, p ) == '+' || at( f, p ) == '-') && at( f, p + 1 ) != '#' ) {
        field.trailing = at( f, p );
        p++;
    }
    field.kind = FIELD_NUMBER;
    field.length = p - begin;
    return field;
}

static FIELD fieldat(const ZQSTRING *f, size_t begin)
{
    size_t p = begin;
    switch( at( f, begin ) ) {
    case '&':
        return (FIELD){ .kind = FIELD_ALL, .length = 1 };
    case '!':
        return (FIELD){ .kind = FIELD_WIDTH, .length = 1, .width = 1 };
    case '\\':
        // Steps over the opening backslash first, then over blanks only.
        while( at( f, ++p ) == ' ' ) {
        }
        // No closing backslash right behind the blanks: the opening one is literal text.
        if( at( f, p ) != '\\' ) {
            break;
        }
        // Both backslashes count as places: with two blanks between them the width is 4.
        return (FIELD){ .kind = FIELD_WIDTH, .length = p + 1 - begin, .width = (int)(p + 1 - begin) };
    case '#': case '+': case '*': case '$': case '.':
        return numberfield( f, begin );
    }
    return (FIELD){ .kind = FIELD_NONE };
}

static void printpart(const ZQSTRING *f, size_t begin, size_t end, int32_t filenum)
{
    if( begin < end ) {
        zq_hOutput( filenum, f->data + begin, end - begin );
    }
}

// Prints literal text up to the next field or the end of the format.
static FIELD printliteral(USING *u, int32_t filenum)
{
    const ZQSTRING *f = &u->format;
    FIELD field = { .kind = FIELD_NONE };
    size_t begin = u->at;
    // Ends with u->at on the first character of a field, or behind the format with FIELD_NONE left
    // from the last character tried. The field itself is not skipped; that is up to printfield().
    while( u->at < (size_t)f->len && (field = fieldat( f, u->at )).kind == FIELD_NONE ) {
        // An underscore makes the next character literal. The text before it goes out, the new
        // part begins behind it, and the increment below passes the next character without trying
        // it as a field: "_##" prints # and then has a field of one digit. An underscore at the
        // very end prints as itself.
        if( f->data[u->at] == '_' && u->at + 1 < (size_t)f->len ) {
            printpart( f, begin, u->at, filenum );
            begin = ++u->at;
        }
        u->at++;
    }
    printpart( f, begin, u->at, filenum );
    if( field.kind == FIELD_NONE ) {
        // The format has run out, so the next scan begins at its start.
        u->at = 0;
    }
    return field;
}

// ---------------------------------------------------------------------------- numbers

enum { MAX_DIGITS = 24 };

// 0.ddd * 10^point; no digits = 0.
typedef struct {
    int  negative;
    int  count;
    // 12.5 has the digits 125 and point 2, 0.05 has the digit 5 and point -1.
    int  point;
    char digits[MAX_DIGITS];
} DECIMAL;

static DECIMAL fromuint(uint64_t value, int negative)
{
    DECIMAL d = { .negative = negative };
    // Zero must keep a count of 0, since the rounding and printing below test for that. The
    // longest 64-bit value has 20 digits and fits.
    if( value > 0 ) {
        d.count = d.point = (int)zq_hFormatUInt( d.digits, value );
    }
    return d;
}

static DECIMAL fromreal(double value, int precision)
{
    int exponent;
    DECIMAL d = fromuint( zq_hDecimal( fabs( value ), precision, &exponent ), value < 0 );
    // The exponent is the weight of the first digit, while `point` counts from in front of it.
    d.point = exponent + 1;
    return d;
}

// Keeps that many digits; halves round up.
static void roundto(DECIMAL *d, int keep)
{
    if( keep >= d->count ) {
        return;
    }
    // With keep 0 the first digit decides: 0.7 in "#" becomes 1. Below 0 the number is less than a
    // tenth of the last place and vanishes.
    int up = keep >= 0 && d->digits[keep] >= '5';
    d->count = keep > 0 ? keep : 0;
    if( !up ) {
        return;
    }
    int i = d->count;
    // The carry runs through nines, which are dropped, as digitof() gives zeros behind the last
    // digit. 1.96 kept to two digits becomes the single digit 2.
    while( i > 0 && d->digits[i - 1] == '9' ) {
        i--;
    }
    if( i > 0 ) {
        d->digits[i - 1]++;
        d->count = i;
    } else {
        // Nothing but nines, or no digit kept: 9.96 in "#.#" turns into the digit 1 with point 2,
        // which is 10.0.
        d->digits[0] = '1';
        d->count = 1;
        d->point++;
    }
}

// The digit with the weight 10^power.
static char digitof(const DECIMAL *d, int power)
{
    // Indexes outside the stored digits are zeros in front of or behind the number. For 12.5,
    // power 1 gives index 0 and power -1 gives index 2.
    int i = d->point - 1 - power;
    return i >= 0 && i < d->count ? d->digits[i] : '0';
}

// sign, $, digits and point, right-justified in the field's width.
static void printpadded(int32_t filenum, const FIELD *field, const DECIMAL *d, int places, int keepzero)
{
    // One comma for each full group of three behind the first digit: 3 places need none, 7 need
    // two.
    int commas = field->commas && places > 0 ? (places - 1) / 3 : 0;
    // A trailing sign is printed by printdecimal(), outside this width.
    char sign = field->trailing ? 0 : d->negative ? '-' : field->plus ? '+' : 0;
    int width = field->whole + field->plus + (field->decimals > 0 ? field->decimals + 1 : 0);
    int need = (sign != 0) + field->dollar + places + commas + (field->decimals > 0 ? field->decimals + 1 : 0);
    // -0.5 in "#.##" needs 5 positions and has 4, so it prints as "-.50" and not with a percent
    // sign.
    if( need > width && places == 1 && field->decimals > 0 && !keepzero && digitof( d, 0 ) == '0' ) {
        places = 0;                     // .50 where 0.50 has no room
        need--;
    }

    // One more for the percent sign in front of a number that is too wide. Such a number is
    // printed in full: 1234 in "##" gives "%1234".
    ZQSTRING *out = zq_hTempAlloc( (need > width ? need : width) + 1 );
    char *p = out->data;
    if( need > width ) {
        *p++ = '%';
    } else {
        // The filling goes in front of sign and dollar: -5 in "**##" prints as "**-5".
        memset( p, field->stars ? '*' : ' ', width - need );
        p += width - need;
    }
    if( sign ) {
        *p++ = sign;
    }
    if( field->dollar ) {
        *p++ = '$';
    }
    for( int power = places - 1; power >= 0; power-- ) {
        *p++ = digitof( d, power );
        // Behind the digits of weight 1000, 1000000 and so on, but not behind the units.
        if( commas > 0 && power > 0 && power % 3 == 0 ) {
            *p++ = ',';
        }
    }
    if( field->decimals > 0 ) {
        *p++ = '.';
        for( int i = 1; i <= field->decimals; i++ ) {
            *p++ = digitof( d, -i );
        }
    }
    zq_hOutput( filenum, out->data, p - out->data );
    ZQ_FREETEMP( out );
}

static void printexponent(int32_t filenum, const FIELD *field, DECIMAL *d)
{
    // One position is the sign's, unless the field has another place for it.
    int signplace = !field->plus && !field->trailing && field->whole > 1;
    // The places that are left for digits are all filled. 1234 in "##.##^^^^" has one place, keeps
    // three digits and prints as " 1.23E+03".
    int places = field->whole - signplace - field->dollar;
    places = places > 0 ? places : 0;
    // Must come before the exponent is taken, since a carry moves the point: 9.996 in the same
    // field becomes 1.00E+01.
    roundto( d, places + field->decimals );
    // Zero has no digits to shift and gets exponent 0.
    int exponent = d->count > 0 ? d->point - places : 0;
    d->point = places;
    printpadded( filenum, field, d, places, 1 );

    char text[ZQ_NUMBER_MAX], number[ZQ_NUMBER_MAX];
    size_t len = zq_hFormatUInt( number, abs( exponent ) );
    // The letter and the sign take two of the carets; two or three digits remain. A longer
    // exponent is printed in full all the same.
    size_t digits = field->exponent - 2;
    char *p = text;
    *p++ = 'E';
    *p++ = exponent < 0 ? '-' : '+';
    for( ; digits > len; digits-- ) {
        *p++ = '0';
    }
    memcpy( p, number, len );
    zq_hOutput( filenum, text, p + len - text );
}

static void printdecimal(int32_t filenum, const FIELD *field, DECIMAL *d)
{
    int negative = d->negative;
    if( field->exponent ) {
        printexponent( filenum, field, d );
    } else {
        // Counts from the first digit to the last decimal. For 0.125 in "#.##" that is 0 + 2
        // digits, and the 5 behind them rounds 12 up to 13.
        roundto( d, d->point + field->decimals );
        // A number that rounds to zero loses its minus: -0.001 in "#.##" prints as 0.00.
        if( d->count == 0 ) {
            d->negative = negative = 0;
        }
        int places = d->count > 0 && d->point > 1 ? d->point : 1;
        // A field without whole positions shows no zero in front of the point: 0.5 in ".##" prints
        // as ".50".
        printpadded( filenum, field, d, field->whole > 0 || places > 1 || digitof( d, 0 ) != '0' ? places : 0, 0 );
    }
    if( field->trailing ) {
        // A positive number gets a blank under a trailing minus, so that columns stay straight.
        zq_hOutput( filenum, negative ? "-" : field->trailing == '+' ? "+" : " ", 1 );
    }
}

// ---------------------------------------------------------------------------- items

// The value of one item: a number, or a narrow or wide text.
typedef struct {
    // Null for texts, and for reals that are not finite.
    const DECIMAL *number;
    const char    *text;        // for a number its text, for fields that are not for numbers
    const ZQWCHAR *wide;
    // Bytes of `text`, or characters of `wide` if that is set.
    size_t         len;
} ITEM;

static void printitemtext(int32_t filenum, const ITEM *item, size_t len)
{
    if( len == 0 ) {
        return;
    }
    if( item->wide ) {
        zq_hOutputWide( filenum, item->wide, len );
    } else {
        zq_hOutput( filenum, item->text, len );
    }
}

// For a field of so many places. On the console a character takes one. On graphics screens a byte does, and in files:
// programs read such fields by their bytes.
static void printfitting(int32_t filenum, const ITEM *item, size_t width)
{
    size_t len = item->len < width ? item->len : width, places = len;
    // Here places and bytes differ: a character of two bytes in a field of 3 is followed by two
    // blanks, in a file by one.
    if( !item->wide && filenum == ZQ_FILE_CONSOLE && !zq_hScreen ) {
        const char *at = item->text, *end = at + item->len;
        for( places = 0; places < width && at < end; places++ ) {
            zq_hDecode( &at, end, ZQ_ENC_PLAIN );
        }
        // Ends behind a whole character, so that cutting never splits one.
        len = (size_t)(at - item->text);
    }
    printitemtext( filenum, item, len );
    zq_hOutputBlanks( filenum, width - places );
}

static int32_t printfield(USING *u, int32_t filenum, const ITEM *item)
{
    // A scan from the start that finds no field has seen the entire format. One from further on
    // has set u->at to 0, and a second scan is worth making.
    int restarted = u->at == 0;
    FIELD field = printliteral( u, filenum );
    if( field.kind == FIELD_NONE && !restarted ) {
        field = printliteral( u, filenum );
    }
    if( field.kind == FIELD_NONE ) {
        return ZQ_ERR_ARGUMENT;         // a format without fields
    }

    if( field.kind == FIELD_NUMBER && item->number ) {
        // Rounding changes the digits in place, and the item is const.
        DECIMAL copy = *item->number;
        printdecimal( filenum, &field, &copy );
    } else if( field.kind == FIELD_WIDTH ) {
        printfitting( filenum, item, field.width );
    } else {
        // Texts in number fields come here too and are printed whole, whatever the field's width.
        printitemtext( filenum, item, item->len );
    }

    u->at += field.length;
    // The text behind the field goes out with this item and not with the next. "Total: ## pcs"
    // prints " pcs" at once, and the next item starts again with "Total: ".
    printliteral( u, filenum );
    return ZQ_OK;
}

static int32_t printitem(int32_t filenum, const ITEM *item, int32_t mask)
{
    ZQTHREAD *thread = zq_hThread();
    // Set only while the item itself goes out; the line end below is printed with it cleared.
    thread->moreitems = 1;
    int32_t error = thread->using_ ? printfield( thread->using_, filenum, item ) : ZQ_ERR_ARGUMENT;
    thread->moreitems = 0;
    // The line ends even if the item has failed; the error is reported after that.
    if( mask == LAST_ITEM ) {
        zq_hOutput( filenum, ZQ_EOL, ZQ_EOL_LEN );
    }
    return zq_hError( error );
}

int32_t ZQCALL zq_PrintUsingStr(int32_t filenum, const ZQSTRING *s, int32_t mask)
{
    int32_t error = printitem( filenum, &(ITEM){ .text = s->data, .len = s->len }, mask );
    // Only now, as the item pointed at the string's characters.
    ZQ_FREETEMP( s );
    return error;
}

int32_t ZQCALL zq_PrintUsingWstr(int32_t filenum, const ZQWCHAR *text, int32_t mask)
{
    return printitem( filenum, &(ITEM){ .wide = text, .len = zq_hWideLen( text ) }, mask );
}

int32_t ZQCALL zq_PrintUsingBoolean(int32_t filenum, ZQBOOL value, int32_t mask)
{
    const char *text = zq_hBoolText( value );
    // Without a number, so that a field of # prints the word.
    return printitem( filenum, &(ITEM){ .text = text, .len = strlen( text ) }, mask );
}

static int32_t printnumber(int32_t filenum, const DECIMAL *number, const char *text, size_t len, int32_t mask)
{
    return printitem( filenum, &(ITEM){ .number = number, .text = text, .len = len }, mask );
}

int32_t ZQCALL zq_PrintUsingLongint(int32_t filenum, int64_t value, int32_t mask)
{
    char text[ZQ_NUMBER_MAX];
    // Negated as unsigned, since the lowest int64_t has no positive counterpart: it becomes
    // 9223372036854775808.
    DECIMAL d = fromuint( value < 0 ? -(uint64_t)value : (uint64_t)value, value < 0 );
    return printnumber( filenum, &d, text, zq_hFormatInt( text, value ), mask );
}

int32_t ZQCALL zq_PrintUsingULongint(int32_t filenum, uint64_t value, int32_t mask)
{
    char text[ZQ_NUMBER_MAX];
    DECIMAL d = fromuint( value, 0 );
    return printnumber( filenum, &d, text, zq_hFormatUInt( text, value ), mask );
}

// Infinity and "not a number" print as text.
static int32_t printreal(int32_t filenum, double value, int precision, const char *text, size_t len, int32_t mask)
{
    if( !isfinite( value ) ) {
        // The null number sends printfield() to the text even in a number field.
        return printnumber( filenum, NULL, text, len, mask );
    }
    DECIMAL d = fromreal( value, precision );
    return printnumber( filenum, &d, text, len, mask );
}

int32_t ZQCALL zq_PrintUsingSingle(int32_t filenum, float value, int32_t mask)
{
    char text[ZQ_NUMBER_MAX];
    // The value is widened to double on the way; the precision keeps it to the digits of a single.
    return printreal( filenum, value, ZQ_DIGITS_SINGLE, text, zq_hFormatSingle( text, value ), mask );
}

int32_t ZQCALL zq_PrintUsingDouble(int32_t filenum, double value, int32_t mask)
{
    char text[ZQ_NUMBER_MAX];
    return printreal( filenum, value, ZQ_DIGITS_DOUBLE, text, zq_hFormatDouble( text, value ), mask );
}

// ---------------------------------------------------------------------------- begin and end

int32_t ZQCALL zq_PrintUsingInit(const ZQSTRING *format)
{
    ZQTHREAD *thread = zq_hThread();
    USING *u = zq_hAlloc( sizeof *u );
    u->outer = thread->using_;
    u->at = 0;
    zq_StrInit( &u->format, ZQ_SIZE_STRING, format, ZQ_SIZE_STRING, 0 );
    // From here on items use this format, until zq_PrintUsingEnd() brings the outer one back.
    thread->using_ = u;
    return ZQ_OK;
}

int32_t ZQCALL zq_LPrintUsingInit(const ZQSTRING *format)
{
    // Nothing differs yet: where the output goes is told by the file number of each item.
    return zq_PrintUsingInit( format );
}

static void drop(ZQTHREAD *thread)
{
    USING *u = thread->using_;
    // Unlinked first, so that the thread never points at a format that is being freed.
    thread->using_ = u->outer;
    zq_StrDelete( &u->format );
    free( u );
}

int32_t ZQCALL zq_PrintUsingEnd(int32_t filenum)
{
    (void)filenum;
    ZQTHREAD *thread = zq_hThread();
    // An end without a beginning drops nothing.
    if( thread->using_ ) {
        drop( thread );
    }
    return zq_hStreamShow();
}

void zq_hUsingEndThread(ZQTHREAD *thread)
{
    // Whatever the thread has begun and not ended, innermost first.
    while( thread->using_ ) {
        drop( thread );
    }
}
