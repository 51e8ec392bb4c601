# A dynamic library opens a screen while it loads, and takes the window with it when it is unloaded.
. "$ROOT/tests/window/window.bash"

cat >painter.bas <<'END'
windowtitle "host"
screen 13
line (0, 0)-(319, 199), 4, bf
sub fillcorner cdecl alias "fillcorner"(color_ as long) export
    line (0, 0)-(9, 9), color_, bf
    sleep
end sub
END
expect 0 "" -target "$target" -dll painter.bas -x painter.module

start host <<'END'
for i as integer = 1 to 2
    dim as any ptr painter = dylibload(exepath & "/painter.module")
    dim as sub cdecl(color_ as long) fillcorner = dylibsymbol(painter, "fillcorner")
    fillcorner(i)
    dylibfree painter
next
print "unloaded"
END
shows "0000aa aa0000" 0 0 639 399
xdotool key space
shows "00aa00 aa0000" 0 0 639 399
xdotool key space
ends 0 unloaded

# A host that has a display of its own hears of its errors also when a library is gone, or the one that came first.
if [[ $target != win* ]]; then
    cat >host.c <<'END'
#include <X11/Xlib.h>
#include <dlfcn.h>
#include <stdio.h>
static int onerror(Display *on, XErrorEvent *error) { return puts("heard"); }
int main(void) {
    Display *display = XOpenDisplay(NULL);
    XSetErrorHandler(onerror);
    void *first = dlopen("./painter.module", RTLD_NOW), *second = dlopen("./second.module", RTLD_NOW);
    for (int i = 0; i < 2; i++) {
        dlclose(i ? second : first);
        XDestroyWindow(display, 1);
        XSync(display, False);
    }
}
END
    cp painter.module second.module
    gcc host.c -o host -lX11 -ldl || fail host.c
    [ "$(./host)" = $'heard\nheard' ] || fail 'an error of the host'
fi

# Gone again before the window's thread has begun: it gets no turn on the only processor.
taskset -cp 0 $$ >/dev/null
start hasty <<'END'
for i as integer = 1 to 10
    dylibfree dylibload(exepath & "/painter.module")
next
print "unloaded"
END
ends 0 unloaded
