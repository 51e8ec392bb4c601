"""The sources that run.py lets the compilers read: as long as asked for, and the same every time."""

# One record with its procedures, as people write them; @ is its number.
CHUNK = """\
' Orders of region @
type region@
    as integer count, limit
    as double total
    as string title
    as long history(0 to 11)
    declare sub add(amount as double)
    declare function average() as double
end type

#define clamp@(x, low, high) iif((x) < (low), (low), iif((x) > (high), (high), (x)))
const RATE@ = @ mod 17 + 0.5

sub region@.add(amount as double)
    this.count += 1
    this.total += amount * RATE@
    this.history(this.count mod 12) = clamp@(amount, 0, 1000)
end sub

function region@.average() as double
    if this.count = 0 then return 0
    return this.total / this.count
end function

dim shared as region@ known@

function score@(byval first as integer, byval last as integer, scale as double) as integer
    dim as integer sum, odd
    for i as integer = first to last
        sum += (i * 3 + first) \\ 7 - (last and i)
        if i and 1 then
            odd += 1
        elseif sum > 100000 then
            sum -= clamp@(sum, 10, 5000) * 2
        end if
    next
    select case odd
    case 0
        sum = -sum
    case 1 to 9, 12
        sum shl= 2
    case else
        sum = sum * scale + odd / 3
    end select
    return sum
end function

function describe@(who as string, byval what as integer) as string
    dim as string text = "region " & @ & ": " + who
    if len(who) > 3 andalso left(who, 1) = "n" then text += " north"
    while len(text) < 20
        text += "."
    wend
    known@.title = ucase(text)
    known@.add(score@(what, what + 10, 1.25))
    return text + str(what) + " " + mid(known@.title, 2, 5)
end function
"""


def module(path, lines):
    """A module of that many lines: types, procedures, strings, expressions and macros."""
    # Piece by piece: a child's memory is never reported as less than its parent's.
    with open(path, "w") as file:
        for number in range(lines // CHUNK.count("\n")):
            file.write(CHUNK.replace("@", str(number)))


# Five declarations in the dialect and in C; @ is a number that no other header uses.
BASIC_DECLARATIONS = """\
declare function open@ cdecl alias "open@" (byval path as const zstring ptr, byval flags as long) as long
declare sub close@ cdecl alias "close@" (byval handle as long, byval state as any ptr)
type point@ : as double x, y : as long flags : end type
#define LIMIT@ (@ + 1)
extern import total@ alias "total@" as long
"""
C_DECLARATIONS = """\
int open@( const char *path, int flags );
void close@( int handle, void *state );
struct point@ { double x, y; int flags; };
#define LIMIT@ (@ + 1)
extern int total@;
"""


def headers(folder, count, declarations):
    """The same headers for both languages, and a program that includes them all."""
    for suffix, main, text in (("bi", "headers.bas", BASIC_DECLARATIONS), ("h", "twin.c", C_DECLARATIONS)):
        rows = text.count("\n")
        for header in range(count):
            numbers = range(header * declarations, (header + 1) * declarations, rows)
            (folder / f"part{header}.{suffix}").write_text("".join(text.replace("@", str(n)) for n in numbers))
        (folder / main).write_text("".join(f'#include "part{n}.{suffix}"\n' for n in range(count)))
