// The SCREEN function: what stands at a place of the text screen.
//
// No terminal tells. So a program that has this function in it keeps a copy of the screen: linking
// this file is what switches the copy on.
#include "console.h"

enum { COLUMNS_MAX = 256, ROWS_MAX = 128, BLANK = ' ' };

typedef struct {
    uint8_t code;
    uint8_t color;              // foreground + 16 * background
} CELL;

static CELL    cells[ROWS_MAX][COLUMNS_MAX];
static int32_t atcolumn, atrow;
static int32_t columns, rows;
static uint8_t color = 7;

static void clearrow(int32_t row)
{
    for( int32_t i = 0; i < COLUMNS_MAX; i++ ) {
        cells[row][i] = (CELL){ BLANK, color };
    }
}

static void clear(void)
{
    for( int32_t i = 0; i < ROWS_MAX; i++ ) {
        clearrow( i );
    }
    atcolumn = atrow = 0;
}

static void newrow(void)
{
    atcolumn = 0;
    if( atrow + 1 < rows ) {
        atrow++;
    } else {
        memmove( cells[0], cells[1], (size_t)(rows - 1) * sizeof cells[0] );
        clearrow( rows - 1 );
    }
}

static void text(const char *from, size_t len)
{
    for( size_t i = 0; i < len; i++ ) {
        if( from[i] == '\n' ) {
            newrow();
        } else if( from[i] == '\r' ) {
            atcolumn = 0;
        } else {
            if( atcolumn >= columns ) {
                newrow();
            }
            cells[atrow][atcolumn++] = (CELL){ (uint8_t)from[i], color };
        }
    }
}

static void move(int32_t row, int32_t column)
{
    atrow = row < rows ? row : rows - 1;
    atcolumn = column < columns ? column : columns - 1;
}

static void setcolor(int32_t foreground, int32_t background)
{
    color = (uint8_t)(foreground + 16 * background);
}

static const ZQWATCHER watcher = { text, move, clear, setcolor };

enum { AFTER_LIBRARY_START = 102 };     // zqrt0.o comes right before

__attribute__((constructor(AFTER_LIBRARY_START))) static void watch(void)
{
    columns = ZQ_TERM_COLUMNS;
    rows = ZQ_TERM_ROWS;
    if( zq_hTermOutput() ) {
        zq_hTermSize( &columns, &rows );
    }
    columns = columns < COLUMNS_MAX ? columns : COLUMNS_MAX;
    rows = rows < ROWS_MAX ? rows : ROWS_MAX;
    clear();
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
