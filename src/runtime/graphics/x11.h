// Xlib, which is loaded when a program opens its first screen: programs link and start where it is missing.
#ifndef ZQ_GRAPHICS_X11_H
#define ZQ_GRAPHICS_X11_H

#include <X11/Xlib.h>
#include <X11/Xatom.h>
#include <X11/XKBlib.h>
#include <X11/Xlibint.h>
#include <X11/Xutil.h>
#include <X11/extensions/XShm.h>
#include <X11/extensions/Xrandr.h>
#include "graphics/gfx.h"

#define ZQ_X_FUNCTIONS( F ) \
    F( ChangeProperty ) F( ClearWindow ) F( CloseDisplay ) F( CreateBitmapFromData ) F( CreateColormap ) \
    F( CreateGC ) F( CreateIC ) F( CreateImage ) F( CreatePixmapCursor ) F( CreateWindow ) F( DefineCursor ) \
    F( DestroyIC ) F( DestroyWindow ) F( ESetWireToError ) F( FilterEvent ) F( Free ) F( FreeGC ) F( FreePixmap ) \
    F( GetSelectionOwner ) F( GetWindowProperty ) F( GrabPointer ) F( InitImage ) F( InitThreads ) F( InternAtom ) \
    F( MapRaised ) F( MatchVisualInfo ) F( MoveResizeWindow ) F( NextEvent ) F( OpenDisplay ) F( OpenIM ) \
    F( ParseColor ) F( Pending ) F( PutImage ) F( QueryExtension ) F( RefreshKeyboardMapping ) F( SetClassHint ) \
    F( SetICFocus ) F( SetIOErrorHandler ) F( SetInputFocus ) F( SetLocaleModifiers ) \
    F( SetWMHints ) F( SetWMNormalHints ) F( SetWMProtocols ) F( StoreName ) F( Sync ) F( UndefineCursor ) \
    F( UngrabPointer ) F( WarpPointer ) F( kbFreeKeyboard ) F( kbGetMap ) F( kbGetNames ) \
    F( kbSetDetectableAutoRepeat ) F( utf8LookupString )
#define ZQ_XSHM_FUNCTIONS( F ) \
    F( ShmAttach ) F( ShmCreateImage ) F( ShmDetach ) F( ShmPutImage ) F( ShmQueryExtension )
#define ZQ_XRR_FUNCTIONS( F ) \
    F( RRConfigCurrentRate ) F( RRFreeMonitors ) F( RRFreeScreenConfigInfo ) F( RRGetMonitors ) F( RRGetScreenInfo )

#define ZQ_X_MEMBER( name ) __typeof__( X##name ) *name;
typedef struct { ZQ_X_FUNCTIONS( ZQ_X_MEMBER ) } ZQX;
typedef struct { ZQ_XSHM_FUNCTIONS( ZQ_X_MEMBER ) } ZQXSHM;
typedef struct { ZQ_XRR_FUNCTIONS( ZQ_X_MEMBER ) } ZQXRR;
extern ZQX    zq_hX;
extern ZQXSHM zq_hXShm;
extern ZQXRR  zq_hXRR;

// False: there is no such library.
int zq_hXLoad(void);
int zq_hXShmLoad(void);
int zq_hXRRLoad(void);

// ---------------------------------------------------------------------------- monitors (x11-monitor-posix.c)

// The one on which windows appear
typedef struct {
    ZQBOX   place;                      // among all of them
    int32_t roomwidth, roomheight;      // for the inside of a window
    int32_t rate;                       // refreshes in a second
} ZQXMONITOR;
ZQXMONITOR zq_hXMonitor(Display *display, int ismanaged);       // by a window manager

// ---------------------------------------------------------------------------- the icon (x11-icon-posix.c)

// The program's own one, if it has any
void zq_hXShowIcon(Display *display, Colormap colormap, Window window);

// ---------------------------------------------------------------------------- keys (x11-keys-posix.c)

void zq_hXKeysStart(Display *display);
void zq_hXKeysWindow(Window window);    // the one that gets them now, or None
// Also for a key that XFilterEvent has kept: it is a part of a character to come.
void zq_hXKeyDown(XKeyEvent *event, int iskept);
void zq_hXKeyUp(const XKeyEvent *event);

#endif
