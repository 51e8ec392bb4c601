// The window on Windows: GDI shows the picture.
//
// A dynamic library that has opened a screen can be unloaded. Its thread can't end then: the system tells all
// libraries of a thread's end, and does that later. So the thread clears everything away and rests, until it is
// stopped there.
#include <windows.h>
#include "graphics/window.h"
#include "threads/thread.h"

const char zq_hSysWindowDriver[] = "GDI";

static struct {
    HANDLE   thread;
    DWORD    threadid;
    HANDLE   wish, gone;                // events: the program wants something, and the thread needs nothing any more
    int      ending;

    HWND     handle;                    // hidden while no screen is open
    HDC      dc;
    ZQFRAME  frame;
    ZQDISPLAY display;                  // where it stands
    int64_t  refreshtime, nextrefresh;  // by the system's counter

    HDC      imagedc;
    HBITMAP  image;
    uint32_t *pixels;                   // null: there is nothing to show

    int32_t  buttons;                   // that are down
    int      wheel;                     // what has been turned since the last whole step
    int      isinside;                  // the pointer
    int      cursorhidden, isclipped;
} window;

// The program or the library that this code is in
extern IMAGE_DOS_HEADER __ImageBase;
#define MODULE ((HINSTANCE)&__ImageBase)

// ---------------------------------------------------------------------------- size and place

static DWORD style(int fullscreen)
{
    return fullscreen ? WS_POPUP : WS_OVERLAPPED | WS_CAPTION | WS_SYSMENU | WS_MINIMIZEBOX;
}

static MONITORINFO monitor(void)
{
    MONITORINFO info = { .cbSize = sizeof info };
    GetMonitorInfoW( MonitorFromWindow( window.handle, MONITOR_DEFAULTTOPRIMARY ), &info );
    return info;
}

// What the border takes depends on the display too, so it is measured.
static void fitinside(void)
{
    RECT all, inside;
    GetWindowRect( window.handle, &all );
    GetClientRect( window.handle, &inside );
    SetWindowPos( window.handle, NULL, 0, 0, all.right - all.left + window.frame.width - inside.right,
                  all.bottom - all.top + window.frame.height - inside.bottom,
                  SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE );
}

static void center(void)
{
    MONITORINFO info = monitor();
    RECT room = window.frame.fullscreen ? info.rcMonitor : info.rcWork, all;
    GetWindowRect( window.handle, &all );
    SetWindowPos( window.handle, HWND_TOP, (room.left + room.right - (all.right - all.left)) / 2,
                  (room.top + room.bottom - (all.bottom - all.top)) / 2, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE );
}

static void setstyle(void)
{
    LONG shown = GetWindowLongW( window.handle, GWL_STYLE ) & WS_VISIBLE;
    SetWindowLongW( window.handle, GWL_STYLE, (LONG)style( window.frame.fullscreen ) | shown );
    SetWindowPos( window.handle, NULL, 0, 0, 0, 0,
                  SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE );
}

static int64_t counter(void)
{
    LARGE_INTEGER now;
    QueryPerformanceCounter( &now );
    return now.QuadPart;
}

static int64_t counterrate(void)
{
    LARGE_INTEGER frequency;
    QueryPerformanceFrequency( &frequency );
    return frequency.QuadPart;
}

// The window has moved, or the display has changed.
static void meetdisplay(void)
{
    enum { UNKNOWN = 1, USUAL = 60 };   // refreshes in a second
    int rate = GetDeviceCaps( window.dc, VREFRESH );
    rate = rate > UNKNOWN ? rate : USUAL;
    MONITORINFO info = monitor();
    RECT all = info.rcMonitor, room = info.rcWork, border = { 0 };
    AdjustWindowRect( &border, style( 0 ), FALSE );
    window.display = (ZQDISPLAY){ all.right - all.left, all.bottom - all.top,
                                  room.right - room.left - (border.right - border.left),
                                  room.bottom - room.top - (border.bottom - border.top), rate };
    window.refreshtime = counterrate() / rate;
}

static void clip(void)
{
    RECT inside;
    if( !window.isclipped || GetForegroundWindow() != window.handle ) {
        ClipCursor( NULL );
        return;
    }
    GetClientRect( window.handle, &inside );
    MapWindowPoints( window.handle, NULL, (POINT *)&inside, 2 );
    ClipCursor( &inside );
}

// ---------------------------------------------------------------------------- the picture

static void makeimage(int32_t width, int32_t height)
{
    BITMAPINFO info = { .bmiHeader = { .biSize = sizeof info.bmiHeader, .biWidth = width, .biHeight = -height,
                                       .biPlanes = 1, .biBitCount = 32, .biCompression = BI_RGB } };
    DeleteDC( window.imagedc );
    DeleteObject( window.image );
    window.imagedc = NULL;
    window.image = NULL;
    window.pixels = NULL;
    if( width > 0 ) {
        void *pixels = NULL;
        window.imagedc = CreateCompatibleDC( window.dc );
        window.image = CreateDIBSection( window.dc, &info, DIB_RGB_COLORS, &pixels, NULL, 0 );
        window.pixels = pixels;
        SelectObject( window.imagedc, window.image );
    }
}

// Another screen, or none. It is shown by SetWindowPos: a program that was started hidden has its first ShowWindow
// changed by the system.
static void fit(ZQFRAME frame)
{
    ZQFRAME old = window.frame;
    window.frame = frame;
    makeimage( frame.width, frame.height );
    if( frame.width == 0 ) {
        ShowWindow( window.handle, SW_HIDE );
        return;
    }
    if( frame.width != old.width || frame.height != old.height || frame.fullscreen != old.fullscreen ) {
        if( IsIconic( window.handle ) ) {
            ShowWindow( window.handle, SW_RESTORE );
        }
        setstyle();
        fitinside();
        center();
    }
    InvalidateRect( window.handle, NULL, FALSE );       // the last picture may have had another place
    if( old.width == 0 ) {
        SetWindowPos( window.handle, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW );
        SetForegroundWindow( window.handle );
    }
}

static void show(HDC dc, ZQBOX part)
{
    BitBlt( dc, part.x1, part.y1, part.x2 - part.x1 + 1, part.y2 - part.y1 + 1, window.imagedc, part.x1, part.y1,
            SRCCOPY );
}

static void drawframe(void)
{
    ZQFRAME frame = zq_hFrameNext( &window.display );
    if( frame.screen != window.frame.screen ) {
        fit( frame );
    }
    while( window.pixels ) {
        GdiFlush();                     // the last part has left the image
        ZQBOX part = zq_hFramePart( window.pixels, window.frame.width );
        if( zq_hBoxEmpty( part ) ) {
            break;
        }
        show( window.dc, part );
    }
}

static void paint(void)
{
    PAINTSTRUCT area;
    HDC dc = BeginPaint( window.handle, &area );
    show( dc, (ZQBOX){ area.rcPaint.left, area.rcPaint.top, area.rcPaint.right - 1, area.rcPaint.bottom - 1 } );
    EndPaint( window.handle, &area );
}

// ---------------------------------------------------------------------------- the program's wishes

// Programs are written in UTF-8 or in the system's code page.
static void settitle(const char *text)
{
    WCHAR title[ZQ_TITLE_MAX];
    if( !MultiByteToWideChar( CP_UTF8, MB_ERR_INVALID_CHARS, text, -1, title, ZQ_TITLE_MAX ) ) {
        MultiByteToWideChar( CP_ACP, 0, text, -1, title, ZQ_TITLE_MAX );
    }
    SetWindowTextW( window.handle, title );
}

static void showcursor(void)
{
    SetCursor( window.cursorhidden ? NULL : LoadCursorW( NULL, (LPCWSTR)IDC_ARROW ) );
}

static void grantwishes(void)
{
    ZQWISHES wishes = zq_hWindowWishes();
    if( wishes.titleset ) {
        settitle( wishes.title );
    }
    if( wishes.moveset && GetForegroundWindow() == window.handle ) {
        POINT to = { wishes.move.x, wishes.move.y };
        ClientToScreen( window.handle, &to );
        SetCursorPos( to.x, to.y );
    }
    if( wishes.cursorset ) {
        window.cursorhidden = !wishes.cursor;
        if( window.isinside ) {
            showcursor();
        }
    }
    if( wishes.clipset ) {
        window.isclipped = wishes.clip;
        clip();
    }
}

// ---------------------------------------------------------------------------- keys

static int isdown(int key)
{
    return GetKeyState( key ) < 0;
}

// AltGr is the right Alt with a Ctrl that nobody has pressed.
static unsigned heldkeys(void)
{
    unsigned shift = isdown( VK_SHIFT ) ? ZQ_HELD_SHIFT : 0;
    if( isdown( VK_RMENU ) && isdown( VK_LCONTROL ) ) {
        return shift;
    }
    return shift | (isdown( VK_CONTROL ) ? ZQ_HELD_CTRL : 0) | (isdown( VK_MENU ) ? ZQ_HELD_ALT : 0);
}

static int32_t scancode(WPARAM key, LPARAM info)
{
    int32_t code = info >> 16 & 255;
    if( key == VK_PACKET ) {            // a character without a key
        return 0;
    }
    return code != 0 ? code : (int32_t)MapVirtualKeyW( (UINT)key, MAPVK_VK_TO_VSC );
}

// What the key gives by the user's layout waits as a message of its own. An accent that fits no letter comes before it.
static void keydown(UINT message, WPARAM key, LPARAM info)
{
    enum { CHARACTER = WM_CHAR - WM_KEYDOWN, ACCENT = WM_DEADCHAR - WM_KEYDOWN };
    uint32_t character = 0;
    unsigned held = heldkeys();
    MSG next;
    while( PeekMessageW( &next, window.handle, message + CHARACTER, message + ACCENT, PM_REMOVE ) ) {
        if( character != 0 ) {
            zq_hWindowKeyDown( 0, character, 0 );
        }
        character = next.message == message + CHARACTER ? (uint32_t)next.wParam : 0;
    }
    if( message == WM_SYSKEYDOWN && character == ' ' ) {
        DefWindowProcW( window.handle, WM_SYSCHAR, ' ', info );     // the window's menu
    } else if( !(message == WM_SYSKEYDOWN && key == VK_F4) ) {      // that comes back as WM_CLOSE
        zq_hWindowKeyDown( scancode( key, info ), character, held );
    }
}

// ---------------------------------------------------------------------------- the mouse

static void pointer(LPARAM at)
{
    if( !window.isinside ) {
        TRACKMOUSEEVENT leaving = { sizeof leaving, TME_LEAVE, window.handle, 0 };
        window.isinside = TrackMouseEvent( &leaving );
    }
    zq_hWindowPointer( (ZQPIXEL){ (short)LOWORD( at ), (short)HIWORD( at ) }, 1 );
}

// While one is down, the window hears of the mouse wherever that is.
static void button(int32_t which, int down)
{
    window.buttons = down ? window.buttons | which : window.buttons & ~which;
    zq_hWindowButton( which, down );
    if( down ) {
        SetCapture( window.handle );
    } else if( window.buttons == 0 ) {
        ReleaseCapture();
    }
}

static void releasebuttons(void)
{
    for( int32_t which = ZQ_BUTTON_LEFT; window.buttons != 0; which *= 2 ) {
        if( window.buttons & which ) {
            window.buttons &= ~which;
            zq_hWindowButton( which, 0 );
        }
    }
}

static void turnwheel(int by)
{
    window.wheel += by;
    int steps = window.wheel / WHEEL_DELTA;
    window.wheel -= steps * WHEEL_DELTA;
    if( steps != 0 ) {
        zq_hWindowWheel( steps );
    }
}

// ---------------------------------------------------------------------------- messages

// In milliseconds; 0: it is due. Without a window, the program has just wished for one.
static DWORD untilrefresh(void)
{
    int64_t left = window.frame.width > 0 ? window.nextrefresh - counter() : 0;
    return left > 0 ? (DWORD)(left * 1000 / counterrate()) + 1 : 0;
}

static void refresh(void)
{
    if( untilrefresh() > 0 ) {
        return;
    }
    int64_t now = counter();
    int islate = now - window.nextrefresh >= window.refreshtime;
    window.nextrefresh = (islate ? now : window.nextrefresh) + window.refreshtime;
    drawframe();
    grantwishes();
}

// The system has a loop of its own while the window is dragged or its menu is open. Then only a timer comes through.
static void setlooptimer(int isneeded)
{
    enum { TIMER = 1 };
    if( isneeded ) {
        SetTimer( window.handle, TIMER, USER_TIMER_MINIMUM, NULL );
    } else {
        KillTimer( window.handle, TIMER );
    }
}

static LRESULT CALLBACK hear(HWND handle, UINT message, WPARAM wparam, LPARAM lparam)
{
    enum { COMMAND = 0xfff0 };
    switch( message ) {
    case WM_PAINT:          paint(); return 0;
    case WM_ERASEBKGND:     return 1;
    case WM_TIMER:          refresh(); return 0;
    case WM_ENTERSIZEMOVE:
    case WM_ENTERMENULOOP:  setlooptimer( 1 ); break;
    case WM_EXITSIZEMOVE:
    case WM_EXITMENULOOP:   setlooptimer( 0 ); clip(); break;
    case WM_GETMINMAXINFO:  ((MINMAXINFO *)lparam)->ptMinTrackSize = (POINT){ 1, 1 }; return 0;
    case WM_DPICHANGED:     fitinside(); return 0;
    case WM_WINDOWPOSCHANGED:
    case WM_DISPLAYCHANGE:  meetdisplay(); break;
    case WM_CLOSE:          zq_hWindowCloseClicked(); return 0;

    case WM_SETFOCUS:       clip(); return 0;
    case WM_KILLFOCUS:      zq_hWindowFocusLost(); clip(); return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:     keydown( message, wparam, lparam ); break;
    case WM_KEYUP:
    case WM_SYSKEYUP:       zq_hWindowKeyUp( scancode( wparam, lparam ) ); break;
    case WM_CHAR:           zq_hWindowKeyDown( 0, (uint32_t)wparam, 0 ); return 0;
    case WM_SYSCOMMAND:     // Alt or F10 alone would stop everything for a menu that is not there.
        if( (wparam & COMMAND) == SC_KEYMENU && lparam != ' ' ) {
            return 0;
        }
        break;

    case WM_MOUSEMOVE:      pointer( lparam ); return 0;
    case WM_MOUSELEAVE:     window.isinside = 0; zq_hWindowPointer( (ZQPIXEL){ 0 }, 0 ); return 0;
    case WM_LBUTTONDOWN:    button( ZQ_BUTTON_LEFT, 1 ); return 0;
    case WM_LBUTTONUP:      button( ZQ_BUTTON_LEFT, 0 ); return 0;
    case WM_RBUTTONDOWN:    button( ZQ_BUTTON_RIGHT, 1 ); return 0;
    case WM_RBUTTONUP:      button( ZQ_BUTTON_RIGHT, 0 ); return 0;
    case WM_MBUTTONDOWN:    button( ZQ_BUTTON_MIDDLE, 1 ); return 0;
    case WM_MBUTTONUP:      button( ZQ_BUTTON_MIDDLE, 0 ); return 0;
    case WM_CAPTURECHANGED: releasebuttons(); return 0;
    case WM_MOUSEWHEEL:     turnwheel( (short)HIWORD( wparam ) ); return 0;
    case WM_SETCURSOR:
        if( LOWORD( lparam ) == HTCLIENT ) {
            showcursor();
            return TRUE;
        }
        break;
    }
    return DefWindowProcW( handle, message, wparam, lparam );
}

// ---------------------------------------------------------------------------- the thread

static const WCHAR classname[] = L"zq-screen";

// The program's first one, which also stands for its file
static BOOL CALLBACK takeicon(HMODULE program, LPCWSTR type, LPWSTR name, LONG_PTR unused)
{
    (void)type, (void)unused;
    int width = GetSystemMetrics( SM_CXSMICON ), height = GetSystemMetrics( SM_CYSMICON );
    HANDLE small = LoadImageW( program, name, IMAGE_ICON, width, height, 0 );
    HANDLE big = LoadImageW( program, name, IMAGE_ICON, 0, 0, LR_DEFAULTSIZE );
    SendMessageW( window.handle, WM_SETICON, ICON_SMALL, (LPARAM)small );
    SendMessageW( window.handle, WM_SETICON, ICON_BIG, (LPARAM)big );
    return FALSE;
}

static int openwindow(void)
{
    WNDCLASSW class = { .style = CS_OWNDC, .lpfnWndProc = hear, .hInstance = MODULE, .lpszClassName = classname };
    RegisterClassW( &class );
    window.handle = CreateWindowExW( 0, classname, L"", style( 0 ), CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                                     CW_USEDEFAULT, NULL, NULL, MODULE, NULL );
    if( !window.handle ) {
        return 0;
    }
    window.dc = GetDC( window.handle );
    meetdisplay();
    EnumResourceNamesW( NULL, (LPCWSTR)RT_GROUP_ICON, takeicon, 0 );
    return 1;
}

static void closewindow(void)
{
    makeimage( 0, 0 );
    DestroyWindow( window.handle );
    UnregisterClassW( classname, MODULE );
}

static int isending(void)
{
    return __atomic_load_n( &window.ending, __ATOMIC_ACQUIRE );
}

static void loop(void)
{
    while( !isending() ) {
        DWORD wait = window.frame.width > 0 ? untilrefresh() : INFINITE;
        MsgWaitForMultipleObjectsEx( 1, &window.wish, wait, QS_ALLINPUT, MWMO_INPUTAVAILABLE );
        for( MSG message; !isending() && PeekMessageW( &message, NULL, 0, 0, PM_REMOVE ); ) {
            TranslateMessage( &message );
            DispatchMessageW( &message );
        }
        refresh();
    }
}

static void body(void *unused)
{
    enum { FINEST = 1 };                // milliseconds that the system's clock takes for a step
    (void)unused;
    window.threadid = GetCurrentThreadId();
    if( !isending() && openwindow() ) {
        timeBeginPeriod( FINEST );
        loop();
        timeEndPeriod( FINEST );
        closewindow();
    }
    SetEvent( window.gone );
    Sleep( INFINITE );
}

// ---------------------------------------------------------------------------- start and end

// Without this, the system enlarges the window's pixels where letters are large. Old ones lack these procedures.
static void userealpixels(void)
{
    HMODULE library = GetModuleHandleW( L"user32" );
    BOOL (WINAPI *foreach)(DPI_AWARENESS_CONTEXT) = (void *)GetProcAddress( library, "SetProcessDpiAwarenessContext" );
    BOOL (WINAPI *forall)(void) = (void *)GetProcAddress( library, "SetProcessDPIAware" );
    if( foreach ) {
        foreach( DPI_AWARENESS_CONTEXT_PER_MONITOR_AWARE_V2 );
    } else if( forall ) {
        forall();
    }
}

// Nobody sees the windows of a service.
static int hasdisplay(void)
{
    USEROBJECTFLAGS station;
    if( GetUserObjectInformationW( GetProcessWindowStation(), UOI_FLAGS, &station, sizeof station, NULL )
        && !(station.dwFlags & WSF_VISIBLE) ) {
        return 0;
    }
    HWND trial = CreateWindowExW( 0, L"STATIC", NULL, WS_POPUP, 0, 0, 1, 1, NULL, NULL, MODULE, NULL );
    DestroyWindow( trial );
    return trial != NULL;
}

// While a library loads, its thread begins to run only behind that: it is not waited for.
int zq_hSysWindowStart(ZQDISPLAY *display)
{
    userealpixels();
    if( !hasdisplay() ) {
        return 0;
    }
    meetdisplay();                      // the first one, since there is no window yet
    *display = window.display;
    window.wish = CreateEventW( NULL, FALSE, FALSE, NULL );
    window.gone = CreateEventW( NULL, TRUE, FALSE, NULL );
    window.thread = zq_hThreadStart( body, NULL, 0 );
    return window.thread != NULL;
}

void zq_hSysWindowWake(void)
{
    SetEvent( window.wish );
}

void zq_hSysWindowEnd(void)
{
    enum { PATIENCE = 1000, MORE_PATIENCE = 3000 };         // milliseconds: a stopped thread may leave its window
    int islibrary = MODULE != GetModuleHandleW( NULL );
    if( GetCurrentThreadId() == window.threadid ) {         // the close button has ended the program
        closewindow();
        return;
    }
    __atomic_store_n( &window.ending, 1, __ATOMIC_RELEASE );
    SetEvent( window.wish );
    HANDLE either[] = { window.gone, window.thread };       // the system ends threads before libraries
    WaitForMultipleObjects( 2, either, FALSE, islibrary ? MORE_PATIENCE : PATIENCE );
    if( islibrary ) {
        TerminateThread( window.thread, 0 );
        WaitForSingleObject( window.thread, PATIENCE );
    }
}
