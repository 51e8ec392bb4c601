#!/usr/bin/env python3
"""Writes lib.c and main.bas, between which structures of 1 to 20 bytes travel: tests/random_structures.py SEED

Each type goes from the dialect to C, comes back as a result, and passes through a callback both ways, behind
up to six integers and eight reals. What arrives wrong is printed as the type's number.
"""
import random
import sys

# The dialect's name of each type, C's, and its size
KINDS = {"byte": ("signed char", 1), "short": ("short", 2), "long": ("int", 4), "longint": ("long long", 8),
         "single": ("float", 4), "double": ("double", 8)}
LARGEST, OF_EACH_SIZE = 20, 3
MOST_INTEGERS, MOST_REALS = 6, 8


def size_of(fields):
    offset, alignment = 0, 1
    for kind, count in fields:
        size = KINDS[kind][1]
        offset = -(-offset // size) * size + size * count
        alignment = max(alignment, size)
    return -(-offset // alignment) * alignment


def random_fields(size):
    kinds = [kind for kind in KINDS if size % KINDS[kind][1] == 0]
    while True:
        fields = [(random.choice(kinds), random.randint(1, 7)) for _ in range(random.randint(1, 4))]
        if size_of(fields) == size:
            return fields


class Structure:
    """One type with its procedures. Element i of the value n holds n + i."""
    def __init__(self, number, size):
        self.number, self.fields = number, random_fields(size)
        self.elements = [(field, at) for field, (_, count) in enumerate(self.fields) for at in range(count)]
        before = [f"i{i}" for i in range(random.randint(0, MOST_INTEGERS))]
        before += [f"r{i}" for i in range(random.randint(0, MOST_REALS))]
        self.before = random.sample(before, len(before))
        self.values = {name: name[1:] + (".5" if name[0] == "r" else "") for name in before}

    def arguments(self, value, n):
        return ", ".join([self.values[name] for name in self.before] + [value, str(n)])

    def c(self):
        t, n = f"T{self.number}", self.number
        members = " ".join(f"{KINDS[kind][0]} f{i}[{count}];" for i, (kind, count) in enumerate(self.fields))
        fill = " ".join(f"v.f{field}[{at}] = n + {i};" for i, (field, at) in enumerate(self.elements))
        same = [f"v.f{field}[{at}] == n + {i}" for i, (field, at) in enumerate(self.elements)]
        passed = [f"{name} == {value}" for name, value in self.values.items()]
        before = [("int " if name[0] == "i" else "double ") + name for name in self.before]
        parameters = ", ".join([*before, f"{t} v", "int n"])
        return f"""
typedef struct {{ {members} }} {t};
{t} make{n}(int n) {{ {t} v; {fill} return v; }}
static int is{n}({t} v, int n) {{ return {" && ".join(same)}; }}
int take{n}({parameters}) {{ return {" && ".join([f"is{n}(v, n)", *passed])}; }}
int back{n}({t} (*f)({parameters}), int n) {{ return is{n}(f({self.arguments(f"make{n}(n)", "n")}), n + 1); }}"""

    def declarations(self):
        t, n = f"T{self.number}", self.number
        members = "\n".join(f"    f{i}(0 to {count - 1}) as {kind}" for i, (kind, count) in enumerate(self.fields))
        parameters = ", ".join([f"byval {name} as {'long' if name[0] == 'i' else 'double'}" for name in self.before]
                               + [f"byval v as {t}", "byval n as long"])
        same = [f"v.f{field}({at}) = n + {i}" for i, (field, at) in enumerate(self.elements)]
        passed = [f"{name} = {value}" for name, value in self.values.items()]
        fill = "\n".join(f"        r.f{field}({at}) = n + 1 + {i}" for i, (field, at) in enumerate(self.elements))
        return f"""
type {t}
{members}
end type
declare function make{n}(byval n as long) as {t}
declare function take{n}({parameters}) as long
declare function back{n}(byval f as function({parameters}) as {t}, byval n as long) as long
function echo{n}({parameters}) as {t}
    dim r as {t}
    if {" and ".join(same + passed)} then
{fill}
    end if
    return r
end function"""

    def statements(self):
        n = self.number
        return f"""
scope
    dim v as T{n} = make{n}(3), a(0 to 2) as T{n}, p as T{n} ptr = @a(1), i as integer = 2
    a(1) = make{n}(4)
    a(i) = make{n}(5)
    check({n}, take{n}({self.arguments("v", 3)}))
    check({n}, take{n}({self.arguments("*p", 4)}))
    check({n}, take{n}({self.arguments("a(i)", 5)}))
    check({n}, take{n}({self.arguments(f"make{n}(6)", 6)}))
    check({n}, back{n}(@echo{n}, 7))
end scope"""


def main():
    random.seed(sys.argv[1])
    sizes = [size for size in range(1, LARGEST + 1) for _ in range(OF_EACH_SIZE)]
    structures = [Structure(number, size) for number, size in enumerate(sizes)]
    with open("lib.c", "w") as file:
        print(*[one.c() for one in structures], file=file)
    with open("main.bas", "w") as file:
        print('extern "c"', *[one.declarations() for one in structures], "end extern", sep="\n", file=file)
        print("sub check(byval number as long, byval isright as long)",
              "    if isright = 0 then print number", "end sub", sep="\n", file=file)
        print(*[one.statements() for one in structures], 'print "done"', sep="\n", file=file)


main()
