#!/usr/bin/env python3
"""Writes random programs: tests/random_programs.py SEED

The same seed gives the same program. It prints the values of nested expressions over all number types,
each line with a number of its own, so that the first line that differs names the statement at fault.

Whole numbers may overflow, which wraps around. Reals stay exact, since some processors' units compute
wider than their types: each expression carries a bound, and none that could lose a bit is written.
"""
import random
import sys
from collections import namedtuple
from contextlib import contextmanager

Type = namedtuple("Type", "name cast bits signed")
WHOLE = [Type("byte", "cbyte", 8, True), Type("ubyte", "cubyte", 8, False),
         Type("short", "cshort", 16, True), Type("ushort", "cushort", 16, False),
         Type("long", "clng", 32, True), Type("ulong", "culng", 32, False),
         Type("longint", "clngint", 64, True), Type("ulongint", "culngint", 64, False),
         Type("integer", "cint", 32, True), Type("uinteger", "cuint", 32, False)]  # 32 or more
REAL = [Type("single", "csng", 24, True), Type("double", "cdbl", 53, True)]
TYPES = WHOLE + REAL

# The value is below 2 ^ size and a multiple of 2 ^ -places.
Real = namedtuple("Real", "text size places")
EXACT = 22               # bits of size and places together; a SINGLE holds two more
KEPT_SIZE, KEPT_PLACES = 6, 2  # of what variables, arguments and results hold

CONSTANTS = ["0", "1", "2", "3", "7", "10", "100", "127", "128", "255", "256", "1000", "32767", "32768", "65535",
             "65536", "2147483647", "-1", "-2", "-7", "-128", "-32768", "2147483648", "4294967295", "4294967296",
             "-2147483648", "&h123456789abcdefll", "9223372036854775807", "-9223372036854775807ll",
             "18446744073709551615ull"]
DIVISORS = ["2", "3", "7", "8", "10", "16", "1000", "-3", "-4", "10000000000", "5u"]

ELEMENTS = 8   # of each array; indexes are masked
FUNCTIONS = 10
MOST_PARAMETERS = 9
STATEMENTS = 40
DEPTH = 4


class Writer:
    def __init__(self, seed):
        self.random = random.Random(seed)
        self.functions = []  # (name, its type, its parameters)
        self.variables = []  # (text, type) of the procedure that is being written
        self.lines = []
        self.margin = ""
        self.number = 0

    def oneof(self, *choices):
        return self.random.choice(choices)

    def chance(self, percent):
        return self.random.randrange(100) < percent

    # ---- places that hold values

    def place(self, types, depth):
        """A variable of one of the types, in one of the ways in which memory is addressed."""
        kind = self.random.choice(types)
        variables = [text for text, known in self.variables if known == kind]
        forms = ["shared", "element", "dynamic", "field", "pointer"] + ["variable"] * 3 * bool(variables)
        form = self.random.choice(forms)
        if form == "variable":
            return self.random.choice(variables), kind
        if form == "shared":
            return f"g_{kind.name}", kind
        if form == "field":
            return self.oneof(f"rec.f_{kind.name}", f"recs({self.index(depth)}).f_{kind.name}"), kind
        place = {"element": "a_{}({})", "dynamic": "d_{}({})", "pointer": "p_{}[{}]"}[form]
        return place.format(kind.name, self.index(depth)), kind

    def index(self, depth):
        if depth <= 0 or self.chance(30):
            return str(self.random.randrange(ELEMENTS))
        return f"{self.whole(depth - 1)} and {ELEMENTS - 1}"

    # ---- expressions; all but plain operands are in parentheses

    def whole(self, depth):
        if depth <= 0 or self.chance(10):
            return self.random.choice(CONSTANTS) if self.chance(25) else self.place(WHOLE, depth)[0]
        left = lambda: self.whole(depth - 1)
        form = self.random.randrange(20)
        if form < 9:
            operator = self.oneof("+", "-", "*", "and", "or", "xor", "eqv", "imp", "+", "-", "*")
            return f"({left()} {operator} {left()})"
        if form < 10:
            divisor = self.oneof(self.random.choice(DIVISORS), f"(({left()} and 63) or 1)")
            return f"({left()} {self.oneof(chr(92), 'mod')} {divisor})"
        if form < 12:
            shift = self.oneof("shl", "shr")
            if self.chance(50):
                return f"({self.oneof('clngint', 'culngint')}({left()}) {shift} ({left()} and 63))"
            return f"({left()} {shift} {self.oneof(str(self.random.randrange(32)), f'({left()} and 31)')})"
        if form < 14:
            return f"{self.random.choice(WHOLE).cast}({left()})"
        if form < 15:
            return self.oneof(f"(-{self.place(WHOLE, depth)[0]})", f"(not {left()})", f"abs({left()})",
                              f"sgn({left()})")
        if form < 16:
            return self.comparison(depth) if self.chance(70) else f"cint({self.condition(depth)})"
        if form < 17:
            return f"iif({self.condition(depth - 1)}, {left()}, {left()})"
        if form < 18:
            return self.rounded(depth)
        return self.call(WHOLE, depth) or left()

    def rounded(self, depth):
        value = self.real(depth - 1)
        kind = self.random.choice([kind for kind in WHOLE if kind.bits > value.size + 1])
        return f"{kind.cast}({value.text if kind.signed else f'abs({value.text})'})"

    def condition(self, depth):
        if depth <= 0:
            return self.oneof("yes", "no", self.comparison(0))
        if self.chance(70):
            return self.comparison(depth)
        return f"({self.condition(depth - 1)} {self.oneof('andalso', 'orelse')} {self.condition(depth - 1)})"

    def comparison(self, depth):
        operand = self.whole if self.chance(70) else lambda depth: self.real(depth).text
        return f"({operand(depth - 1)} {self.oneof('=', '<>', '<', '<=', '>', '>=')} {operand(depth - 1)})"

    def real(self, depth, size=EXACT, places=EXACT):
        """One that stays below the bounds."""
        for _ in range(8):
            value = self.anyreal(depth)
            if value.size + value.places <= EXACT and value.size <= size and value.places <= places:
                return value
        return Real(self.place(REAL, depth)[0], KEPT_SIZE, KEPT_PLACES)

    def kept(self, depth):
        return self.real(depth, KEPT_SIZE, KEPT_PLACES).text

    def anyreal(self, depth):
        form = self.random.randrange(16)
        if depth <= 0 or form < 2:
            if self.chance(25):
                return Real(self.oneof("0.25", "0.5", "1.5!", "2.75#", "-3.5", "8.0", "-1.0!"), 4, 2)
            return Real(self.place(REAL, depth)[0], KEPT_SIZE, KEPT_PLACES)
        if form < 4:  # signed: unsigned numbers wrap around below 0
            return Real(f"{self.oneof('cbyte', 'cshort', 'cint', 'clngint')}({self.whole(depth - 1)} and 63)", 6, 0)
        if form < 5:
            called = self.call(REAL, depth)
            return Real(called, KEPT_SIZE, KEPT_PLACES) if called else self.anyreal(0)
        left = self.real(depth - 1)
        if form < 6:
            return Real(f"({left.text} / {self.oneof('2', '4', '4.0!')})", left.size, left.places + 2)
        if form < 8:
            function = self.oneof("-", "abs", "csng", "cdbl")
            return left._replace(text=f"({function}({left.text}))" if function == "-" else f"{function}({left.text})")
        if form < 9:
            return Real(f"{self.oneof('int', 'fix')}({left.text})", left.size + 1, 0)
        right = self.real(depth - 1)
        size, places = max(left.size, right.size), max(left.places, right.places)
        if form < 10:
            return Real(f"iif({self.condition(depth - 1)}, {left.text}, {right.text})", size, places)
        if form < 12:
            return Real(f"({left.text} * {right.text})", left.size + right.size, left.places + right.places)
        return Real(f"({left.text} {self.oneof('+', '-')} {right.text})", size + 1, places)

    def value(self, kind, depth):
        return self.kept(depth) if kind in REAL else self.whole(depth)

    def call(self, types, depth):
        """Or an empty text, when no function gives such a type yet"""
        known = [function for function in self.functions if function[1] in types]
        if not known:
            return ""
        name, _, parameters = self.random.choice(known)
        arguments = [self.place([kind], depth - 1)[0] if passing == "byref" else self.value(kind, depth - 2)
                     for passing, kind in parameters]
        return f"{name}({', '.join(arguments)})"

    # ---- statements

    def write(self, line):
        self.lines.append(self.margin + line)

    @contextmanager
    def block(self, first, last):
        self.write(first)
        self.margin += "    "
        yield
        self.margin = self.margin[4:]
        self.write(last)

    def print(self, *values):
        self.number += 1
        self.write("; ".join([f"print {self.number}", *values]))

    def assignment(self, target=None):
        target, kind = target or self.place(TYPES, 2)
        if kind in REAL or self.chance(50):
            self.write(f"{target} = {self.value(kind, DEPTH)}")
        elif self.chance(20):
            self.write(f"{target} {self.oneof(chr(92), 'mod')}= ({self.whole(2)} and 63) or 1")
        else:
            self.write(f"{target} {self.oneof('+', '-', '*', 'and', 'or', 'xor')}= {self.whole(DEPTH)}")

    def statement(self):
        form = self.random.randrange(12)
        if form < 6:
            self.print(self.whole(DEPTH), self.whole(2))
        elif form < 8:
            self.print(self.real(DEPTH).text)
        elif form < 10:
            self.assignment()
        elif form < 11:
            with self.block(f"if {self.condition(DEPTH)} then", "end if"):
                self.print(self.whole(2))
                self.write("else")
                self.assignment()
        else:
            self.loop()

    def loop(self):
        kind = self.random.choice(WHOLE)
        first, step = self.random.randrange(20, 40), self.oneof(1, 2, 7, -1, -3)
        counter = f"i{self.number}"
        with self.block(f"for {counter} as {kind.name} = {first} to {first + 3 * step} step {step}", "next"):
            self.print(f"{counter} {self.oneof('+', '*', 'xor')} {self.whole(3)}")

    def neighbours(self):
        """The same done to elements in a row, which may become one operation"""
        kind, count = self.random.choice(REAL), self.random.randrange(2, 5)
        operator, factor = self.oneof("+", "-", "*"), self.oneof("1.5", "2", f"a_{kind.name}(7)")
        for i in range(count):
            self.write(f"wide_{kind.name}({i}) = a_{kind.name}({i}) {operator} {factor}")
        self.print(*(f"wide_{kind.name}({i})" for i in range(count)),
                   " + ".join(f"wide_{kind.name}({i})" for i in range(count)))

    # ---- the program

    def function(self):
        name, kind = f"f{len(self.functions)}", self.random.choice(TYPES)
        parameters = [(self.oneof("byval", "byval", "byref"), self.random.choice(TYPES))
                      for _ in range(self.random.randrange(MOST_PARAMETERS + 1))]
        convention = self.oneof("", "", "cdecl ", "stdcall ", "pascal ", "__fastcall ", "__thiscall ")
        declared = ", ".join(f"{passing} x{i} as {type.name}" for i, (passing, type) in enumerate(parameters))
        self.variables = [(f"x{i}", type) for i, (_, type) in enumerate(parameters)]
        with self.block(f"function {name} {convention}({declared}) as {kind.name}", "end function"):
            if self.chance(50):
                self.assignment()
            self.write(f"return {self.value(kind, 2)}")
        self.functions.append((name, kind, parameters))

    def initial(self, kind):
        if kind in REAL:
            return str(self.random.randrange(-200, 200) / 4)
        top = self.oneof(10, 2 ** (kind.bits - kind.signed))
        suffix = ("ll" if kind.signed else "ull") if kind.bits == 64 else ""
        return str(self.random.randrange(-top if kind.signed else 0, top)) + suffix

    def declarations(self):
        with self.block("type Record", "end type"):
            self.write("tag as byte")
            for kind in self.random.sample(TYPES, len(TYPES)):
                self.write(f"f_{kind.name} as {kind.name}")
        self.write(f"dim shared rec as Record, recs(0 to {ELEMENTS - 1}) as Record")
        self.write("dim shared as boolean yes = true, no = false")
        for kind in TYPES:
            name, values = kind.name, ", ".join(self.initial(kind) for _ in range(ELEMENTS))
            self.write(f"dim shared g_{name} as {name} = {self.initial(kind)}")
            self.write(f"dim shared a_{name}(0 to {ELEMENTS - 1}) as {name} = {{{values}}}")
            self.write(f"dim shared d_{name}() as {name}, p_{name} as {name} ptr")
        for kind in REAL:
            self.write(f"dim shared wide_{kind.name}(0 to 3) as {kind.name}")

    def values(self):
        for kind in TYPES:
            self.write(f"redim d_{kind.name}(0 to {ELEMENTS - 1})")
            self.write(f"p_{kind.name} = @a_{kind.name}(0)")
            self.write(f"rec.f_{kind.name} = {self.initial(kind)}")
        with self.block(f"for i as integer = 0 to {ELEMENTS - 1}", "next"):
            for kind in TYPES:
                self.write(f"d_{kind.name}(i) = a_{kind.name}({ELEMENTS - 1} - i)")
                self.write(f"recs(i).f_{kind.name} = a_{kind.name}((i + 3) and {ELEMENTS - 1})")

    def program(self):
        self.declarations()
        for _ in range(FUNCTIONS):
            self.function()
        with self.block("sub statements()", "end sub"):
            self.variables = [(f"l_{kind.name}", kind) for kind in TYPES]
            for text, kind in self.variables:
                self.write(f"dim {text} as {kind.name} = {self.initial(kind)}")
            for _ in range(STATEMENTS):
                self.statement()
            self.neighbours()
        self.values()
        self.write("statements()")
        return "\n".join(self.lines) + "\n"


def program(seed):
    return Writer(seed).program()


if __name__ == "__main__":
    print(program(int(sys.argv[1])), end="")
