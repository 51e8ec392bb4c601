// The window in a web page: a canvas, which src/web/page/picture.js looks after. There is no thread for it. While the
// program waits or gives way, it hears of the page's events, and at each refresh of the display zq_pageFrame is called.
#include <emscripten.h>
#include <stdlib.h>
#include "graphics/window.h"

const char zq_hSysWindowDriver[] = "Canvas";

EM_JS(int, zq_pageStartFrames, (void), {
    if (Module.isInPage) Module.tell("awaitRefresh");
    return Module.isInPage;
});
EM_JS(int, zq_pageRoomWidth, (void), { return Module.room.width; });
EM_JS(int, zq_pageRoomHeight, (void), { return Module.room.height; });
EM_JS(void, zq_pageOpenPicture, (int width, int height, int isfullscreen), {
    Module.tell("openPicture", width, height, isfullscreen);
});
EM_JS(void, zq_pageClosePicture, (void), { Module.tell("closePicture"); });
EM_JS(void, zq_pageShowRows, (const uint32_t *pixels, size_t size, int row), {
    Module.tell("showRows", new Uint8ClampedArray(HEAPU8.buffer.slice(pixels, pixels + size)), row);
});
EM_JS(void, zq_pageShowPointer, (int isshown), { Module.tell("showPointer", isshown); });
EM_JS(void, zq_pageTakeTaps, (int istaking), { Module.tell("takeTaps", istaking); });
EM_JS(void, zq_pageSetTitle, (const char *title), { Module.tell("setTitle", UTF8ToString(title)); });

// ---------------------------------------------------------------------------- the picture

static struct {
    uint32_t  screen;                   // which one the canvas shows
    uint32_t *image;
} shown;

static void fit(const ZQFRAME *frame)
{
    free( shown.image );
    shown.image = NULL;
    shown.screen = frame->screen;
    if( frame->width == 0 ) {
        zq_pageClosePicture();
        return;
    }
    shown.image = calloc( (size_t)frame->width * (size_t)frame->height, sizeof *shown.image );
    zq_pageOpenPicture( frame->width, frame->height, frame->fullscreen );
}

// The canvas wants red, green, blue and alpha, a byte each.
static void toshown(uint32_t *pixels, size_t count)
{
    for( size_t i = 0; i < count; i++ ) {
        uint32_t color = pixels[i];
        pixels[i] = (uint32_t)ZQ_OPAQUE | (color & 0xff) << 16 | (color & 0xff00) | (color >> 16 & 0xff);
    }
}

// The page has to know it before somebody taps: only then may it bring up a keyboard.
static void telltaps(void)
{
    static int told;
    int wanted = zq_hWindowMouseWanted();
    if( wanted != told ) {
        told = wanted;
        zq_pageTakeTaps( wanted );
    }
}

EMSCRIPTEN_KEEPALIVE void zq_pageFrame(void)
{
    telltaps();
    static const ZQDISPLAY none;        // the browser enlarges pictures
    ZQFRAME frame = zq_hFrameNext( &none );
    if( frame.screen != shown.screen ) {
        fit( &frame );
    }
    if( !shown.image ) {
        return;
    }
    for( ;; ) {
        ZQBOX part = zq_hFramePart( shown.image, frame.width );
        if( zq_hBoxEmpty( part ) ) {
            return;
        }
        size_t count = (size_t)(part.y2 - part.y1 + 1) * (size_t)frame.width;
        uint32_t *first = shown.image + (size_t)part.y1 * (size_t)frame.width;
        toshown( first, count );
        zq_pageShowRows( first, count * sizeof *first, part.y1 );
    }
}

// ---------------------------------------------------------------------------- for the program

int zq_hSysWindowStart(ZQDISPLAY *display)
{
    if( !zq_pageStartFrames() ) {
        return 0;
    }
    zq_hWindowPointer( (ZQPIXEL){ 0, 0 }, 0 );      // nobody knows where it is until it moves
    display->width = zq_pageRoomWidth();
    display->height = zq_pageRoomHeight();
    return 1;
}

// A page can neither move the pointer nor hold it in the picture.
void zq_hSysWindowWake(void)
{
    ZQWISHES wishes = zq_hWindowWishes();
    if( wishes.titleset ) {
        zq_pageSetTitle( wishes.title );
    }
    if( wishes.cursorset ) {
        zq_pageShowPointer( wishes.cursor );
    }
}

// The last picture stays in the page. After so many refreshes without a sign of the program it counts as complete.
void zq_hSysWindowEnd(void)
{
    enum { REFRESHES = 10 };
    for( int i = 0; i < REFRESHES; i++ ) {
        zq_pageFrame();
    }
}

// ---------------------------------------------------------------------------- the page's events

EMSCRIPTEN_KEEPALIVE void zq_pageKeyDown(int32_t scancode, uint32_t character, unsigned held)
{
    zq_hWindowKeyDown( scancode, character, held );
}

EMSCRIPTEN_KEEPALIVE void zq_pageKeyUp(int32_t scancode)
{
    zq_hWindowKeyUp( scancode );
}

EMSCRIPTEN_KEEPALIVE void zq_pageFocusLost(void)
{
    zq_hWindowFocusLost();
}

EMSCRIPTEN_KEEPALIVE void zq_pagePointer(int32_t x, int32_t y, int inside)
{
    zq_hWindowPointer( (ZQPIXEL){ x, y }, inside );
}

EMSCRIPTEN_KEEPALIVE void zq_pageButton(int32_t button, int down)
{
    zq_hWindowButton( button, down );
}

EMSCRIPTEN_KEEPALIVE void zq_pageWheel(int32_t steps)
{
    zq_hWindowWheel( steps );
}
