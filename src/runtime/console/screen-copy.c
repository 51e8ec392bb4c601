// The SCREEN function: what stands at a place of the text screen.
//
// No terminal tells. So a program that has this function in it keeps a copy of the screen: linking
// this file is what switches the copy on.
#include "console/console.h"
#include "files/file.h"

enum { COLUMNS_MAX = 512, ROWS_MAX = 256, BLANK = ' ' };

typedef struct {
    uint8_t code;
    uint8_t color;              // foreground + 16 * background
} CELL;

static CELL    cells[ROWS_MAX][COLUMNS_MAX];
static int32_t atcolumn, atrow;
static int32_t columns, rows;
static int32_t first, last;             // the rows that CLS clears and that scroll
static uint8_t color = 7;

static void clearrow(int32_t row)
{
    for( int32_t i = 0; i < COLUMNS_MAX; i++ ) {
        cells[row][i] = (CELL){ BLANK, color };
    }
}

// The window may have got another size since the last question: a program that notices writes the screen again.
static void measure(void)
{
    int32_t before = rows, iswhole = last == rows - 1;
    columns = ZQ_TERM_COLUMNS;
    rows = ZQ_TERM_ROWS;
    zq_hTermSize( &columns, &rows );    // changes nothing where there is no terminal
    columns = columns < COLUMNS_MAX ? columns : COLUMNS_MAX;
    rows = rows < ROWS_MAX ? rows : ROWS_MAX;
    for( int32_t i = before; i < rows; i++ ) {
        clearrow( i );
    }
    last = iswhole || last >= rows ? rows - 1 : last;
    first = first < last ? first : last;
}

static void clear(void)
{
    measure();
    for( int32_t i = first; i <= last; i++ ) {
        clearrow( i );
    }
    atcolumn = 0;
    atrow = first;
}

static void newrow(void)
{
    atcolumn = 0;
    if( atrow == last ) {
        for( int32_t i = first; i < last; i++ ) {
            memcpy( cells[i], cells[i + 1], (size_t)columns * sizeof cells[0][0] );
        }
        clearrow( last );
    } else if( atrow + 1 < rows ) {
        atrow++;
    }
}

static void text(const char *from, size_t len, int encoding)
{
    for( const char *end = from + len; from < end; ) {
        uint32_t code = zq_hDecode( &from, end, encoding );
        if( code == '\n' ) {
            newrow();
        } else if( code == '\r' ) {
            atcolumn = 0;
        } else {
            if( atcolumn >= columns ) {
                newrow();
            }
            cells[atrow][atcolumn++] = (CELL){ code > UINT8_MAX ? '?' : (uint8_t)code, color };
        }
    }
}

static void move(int32_t row, int32_t column)
{
    measure();
    atrow = row < rows ? row : rows - 1;
    atcolumn = column < columns ? column : columns - 1;
}

static void setcolor(int32_t foreground, int32_t background)
{
    color = (uint8_t)(foreground + 16 * background);
}

static void view(int32_t top, int32_t bottom)
{
    measure();
    last = (top && bottom < rows ? bottom : rows) - 1;
    first = top == 0 ? 0 : top <= last ? top - 1 : last;    // a terminal may have more rows than are kept
    move( first, 0 );
}

static const ZQWATCHER watcher = { text, move, clear, setcolor, view };

enum { AFTER_LIBRARY_START = 102 };     // zqrt0.o comes right before

__attribute__((constructor(AFTER_LIBRARY_START))) static void watch(void)
{
    view( 0, 0 );
    zq_hConsoleWatcher = &watcher;
}

uint32_t ZQCALL zq_ReadXY(int32_t column, int32_t row, int32_t wantcolor)
{
    if( zq_hScreen ) {
        return zq_hScreen->read( column, row, wantcolor );
    }
    if( column < 1 || column > columns || row < 1 || row > rows ) {
        return 0;
    }
    CELL cell = cells[row - 1][column - 1];
    return wantcolor ? cell.color : cell.code;
}
