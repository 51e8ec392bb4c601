#!/usr/bin/env python3
"""Writes lib.c and main.bas, between which structures of 1 to 20 bytes travel: tests/random_structures.py SEED

Each type goes from the dialect to C, comes back as a result, and passes through a callback both ways, also behind
"...", among up to six integers and eight reals. What arrives wrong is printed as the type's number.
"""
import random
import sys

# The dialect's name of each type, C's, and its size. The second ones are for bit-fields; a UINTEGER is a word.
NUMBERS = {"byte": ("signed char", 1), "short": ("short", 2), "long": ("int", 4), "longint": ("long long", 8),
           "single": ("float", 4), "double": ("double", 8)}
UNSIGNED = {"ubyte": ("unsigned char", 1), "ushort": ("unsigned short", 2), "ulong": ("unsigned", 4),
            "uinteger": ("__SIZE_TYPE__", 8)}
TARGETS = (8, 8), (4, 8), (4, 4)  # bytes of a word, and the most by which numbers in structures are aligned
LARGEST, OF_EACH_SIZE = 20, 3
MOST_INTEGERS, MOST_REALS = 6, 8


def rounded(number, step):
    return -(-number // step) * step


class Field:
    """A number, a structure, an array of either, or a bit-field"""
    def __init__(self, name, kind, count=0, bits=0):
        self.name, self.kind, self.count, self.bits = name, kind, count, bits
        self.cname, self.size = (NUMBERS | UNSIGNED).get(kind) or (kind.name, 0)

    def layout(self, target, of_c):
        if isinstance(self.kind, Group):
            return self.kind.layout(target, of_c)
        size = target[0] if self.kind == "uinteger" else self.size
        return size, min(size, target[1]), [0]

    def elements(self):
        """The names of each number in it, C's and the dialect's, and its bits"""
        inner = self.kind.elements(".") if isinstance(self.kind, Group) else [("", "", self.bits)]
        places = [(f"[{i}]", f"({i})") for i in range(self.count)] or [("", "")]
        return [(self.name + c + inner_c, self.name + basic + inner_basic, bits)
                for c, basic in places for inner_c, inner_basic, bits in inner]

    def c(self):
        return f"{self.cname} {self.name}" + (f"[{self.count}]; " if self.count else f" : {self.bits}; " if self.bits
                                              else "; ")

    def basic(self):
        size = f"(0 to {self.count - 1})" if self.count else f" : {self.bits}" if self.bits else ""
        return f"{self.name}{size} as {self.kind if self.size else self.cname}\n"


class Group:
    """A structure or union: a type, or an unnamed part of one"""
    count = bits = 0

    def __init__(self, members, isunion, pack, name=""):
        self.members, self.isunion, self.pack, self.name = members, isunion, pack, name

    def layout(self, target, of_c):
        """Its size, its alignment and the first bit of each number, as C or the dialect has them: there, bit-fields
        share a unit that nothing else enters, and a new one takes the padding before it if there is room.
        """
        at = unit_end = end = 0
        alignment, places = 1, []
        for member in self.members:
            if self.isunion:
                at = unit_end = 0
            size, natural, inside = member.layout(target, of_c)
            aligned = 8 * min(natural, self.pack or natural)
            if member.bits and of_c:
                if not self.pack and at % aligned + member.bits > aligned:
                    at = rounded(at, aligned)
            elif member.bits and at + member.bits <= unit_end:
                natural = 1  # its own type does not count
            else:
                at = max(at, unit_end)
                padding = rounded(at, aligned) - at
                if 0 < member.bits <= padding:
                    unit_end = at + padding
                    natural = (padding if padding <= 16 else aligned) // 8
                else:
                    at += padding
                    unit_end = at + 8 * size if member.bits else 0
            for _ in range(max(member.count, 1)):
                places += [at + place for place in inside]
                at += member.bits or 8 * size
            alignment = max(alignment, min(natural, self.pack or natural) if of_c else natural)
            end = max(end, at, unit_end)
        return rounded(end, 8 * min(alignment, self.pack or alignment)) // 8, alignment, places

    def is_same_in_c(self):
        for target in TARGETS:
            size, alignment, places = self.layout(target, False)
            size_in_c, alignment_in_c, places_in_c = self.layout(target, True)
            iswide = min(alignment, self.pack or alignment) > 4  # 32-bit processors may place it by that
            if (size, places, iswide) != (size_in_c, places_in_c, alignment_in_c > 4):
                return False
        return True

    def elements(self, dot=""):
        """Of a union those of the longest member"""
        members = self.members
        if self.isunion:
            members = [max(members, key=lambda m: m.bits or 8 * max(m.count, 1) * m.layout(TARGETS[0], True)[0])]
        return [(dot + c, dot + basic, bits) for member in members for c, basic, bits in member.elements()]

    def c(self):
        return f"{'union' if self.isunion else 'struct'} {{ {''.join(m.c() for m in self.members)}}} {self.name}; "

    def basic(self):
        word = "union" if self.isunion else "type"
        pack = f" field = {self.pack}" if self.pack and self.name else ""
        return f"{word} {self.name}{pack}\n{''.join(m.basic() for m in self.members)}end {word}\n"


class Maker:
    """Makes a type, which may hold earlier ones."""
    def __init__(self, earlier):
        self.earlier, self.fields = earlier, 0

    def member(self, outer_isunion, pack):
        self.fields += 1
        name, choice = f"f{self.fields}", random.random()
        if choice < .4:
            kind = random.choice(list(UNSIGNED))
            most = 8 * min(UNSIGNED[kind][1], 4)
            return Field(name, kind, bits=random.choice([8, most, random.randint(1, most)]))
        if choice < .8 or not self.earlier:
            return Field(name, random.choice(list(NUMBERS)), random.choice([0, 0, 1, 2, 3, 5, 7]))
        if choice < .9:
            return Field(name, random.choice(self.earlier), random.choice([0, 1, 2]))
        return self.group(not outer_isunion, pack)

    def group(self, isunion, pack, name=""):
        return Group([self.member(isunion, pack) for _ in range(random.randint(1, 4))], isunion, pack, name)

    def type(self, name, size):
        while True:
            self.fields = 0
            made = self.group(random.random() < .1, random.choice([0, 0, 0, 1, 2, 4]), name)
            if made.layout(TARGETS[0], True)[0] == size and made.is_same_in_c():
                return made


class Structure:
    """One type with its procedures. Element i of the value n holds n + i, or what its bits can hold of that."""
    def __init__(self, number, size, earlier):
        self.number, self.type = number, Maker(earlier).type(f"T{number}", size)
        self.elements = self.type.elements()
        names = [f"i{i}" for i in range(random.randint(0, MOST_INTEGERS))]
        names += [f"r{i}" for i in range(random.randint(0, MOST_REALS))]
        self.values = {name: name[1:] + (".5" if name[0] == "r" else "") for name in names}
        self.order = random.sample(["v", *names], len(names) + 1)

    def arguments(self, value, n):
        return ", ".join([self.values.get(name, value) for name in self.order] + [str(n)])

    def held(self, i, bits, n, and_):
        return f"({n} + {i} {and_} {(1 << min(bits, 16)) - 1})" if bits else f"{n} + {i}"

    def c(self):
        t, n = f"T{self.number}", self.number
        fill = " ".join(f"v.{c} = {self.held(i, bits, 'n', '&')};" for i, (c, _, bits) in enumerate(self.elements))
        same = [f"v.{c} == {self.held(i, bits, 'n', '&')}" for i, (c, _, bits) in enumerate(self.elements)]
        passed = [f"{name} == {value}" for name, value in self.values.items()]
        parameters = ", ".join([{"i": "int ", "r": "double ", "v": t + " "}[name[0]] + name for name in self.order]
                               + ["int n"])
        return f"""
#pragma pack({self.type.pack or ""})
typedef {self.type.c()}
#pragma pack()
{t} make{n}(int n) {{ {t} v; {fill} return v; }}
static int is{n}({t} v, int n) {{ return {" && ".join(same)}; }}
int take{n}({parameters}) {{ return {" && ".join([f"is{n}(v, n)", *passed])}; }}
int back{n}({t} (*f)({parameters}), int n) {{ return is{n}(f({self.arguments(f"make{n}(n)", "n")}), n + 1); }}
int list{n}(int (*f)(int, ...), int n) {{ return f(0, {self.arguments(f"make{n}(n)", "n")}); }}"""

    def declarations(self):
        t, n = f"T{self.number}", self.number
        kinds = {"i": "long", "r": "double", "v": t}
        parameters = ", ".join([f"byval {name} as {kinds[name[0]]}" for name in self.order] + ["byval n as long"])
        same = " and ".join([f"v.{basic} = {self.held(i, bits, 'n', 'and')}"
                             for i, (_, basic, bits) in enumerate(self.elements)]
                            + [f"{name} = {value}" for name, value in self.values.items()])
        fill = "\n".join(f"        r.{basic} = {self.held(i, bits, 'n + 1', 'and')}"
                         for i, (_, basic, bits) in enumerate(self.elements))
        taken = "\n".join(f"    dim {name} as {kinds[name[0]]} = cva_arg(list, {kinds[name[0]]})" for name in self.order)
        return f"""
{self.type.basic()}
declare function make{n}(byval n as long) as {t}
declare function take{n}({parameters}) as long
declare function back{n}(byval f as function({parameters}) as {t}, byval n as long) as long
declare function list{n}(byval f as any ptr, byval n as long) as long
function echo{n}({parameters}) as {t}
    dim r as {t}
    if {same} then
{fill}
    end if
    return r
end function
#ifdef TAKES_FROM_LISTS
function taker{n}(byval first as long, ...) as long
    dim list as cva_list
    cva_start(list, first)
{taken}
    dim n as long = cva_arg(list, long)
    cva_end(list)
    return {same}
end function
#endif"""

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
#ifdef TAKES_FROM_LISTS
    check({n}, list{n}(@taker{n}, 8))
#endif
end scope"""


# Where lists are records, only C compilers find a structure in them.
LISTS = """#if __ZQ_BACKEND__ = "gcc" or defined(__ZQ_PCOS__) or (defined(__ZQ_X86__) and not defined(__ZQ_64BIT__))
#define TAKES_FROM_LISTS
#endif"""


def main():
    random.seed(sys.argv[1])
    structures = []
    for size in range(1, LARGEST + 1):
        for _ in range(OF_EACH_SIZE):
            structures.append(Structure(len(structures), size, [one.type for one in structures]))
    with open("lib.c", "w") as file:
        print(*[one.c() for one in structures], file=file)
    with open("main.bas", "w") as file:
        print(LISTS, 'extern "c"', *[one.declarations() for one in structures], "end extern", sep="\n", file=file)
        print("sub check(byval number as long, byval isright as long)",
              "    if isright = 0 then print number", "end sub", sep="\n", file=file)
        print(*[one.statements() for one in structures], 'print "done"', sep="\n", file=file)


main()
