# What the tests of the command line share; they begin with: . "$ROOT/tests/driver/expect.bash"

fail() { echo "FAILED: $*"; exit 1; }

# expect CODE TEXT ARGUMENTS...: zqc ends with the code, and its output holds the text.
# An empty text means that nothing is printed. The whole output stays in $output.
expect() {
    local code=$1 text=$2
    shift 2
    output=$("$ZQC" "$@" 2>&1)
    local got=$?
    [ $got = "$code" ] || fail "zqc $*: exit code $got, expected $code
$output"
    if [ -z "$text" ]; then
        [ -z "$output" ] || fail "zqc $*: printed, expected nothing
$output"
    elif [[ "$output" != *"$text"* ]]; then
        fail "zqc $*: not printed: $text
$output"
    fi
}

# The same for every line "CODE | ARGUMENTS | TEXT" on standard input
expect_table() {
    local code arguments text
    while IFS='|' read -r code arguments text; do
        eval "expect $code \"\${text# }\" $arguments"
    done
}

# A stand-in for an external tool, which prints its arguments: one a line, between < and >
make_echo_tool() {
    printf '#!/bin/sh\nfor a; do echo "<$a>"; done\n' >"$1"
    chmod +x "$1"
}

# The code generators that are built: the name, a target for Linux, its bits, and a target for Windows
generators='gcc    linux-x86_64  64  win64
            gas64  linux-x86_64  64  win64
            gcc    linux-x86     32  win32
            gas    linux-x86     32  win32
            llvm   linux-x86_64  64  win64
            llvm   linux-x86     32  win32'
# Other processors have a target alone.
[[ " $RUNNABLE " == *" linux-x86_64 "* ]] || generators="gcc   $TARGET
                                                        llvm  $TARGET"

# with_each_generator COMMAND: runs it for every row, in a new folder, with the row's values in
# $generator, $linux, $bits and $windows, and C's and C++'s compilers in $cc and $cxx. `launch PROGRAM` runs one for Linux.
with_each_generator() {
    local generator linux bits windows cc cxx
    while read -r generator linux bits windows <&3; do
        cc="gcc${bits:+ -m$bits}" cxx="g++${bits:+ -m$bits}"
        mkdir "$generator-$bits"
        (cd "$generator-$bits" && "$@") || fail "$generator, $linux"
    done 3<<<"$generators"
}

# The same for every target of theirs whose programs run here: $target, and $cc, its C compiler.
with_each_target() {
    with_each_generator for_both_systems "$@"
}
for_both_systems() {
    local target=$linux processor=x86_64
    "$@"
    [ "$bits" = 64 ] || processor=i686
    target=$windows cc=$processor-w64-mingw32-gcc
    ! runs_windows || "$@"
}

# The same for the processors that only an emulator runs, and that have no g++
with_each_arm_target() {
    local generator linux target cc cxx
    for linux in linux-aarch64 linux-arm; do
        [ "$linux" != "$TARGET" ] && [ -e "$BUILD/zqc/lib/$linux" ] || continue
        target=$linux cc=$BUILD/zqc/bin/$linux/gcc cxx="clang --target=$("$cc" -dumpmachine)"
        for generator in gcc llvm; do
            mkdir "$generator-$linux"
            (cd "$generator-$linux" && "$@") || fail "$generator, $linux"
        done
    done
}

# In the folder that the first test of a Windows program makes
runs_windows() { [[ -e $BUILD/wine/system.reg && " $RUNNABLE " == *" $windows "* ]]; }

# Runs a program for $target, or without it one for $linux. What starts those that the system does not is in
# $START_linux_x86 and its like.
launch() {
    if [[ $target == win* ]]; then WINEPREFIX=${windows_folder:-$BUILD/wine} WINEDEBUG=-all "$WINE" "./$1" | tr -d '\r'
    else
        local start=START_${target:-${linux:-$TARGET}}
        start=${start//-/_}
        ${!start} "./$1"
    fi
}
