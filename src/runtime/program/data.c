// READ and RESTORE.
//
// A DATA statement is a table of packed records: a 16-bit type and a pointer. Numbers are stored as
// text, as STR gives it. Where that is rounded, "=" and the exact number follow behind the text's length.
#include <stdlib.h>
#include "errors/errors.h"
#include "numbers/scan.h"
#include "text/string.h"

enum {
    ITEM_WIDE    = 0x8000,      // plus the length; below it the length of narrow text
    ITEM_ADDRESS = 0xfffe,      // the pointer is the value
    ITEM_LINK    = 0xffff,      // go on at the table pointed to
};
enum { RECORD_SIZE = sizeof( uint16_t ) + sizeof( void * ) };

// One for the whole program.
static const char *nextrecord;

typedef struct {
    unsigned    type;
    const void *node;
} ITEM;

static ITEM recordat(const char *at)
{
    uint16_t type;
    ITEM item;
    memcpy( &type, at, sizeof type );
    memcpy( &item.node, at + sizeof type, sizeof item.node );
    item.type = type;
    return item;
}

// The next item, or one with a null node at the end.
static ITEM nextitem(void)
{
    while( nextrecord ) {
        ITEM item = recordat( nextrecord );
        if( item.type != ITEM_LINK ) {
            nextrecord += RECORD_SIZE;
            return item;
        }
        nextrecord = item.node;
    }
    return (ITEM){ ITEM_LINK, NULL };
}

static int isend(ITEM item)
{
    return item.type == ITEM_LINK;
}

// The item as narrow text. Wide text is narrowed into a block that the caller frees.
typedef struct {
    const char *text;
    size_t      len;
    char       *block;
    char        number[ZQ_NUMBER_MAX];
} TEXT;

static void itemtext(ITEM item, TEXT *t)
{
    t->block = NULL;
    t->text = "";
    t->len = 0;
    if( isend( item ) ) {
        return;
    }
    if( item.type == ITEM_ADDRESS ) {
        t->text = t->number;
        t->len = zq_hFormatUInt( t->number, (uintptr_t)item.node );
    } else if( item.type < ITEM_WIDE ) {
        t->text = item.node;
        t->len = item.type;
    } else {
        t->len = item.type - ITEM_WIDE;
        t->block = zq_hAlloc( t->len * ZQ_NARROW_MAX + 1 );
        t->len = zq_hNarrow( t->block, item.node, t->len );
        t->text = t->block;
    }
}

void ZQCALL zq_DataRestore(const void *table)
{
    nextrecord = table;
}

// The end may leave the routine for the program's handler: targets are cleared first.
static int32_t result(ITEM item)
{
    return isend( item ) ? zq_hErrorRaise( ZQ_ERR_DATA ) : zq_hResult( ZQ_OK );
}

int32_t ZQCALL zq_DataReadStr(void *target, ZQINT size, int32_t fixed)
{
    TEXT t;
    ITEM item = nextitem();
    itemtext( item, &t );
    zq_hAssignText( target, size, t.text, t.len, fixed );
    free( t.block );
    return result( item );
}

int32_t ZQCALL zq_DataReadWstr(ZQWCHAR *target, ZQINT size)
{
    ITEM item = nextitem();
    if( item.type >= ITEM_WIDE && item.type < ITEM_ADDRESS ) {
        size_t len = item.type - ITEM_WIDE;
        if( size > 0 && len > (size_t)size - 1 ) {
            len = (size_t)size - 1;
        }
        memcpy( target, item.node, len * sizeof *target );
        target[len] = 0;
        return result( item );
    }
    TEXT t;
    itemtext( item, &t );
    zq_hAssignTextWide( target, size, t.text, t.len );
    free( t.block );
    return result( item );
}

static void takeexactnumber(TEXT *t)
{
    const char *end = t->text + t->len;
    if( *end == '=' ) {
        t->text = end + 1;
        t->len = strlen( t->text );
    }
}

typedef union {
    int64_t  sint;
    uint64_t uint;
    double   real;
    int      flag;
} VALUE;

typedef enum { AS_INT, AS_UINT, AS_DOUBLE, AS_BOOL } KIND;

static VALUE numberof(ITEM item, KIND kind)
{
    TEXT t;
    VALUE value = { 0 };
    if( item.type == ITEM_ADDRESS && kind != AS_DOUBLE && kind != AS_BOOL ) {
        value.uint = (uintptr_t)item.node;
        return value;
    }
    itemtext( item, &t );
    if( item.type < ITEM_WIDE ) {
        takeexactnumber( &t );
    }
    switch( kind ) {
    case AS_INT:    value.sint = zq_hScanInt( t.text, t.len );     break;
    case AS_UINT:   value.uint = zq_hScanUInt( t.text, t.len );    break;
    case AS_DOUBLE: value.real = zq_hScanDouble( t.text, t.len );  break;
    case AS_BOOL:   value.flag = zq_hParseBool( t.text, t.len );   break;
    }
    free( t.block );
    return value;
}

#define READER(name, type, kind, field)                 \
    int32_t ZQCALL name(type *target)                   \
    {                                                   \
        ITEM item = nextitem();                         \
        *target = (type)numberof( item, kind ).field;   \
        return result( item );                          \
    }

READER( zq_DataReadByte,     int8_t,     AS_INT,    sint )
READER( zq_DataReadShort,    int16_t,    AS_INT,    sint )
READER( zq_DataReadInt,      int32_t,    AS_INT,    sint )
READER( zq_DataReadLongint,  ZQLONGINT,  AS_INT,    sint )
READER( zq_DataReadUByte,    uint8_t,    AS_INT,    sint )
READER( zq_DataReadUShort,   uint16_t,   AS_INT,    sint )
READER( zq_DataReadUInt,     uint32_t,   AS_INT,    sint )
READER( zq_DataReadULongint, ZQULONGINT, AS_UINT,   uint )
READER( zq_DataReadSingle,   ZQSINGLE,   AS_DOUBLE, real )
READER( zq_DataReadDouble,   ZQDOUBLE,   AS_DOUBLE, real )
READER( zq_DataReadBool,     ZQBOOL,     AS_BOOL,   flag != 0 )
