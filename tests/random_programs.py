#!/usr/bin/env python3
"""Writes random programs: tests/random_programs.py SEED

The same seed gives the same program. It computes with all number types, texts and records, and prints each
value behind a number of its own, so that the first line that differs names the statement at fault.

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
NUMBERS = WHOLE + REAL
TRUTH = Type("boolean", "cbool", 1, False)
TEXT = Type("string", "str", 0, False)
FIXED = Type("string * 9", "str", 0, False)
BITS = Type("bits", "", 0, False)  # a bit-field, which has no address

# Its fields are pairs of a place, as "row(#)", and a type or record; # stands for an index.
Record = namedtuple("Record", "name fields")
Function = namedtuple("Function", "parameters steps")

# The value is below 2 ^ size and a multiple of 2 ^ -places.
Real = namedtuple("Real", "text size places")
EXACT = 22               # bits of size and places together; a SINGLE holds two more
KEPT_SIZE, KEPT_PLACES = 6, 2  # of what variables, arguments and results hold

CONSTANTS = ["0", "1", "2", "3", "7", "10", "100", "127", "128", "255", "256", "1000", "32767", "32768", "65535",
             "65536", "2147483647", "-1", "-2", "-7", "-128", "-32768", "2147483648", "4294967295", "4294967296",
             "-2147483648", "&h123456789abcdefll", "9223372036854775807", "-9223372036854775807ll",
             "18446744073709551615ull"]
DIVISORS = ["2", "3", "7", "8", "10", "16", "1000", "-3", "-4", "10000000000", "5u"]
TEXTS = ['""', '"a"', '"Zephyr"', '"two words"', '"-12"', '"300 "']

# How parameters and variables of procedures are declared, by name and type, and the place that they give
PARAMETERS = [("byval {} as {}", "{}"), ("byval {} as {}", "{}"), ("byref {} as {}", "{}"), ("{}() as {}", "{}(#)"),
              ("byval {} as {} ptr", "{}[#]")]
VARIABLES = [("dim {} as {}", "{}"), ("dim {} as {}", "{}"), ("dim {}(0 to 7) as {}", "{}(#)"),
             ("static {} as {}", "{}"), ("static {}(0 to 7) as {}", "{}(#)"),
             ("dim {0} as {1} ptr = @a_{1}(0)", "{0}[#]"), ("dim byref {0} as {1} = g_{1}", "{0}")]

ELEMENTS = 8   # in each dimension of an array; indexes are masked
GROWTH, MOST = 32, 3000  # elements; an array moves when it grows, as others lie behind it
RECORDS = 4
MOST_FIELDS = 6
MOST_TEXT = 12  # characters that variables hold
FUNCTIONS = 12
MOST_PARAMETERS = 9
MOST_STEPS = 200  # calls that one call may lead to
STATEMENTS = 40
WAITING = 40   # statements whose operands wait for a call
DEPTH = 4
NESTING = 2    # blocks in a statement


class Writer:
    def __init__(self, seed):
        self.random = random.Random(seed)
        self.records = []
        self.functions = {}   # by the name
        self.results = {}     # of them, by the type: "f2@.field", where @ stands for the arguments
        self.shared = {}      # places by the type, as "a_long(#)"
        self.moving = {}      # those that a function may move: their addresses are not kept
        self.own = {}         # those of the procedure that is being written
        self.references = []  # of its BYREF variables and parameters: (name, type)
        self.returned = None  # its type, unless it is the one that prints
        self.gives = ""       # "byref " for a place, not a value
        self.loops = []       # around the statement: (counter, "for", "do" or "while")
        self.steps = 0        # calls that the procedure leads to
        self.folds = False    # operands are constants, which zqc computes with itself
        self.lines = []
        self.margin = ""
        self.number = 0

    def oneof(self, *choices):
        return self.random.choice(choices)

    def chance(self, percent):
        return self.random.randrange(100) < percent

    # ---- places that hold values

    def offer(self, places, place, kind):
        """The place, and those in it"""
        places.setdefault(kind.name, []).append(place)
        for field, inner in getattr(kind, "fields", []):
            self.offer(places, f"{place}.{field}", inner)

    def place(self, kinds, depth):
        kind = self.random.choice(kinds)
        places = self.own if kind.name in self.own and self.chance(40) else self.shared
        return self.indexed(self.random.choice(places[kind.name]), depth), kind

    def anyplace(self, kinds, depth):
        kind = self.random.choice(kinds)
        if kind.name in self.moving and self.chance(30):
            return self.indexed(self.random.choice(self.moving[kind.name]), depth), kind
        return self.place([kind], depth)

    def operand(self, kinds, depth):
        if self.folds or self.chance(10):
            return f"c_{self.random.choice(kinds).name}"
        return self.anyplace(kinds, depth)[0]

    def indexed(self, place, depth):
        first, *others = place.split("#")
        return first + "".join(self.index(depth) + other for other in others)

    def index(self, depth):
        if self.loops and self.chance(40):
            return self.random.choice(self.loops)[0]
        if depth <= 0 or self.chance(30):
            return str(self.random.randrange(ELEMENTS))
        return f"({self.whole(depth - 1)} and {ELEMENTS - 1})"

    # ---- expressions; all but plain operands are in parentheses

    def whole(self, depth):
        if depth <= 0 or self.chance(10):
            if self.loops and self.chance(20):
                return self.random.choice(self.loops)[0]
            return self.random.choice(CONSTANTS) if self.chance(25) else self.operand(WHOLE, depth)
        left = lambda: self.whole(depth - 1)
        form = self.random.randrange(22)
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
            return self.oneof(f"(-{self.operand(WHOLE, depth)})", f"(not {left()})", f"abs({left()})",
                              f"sgn({left()})")
        if form < 16:
            return self.comparison(depth) if self.chance(70) else f"{self.random.choice(WHOLE).cast}({self.condition(depth)})"
        if form < 17:
            return f"iif({self.choice(depth - 1)}, {left()}, {left()})"
        if form < 18:
            return self.rounded(depth)
        if form < 19:
            text = self.text(depth - 1)
            return self.oneof(f"len({text})", f"asc({text})", f"instr({text}, {self.text(0)})", f"valint({text})")
        called = self.call(WHOLE + [BITS], depth)
        if called and self.chance(40):  # which may move the element beside it
            return f"({self.anyplace(WHOLE, depth)[0]} {self.oneof('+', '-', 'and', 'xor', '<', '=')} {called})"
        return called or left()

    def rounded(self, depth):
        value = self.real(depth - 1)
        kind = self.random.choice([kind for kind in WHOLE if kind.bits > value.size + 1])
        return f"{kind.cast}({value.text if kind.signed else f'abs({value.text})'})"

    def condition(self, depth):
        if depth <= 0:
            return self.operand([TRUTH], depth) if self.chance(70) else self.comparison(0)
        if self.chance(70):
            return self.comparison(depth)
        return f"({self.condition(depth - 1)} {self.oneof('andalso', 'orelse')} {self.condition(depth - 1)})"

    def choice(self, depth):
        """A condition for IIF, which takes the type of one value alone where it knows the answer."""
        condition = self.condition(depth)
        return f"({condition} = yes)" if "c_" in condition else condition

    def comparison(self, depth):
        operand = self.oneof(self.whole, self.whole, self.whole, lambda depth: self.real(depth).text, self.text)
        return f"({operand(depth - 1)} {self.oneof('=', '<>', '<', '<=', '>', '>=')} {operand(depth - 1)})"

    def real(self, depth, size=EXACT, places=EXACT):
        """One that stays below the bounds."""
        for _ in range(8):
            value = self.anyreal(depth)
            if value.size + value.places <= EXACT and value.size <= size and value.places <= places:
                return value
        return Real(self.operand(REAL, depth), KEPT_SIZE, KEPT_PLACES)

    def kept(self, depth):
        return self.real(depth, KEPT_SIZE, KEPT_PLACES).text

    def anyreal(self, depth):
        form = self.random.randrange(16)
        if depth <= 0 or form < 2:
            if self.chance(25):
                return Real(self.oneof("0.25", "0.5", "1.5!", "2.75#", "-3.5", "8.0", "-1.0!"), 4, 2)
            return Real(self.operand(REAL, depth), KEPT_SIZE, KEPT_PLACES)
        if form < 4:  # signed: unsigned numbers wrap around below 0
            return Real(f"{self.oneof('cbyte', 'cshort', 'cint', 'clngint')}({self.whole(depth - 1)} and 63)", 6, 0)
        if form < 5:
            called = self.call(REAL, depth)
            return Real(called, KEPT_SIZE, KEPT_PLACES) if called else self.anyreal(0)
        if form < 6 and self.chance(30):
            operand = self.operand(REAL, 0)
            return self.oneof(Real(f"sqr({operand} * {operand})", KEPT_SIZE, KEPT_PLACES),
                              Real(f"({operand} ^ 2)", 2 * KEPT_SIZE, 2 * KEPT_PLACES))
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
            return Real(f"iif({self.choice(depth - 1)}, {left.text}, {right.text})", size, places)
        if form < 12:
            return Real(f"({left.text} * {right.text})", left.size + right.size, left.places + right.places)
        return Real(f"({left.text} {self.oneof('+', '-')} {right.text})", size + 1, places)

    def text(self, depth):
        if depth <= 0 or self.chance(20):
            return self.random.choice(TEXTS) if self.chance(25) else self.anyplace([TEXT, TEXT, FIXED], depth)[0]
        form = self.random.randrange(10)
        if form < 3:
            return f"({self.text(depth - 1)} {self.oneof('+', '&')} {self.text(depth - 1)})"
        if form < 5:
            return f"{self.oneof('str', 'str', 'hex', 'oct', 'bin')}({self.whole(depth - 1)})"
        if form < 6:
            return self.oneof(f"str({self.real(depth - 1).text})", f"chr(65 + ({self.whole(depth - 1)} and 15))")
        if form < 7:
            return f"{self.oneof('ucase', 'lcase', 'trim')}({self.text(depth - 1)})"
        if form < 8:
            return f"mid({self.text(depth - 1)}, 1 + {self.index(depth - 1)}, {self.index(depth - 1)})"
        if form < 9:
            return f"iif({self.choice(depth - 1)}, {self.text(depth - 1)}, {self.text(depth - 1)})"
        return self.call([TEXT], depth) or self.text(depth - 1)

    def value(self, kind, depth):
        if kind in REAL:
            return self.kept(depth)
        if kind is TEXT or kind is FIXED:
            return f"left({self.text(depth)}, {MOST_TEXT})"
        if kind is TRUTH:
            return self.condition(depth) if self.chance(70) else f"cbool({self.oneof(self.whole, self.kept)(depth)})"
        if isinstance(kind, Record):
            return depth > 0 and self.chance(50) and self.call([kind], depth) or self.anyplace([kind], depth)[0]
        return self.whole(depth)

    def result(self):
        if self.gives:  # of what outlives the procedure
            return self.indexed(self.random.choice(self.shared[self.returned.name]), 2)
        return self.value(self.returned, 2)

    @property
    def repeats(self):
        return ELEMENTS ** len(self.loops)

    def call(self, kinds, depth):
        """Or an empty text, when no function gives such a type yet"""
        known = [result for kind in kinds for result in self.results.get(kind.name, [])
                 if self.functions[result.partition("@")[0]].steps * self.repeats <= MOST_STEPS]
        if not known:
            return ""
        name, _, field = self.random.choice(known).partition("@")
        parameters, steps = self.functions[name]
        self.steps += steps * self.repeats
        arguments = ", ".join(self.argument(passing, kind, depth) for passing, kind in parameters)
        return f"{name}({arguments}){self.indexed(field, depth - 1)}"

    def argument(self, passing, kind, depth):
        row = f"{self.oneof('a', 'd')}_{kind.name}"
        if "(" in passing:
            return f"{row}()"
        if "ptr" in passing:
            return f"@{row}(0)"
        return self.place([kind], depth - 1)[0] if "byref" in passing else self.value(kind, depth - 2)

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

    def divide(self, line):
        """Begins another part of the block."""
        self.lines.append(self.margin[4:] + line)

    def print(self, *values):
        self.number += 1
        self.write("; ".join([f"print {self.number}", *values]))

    def assignment(self):
        kind = self.random.choice(NUMBERS + NUMBERS + [BITS, TRUTH, TEXT, TEXT, FIXED] + self.records)
        target, _ = self.anyplace([kind], 2)
        if kind is TEXT and self.chance(40):
            text = self.value(TEXT, 2)
            self.write(self.oneof(f"{target} &= {text}", f"{target} = {target} & {text} & {self.value(TEXT, 1)}",
                                  f"mid({target}, 1 + {self.index(1)}, {self.index(1)}) = {text}"))
        elif kind not in WHOLE or self.chance(50):
            self.write(f"{target} = {self.value(kind, DEPTH)}")
        elif self.chance(20):
            self.write(f"{target} {self.oneof(chr(92), 'mod')}= ({self.whole(2)} and 63) or 1")
        elif self.chance(10):
            self.write(f"swap {target}, {self.anyplace([kind], 2)[0]}")
        else:
            self.write(f"{target} {self.oneof('+', '-', '*', 'and', 'or', 'xor')}= {self.whole(DEPTH)}")

    def statement(self, nesting=NESTING):
        if nesting > 0 and self.chance(30):
            self.oneof(self.branch, self.select, self.loop)(nesting - 1)
        elif self.loops and self.chance(15):
            _, word = self.random.choice(self.loops)
            self.write(f"if {self.condition(2)} then {self.oneof('exit', 'continue')} {word}")
        elif self.returned and self.chance(15):
            self.write(f"if {self.condition(2)} then return {self.result()}")
        elif self.references and self.chance(5):
            name, kind = self.random.choice(self.references)
            self.write(f"@{name} = @{self.place([kind], 2)[0]}")
        elif self.returned or self.chance(30):
            self.assignment()
        else:
            self.folds = self.chance(20)
            form = self.oneof(self.whole, self.text, lambda depth: self.real(depth).text)
            self.print(form(DEPTH), self.whole(2))
            self.folds = False

    def body(self, nesting):
        for _ in range(self.random.randrange(1, 4)):
            self.statement(nesting)

    def branch(self, nesting):
        with self.block(f"if {self.condition(DEPTH)} then", "end if"):
            self.body(nesting)
            if self.chance(30):
                self.divide(f"elseif {self.condition(2)} then")
                self.body(nesting)
            self.divide("else")
            self.body(nesting)

    def select(self, nesting):
        operand, as_const = self.oneof((self.whole, ""), (self.text, ""), (self.index, "as const "))
        with self.block(f"select case {as_const}{operand(2)}", "end select"):
            for number in range(self.random.randrange(1, 5)):
                case = f"{number}, {number + ELEMENTS}" if as_const else self.oneof(
                    operand(1), f"{operand(0)}, {operand(1)}", f"{operand(0)} to {operand(0)}", f"is > {operand(1)}")
                self.divide(f"case {case}")
                self.body(nesting)
            self.divide("case else")
            self.body(nesting)

    def loop(self, nesting):
        """Its counter stays within the arrays."""
        counter, kind, step = f"i{len(self.loops)}", self.random.choice(WHOLE), self.oneof(1, 1, 2, 3)
        word = self.oneof("for", "for", "do", "while")
        if word == "for":
            bounds = (f"{ELEMENTS - 1} to 0 step -{step}" if kind.signed and self.chance(30) else
                      f"0 to {self.index(2)} step {step}")
            with self.block(f"for {counter} as {kind.name} = {bounds}", "next"):
                self.repeated(counter, word, nesting)
            return
        with self.block("scope", "end scope"):
            self.write(f"dim {counter} as {kind.name} = {ELEMENTS}")
            condition = f"while {counter} >= {step}"
            with self.block(*((f"do {condition}", "loop") if word == "do" else (condition, "wend"))):
                self.write(f"{counter} -= {step}")
                self.repeated(counter, word, nesting)

    def repeated(self, counter, word, nesting):
        self.loops.append((counter, word))
        self.body(nesting)
        self.loops.pop()

    def waiting(self):
        """Operands wait for a call that moves them."""
        kind = self.random.choice([TEXT, FIXED] * 3 + self.kinds)
        name = "string" if kind is FIXED else kind.name
        places = self.moving[kind.name]
        rows = [place.removesuffix("(#)") for place in places if place.endswith("(#)") and "." in place]
        index = lambda: f"(at_integer({self.index(0)}) and {ELEMENTS - 1})"
        element = lambda: self.random.choice(places).replace("#", self.oneof(index(), self.index(0)))
        returned = lambda: f"at_{name}({self.index(0)})"
        operand = lambda: self.oneof(element, returned)()
        if rows and self.chance(50):
            self.print(f"within_{name}({index()}, {self.random.choice(rows).replace('#', self.index(0))}())")
        elif name == "string" and self.chance(60):
            self.print(self.oneof(f"{operand()} & {operand()}", f"({operand()} < {operand()})",
                                  f"instr({operand()}, {operand()})", f"string({index()}, {operand()})"))
        else:
            self.write(self.oneof(f"{element()} = {operand()}", f"swap {returned()}, {element()}",
                                  f"swap {element()}, {returned()}"))

    def neighbours(self):
        """The same done to elements in a row, which may become one operation"""
        kind, count = self.random.choice(REAL), self.random.randrange(2, 5)
        operator, factor = self.oneof("+", "-", "*"), self.oneof("1.5", "2", f"a_{kind.name}(7)")
        for i in range(count):
            self.write(f"wide_{kind.name}({i}) = a_{kind.name}({i}) {operator} {factor}")
        self.print(*(f"wide_{kind.name}({i})" for i in range(count)),
                   " + ".join(f"wide_{kind.name}({i})" for i in range(count)))

    # ---- the program

    @property
    def kinds(self):
        return NUMBERS + [TRUTH, TEXT] + self.records

    def record(self):
        record = Record(f"Record{len(self.records)}", [])
        with self.block(f"type {record.name}", "end type"):
            for number in range(self.random.randrange(1, MOST_FIELDS + 1)):
                name, kind = f"f{number}", self.random.choice(NUMBERS + NUMBERS + [BITS, BITS, TRUTH, TEXT, FIXED]
                                                              + self.records)
                if kind is BITS:
                    self.write(f"{name} : {self.random.randrange(1, 17)} as {self.oneof('ulong', 'long', 'ushort')}")
                elif kind in NUMBERS and self.chance(20):
                    self.write(f"{name}(0 to {ELEMENTS - 1}) as {kind.name}")
                    name += "(#)"
                else:
                    self.write(f"{name} as {kind.name}")
                record.fields.append((name, kind))
        self.records.append(record)

    def overlay(self):
        with self.block("union Overlay", "end union"):
            self.write("tiny : 5 as ulong")
            for kind in WHOLE:
                self.write(f"as {kind.name} f_{kind.name}, row_{kind.name}(0 to {ELEMENTS - 1})")
        self.write("dim shared overlaid as Overlay")
        self.offer(self.shared, "overlaid.tiny", BITS)
        for kind in WHOLE:
            self.offer(self.shared, f"overlaid.f_{kind.name}", kind)
            self.offer(self.shared, f"overlaid.row_{kind.name}(#)", kind)

    def variables(self, kind):
        name, first, values = kind.name, "", ""
        if kind in NUMBERS or kind is TRUTH:
            first, values = self.initial(kind), ", ".join(self.initial(kind) for _ in range(ELEMENTS))
            first, values = f" = {first}", f" = {{{values}}}"
            self.write(f"const c_{name} as {name} = {self.initial(kind)}")
        self.write(f"dim shared as {name} g_{name}{first}, a_{name}(0 to {ELEMENTS - 1}){values}")
        self.write(f"dim shared as {name} d_{name}(), m_{name}(-2 to {ELEMENTS - 3}, 1 to {ELEMENTS})")
        self.write(f"dim shared p_{name} as {name} ptr")
        for place in (f"g_{name}", f"a_{name}(#)", f"d_{name}(#)", f"m_{name}(# - 2, 1 + #)", f"p_{name}[#]",
                      f"(*(p_{name} + #))"):
            self.offer(self.shared, place, kind)
        self.write(f"dim shared r_{name}() as {name}, q_{name} as {name} ptr")
        self.offer(self.moving, f"r_{name}(#)", kind)
        self.offer(self.moving, f"q_{name}[#]", kind)

    def resize(self):
        with self.block("sub resize()", "end sub"):
            for array in ["loose", *(f"r_{kind.name}" for kind in self.kinds)]:
                grown = f"iif(ubound({array}) < {MOST}, {GROWTH}, 0)"
                self.write(f"redim preserve {array}(0 to ubound({array}) + {grown})")
            for kind in self.kinds:
                self.write(f"q_{kind.name} = @r_{kind.name}(0)")
        for kind in self.kinds:
            name = kind.name
            with self.block(f"function at_{name}(i as integer) byref as {name}", "end function"):
                self.write("resize()")
                self.write(f"return r_{name}(i)")
            with self.block(f"function within_{name}(i as integer, row() as {name}) as {name}", "end function"):
                self.write("return row(i)")

    def initial(self, kind):
        if kind is TEXT:
            return self.random.choice(TEXTS)
        if kind is TRUTH:
            return self.oneof("true", "false")
        if kind in REAL:
            return str(self.random.randrange(-200, 200) / 4)
        top = self.oneof(10, 2 ** (kind.bits - kind.signed))
        suffix = ("ll" if kind.signed else "ull") if kind.bits == 64 else ""
        return str(self.random.randrange(-top if kind.signed else 0, top)) + suffix

    def function(self):
        name, kind = f"f{len(self.functions)}", self.random.choice(self.kinds)
        parameters, self.own, self.references = [], {}, []
        for i in range(self.random.randrange(MOST_PARAMETERS + 1)):
            parameters.append(self.declared(PARAMETERS, f"x{i}", self.random.choice(self.kinds)))
        convention = self.oneof("", "", "cdecl ", "stdcall ", "pascal ", "__fastcall ", "__thiscall ")
        self.returned, self.gives, self.steps = kind, self.oneof("", "", "", "byref "), 1
        head = f"{convention}({', '.join(passing for passing, _ in parameters)}) {self.gives}as {kind.name}"
        with self.block(f"function {name} {head}", "end function"):
            if self.chance(50):
                self.write("resize()")
            self.locals(self.random.sample(self.kinds, 3))
            self.body(1)
            self.write(f"return {self.result()}")
        self.callable(name, kind, parameters)
        if self.chance(30):
            self.write(f"dim shared by_{name} as function {head} = @{name}")
            self.callable(f"by_{name}", kind, parameters)

    def callable(self, name, kind, parameters):
        self.functions[name] = Function(parameters, self.steps)
        self.offer(self.results, name + "@", kind)

    def declared(self, forms, name, kind):
        declaration, place = self.random.choice(forms)
        declaration = declaration.format(name, kind.name)
        self.offer(self.own, place.format(name), kind)
        if "byref" in declaration:
            self.references.append((name, kind))
        return declaration, kind

    def locals(self, kinds):
        for kind in kinds:
            declaration, _ = self.declared(VARIABLES, f"l_{kind.name}", kind)
            has_value = kind in NUMBERS and not set("(=") & set(declaration)
            self.write(declaration + (f" = {self.initial(kind)}" if has_value else ""))

    def values(self):
        for kind in self.kinds:
            self.write(f"redim d_{kind.name}(0 to {ELEMENTS - 1}), r_{kind.name}(0 to {ELEMENTS - 1})")
            self.write(f"q_{kind.name} = @r_{kind.name}(0)")
            self.write(f"p_{kind.name} = @a_{kind.name}(0)")
        self.write(f"redim loose(0 to {ELEMENTS - 1})")
        for i in range(ELEMENTS):
            self.write(f"a_string({i}) = {self.initial(TEXT)}")
        with self.block(f"for i as integer = 0 to {ELEMENTS - 1}", "next"):
            for record in self.records:
                places = {}
                self.offer(places, f"a_{record.name}(i)", record)
                for kind in NUMBERS + [BITS, TRUTH, TEXT, FIXED]:
                    for place in places.get(kind.name, []):
                        first = {BITS: "long", FIXED: "string"}.get(kind, kind.name)
                        self.write(f"{place.replace('#', 'i')} = a_{first}((i + {self.index(0)}) and {ELEMENTS - 1})")
        with self.block(f"for i as integer = 0 to {ELEMENTS - 1}", "next"):
            for kind in self.kinds:
                if kind not in NUMBERS:
                    self.write(f"g_{kind.name} = a_{kind.name}(i)")
                self.write(f"d_{kind.name}(i) = a_{kind.name}({ELEMENTS - 1} - i)")
                self.write(f"r_{kind.name}(i) = a_{kind.name}(i)")
                self.write(f"m_{kind.name}({ELEMENTS - 3} - i, 1 + i) = a_{kind.name}(i)")

    def program(self):
        self.write("dim shared as boolean yes = true")
        self.write(f"dim shared as string * 9 fixed(0 to {ELEMENTS - 1}), loose()")
        self.offer(self.shared, "fixed(#)", FIXED)
        self.offer(self.moving, "loose(#)", FIXED)
        for _ in range(RECORDS):
            self.record()
        for kind in self.kinds:
            self.variables(kind)
        self.resize()
        self.overlay()
        for kind in REAL:
            self.write(f"dim shared wide_{kind.name}(0 to 3) as {kind.name}")
        for _ in range(FUNCTIONS):
            self.function()
        self.own, self.references, self.returned = {}, [], None
        with self.block("sub statements()", "end sub"):
            self.locals(self.kinds)
            for _ in range(WAITING):
                self.waiting()
            for _ in range(STATEMENTS):
                self.statement()
            self.neighbours()
        self.values()
        self.write("statements()")
        return "\n".join(self.lines) + "\n"


def program(seed):
    return Writer(seed).program()


def reference(text):
    """The same program with variables in place of constants, and with arrays that stay where they are"""
    return text.replace("const c_", "dim shared c_").replace("    resize()\n", "\n")


if __name__ == "__main__":
    print(program(int(sys.argv[1])), end="")
