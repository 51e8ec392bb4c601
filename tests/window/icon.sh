# The icon that zqc builds in is the window's, and one that lacks lines does no harm. WINDOWTITLE counts in UTF-8.
. "$ROOT/tests/window/window.bash"
[[ $target != win* ]] || exit 0     # resources have it there

cat >good.xpm <<'END'
/* XPM */
static char *icon[] = {
"2 2 3 2",
"aa c #FF8000",
"b  s sky c light blue m white",
"   c None",
"aab ",
"  aa"};
END
sed '/"  aa"/d' good.xpm >short.xpm
source='screen 13
pset (0, 0), 15
sleep
windowtitle "Größe"
sleep'

start good good.xpm <<<"$source"
until_is "2 2 ffff8000 ffadd8e6 0 ffff8000" ./look good icon
xdotool key a
until_is "640 400" ./look Größe size
xdotool key a
ends 0 ""

start short short.xpm <<<"$source"
shows ffffff 0 0
until_is "" ./look short icon
