# What scripts/run and scripts/test share: install the tools that are missing, then build.
# They read it with "." from the project's folder. Everything it prints goes to standard error.

has() { command -v "$1" >/dev/null; }
has_header() { echo "#include <$1>" | gcc -E - >/dev/null 2>&1; }
# Without its 32-bit part, gcc answers with the bare name.
has_32bit() { [ "$(gcc -m32 -print-file-name="$1" 2>/dev/null || echo "$1")" != "$1" ]; }
# The newest one counts, and another may stand beside it.
has_llvm() { cmake -P cmake/llvm.cmake >/dev/null 2>&1; }
# Debian has wine's 32-bit part in a package of its own. Where 32-bit programs do not start, it would keep
# wine from running any.
has_wine32() { [ -e "$1" ] || ! has apt-get || ! scripts/starts-32bit; }
# So with the part that keeps addresses free which wine needs. Without it one program in some thousands
# does not start: the kernel has put its heap there.
has_preload() { [ -e "$1" ] || ! has apt-get; }

# A tool a line: how to see that it is there, then Debian's packages for it.
build_tools='
has         g++                     g++
has         cmake                   cmake
has         ninja                   ninja-build
has_header  ffi.h                   libffi-dev
has_header  X11/extensions/Xrandr.h libxrandr-dev'
test_tools='
has         python3                 python3
has_llvm    llc                     llvm-19
has         clang                   clang
has         Xvfb                    xvfb
has         xdotool                 xdotool
has         emcc                    emscripten
has         chromium                chromium
has         gdb                     gdb
has         make                    make'
# Other processors test their own programs only.
[ "$(uname -m)" != x86_64 ] || test_tools="$test_tools"'
has_32bit   crt1.o                  gcc-multilib g++-multilib
has         x86_64-w64-mingw32-gcc  gcc-mingw-w64-x86-64
has         x86_64-w64-mingw32-g++  g++-mingw-w64-x86-64
has         i686-w64-mingw32-gcc    gcc-mingw-w64-i686
has         wine                    wine
has_wine32  /usr/lib/wine/wine      wine32:i386
has_preload /usr/lib/wine/wine64-preloader  wine64-preloader
has         qemu-i386               qemu-user
has         aarch64-linux-gnu-ld    binutils-aarch64-linux-gnu libc6-dev-arm64-cross libgcc-s1-arm64-cross
has         arm-linux-gnueabihf-ld  binutils-arm-linux-gnueabihf libc6-dev-armhf-cross libgcc-s1-armhf-cross'

missing_packages() {
    echo "$1" | while read -r check what packages; do
        [ -z "$check" ] || "$check" "$what" || echo "$packages"
    done
}

as_root() { if [ "$(id -u)" = 0 ]; then "$@"; else sudo "$@"; fi; }
apt() { as_root env DEBIAN_FRONTEND=noninteractive apt-get -q -o DPkg::Lock::Timeout=300 "$@" >&2; }

# install_missing TOOLS
install_missing() {
    packages=$(missing_packages "$1")
    [ -n "$packages" ] || return 0
    if ! has apt-get; then
        echo "Please install (Debian's names):" $packages >&2
        exit 1
    fi
    echo "Installing" $packages >&2
    case $packages in *:i386*) as_root dpkg --add-architecture i386 || exit 1 ;; esac
    apt update && apt install -y --no-remove --no-install-recommends $packages || exit 1
    # New tools can mean new targets.
    rm -f build/build.ninja
}

# build PRESET TARGET: silent when there is nothing to do
build() {
    folder=build
    [ "$1" = release ] || folder=build-$1
    [ -f $folder/build.ninja ] || cmake --preset "$1" >&2 || exit 1
    cmake --build $folder --target "$2" 2>&1 |
        sed -u '/no work to do/d; /Re-checking globbed/d' >&2
}
