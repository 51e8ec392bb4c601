"""Valid programs with changes after which the compiler's answer is known.

The text alone tells where a program uses a name, so only uses count that are plain to see.
"""
import re

UNKNOWN = "unheardof"

FLAGS = re.I | re.S | re.M | re.X
# Comments, and lines whose names need not be the program's: directives, macros, assembly
ASIDE = r"""/'.*?'/ | '[^\n]* | \brem\b[^\n]* | ^[ \t]*\#[ \t]*macro\b.*?\#[ \t]*endmacro
    | ^[ \t]*\#[ \t]*if.*?\#[ \t]*endif | ^[ \t]*\#[^\n]* | ^[ \t]*asm\b.*?\bend[ \t]+asm"""
LITERAL = r'!"(?:\\.|[^"\\\n])*" | "[^"\n]*"'
HIDDEN = re.compile(f"(?P<literal>{LITERAL}) | {ASIDE}", FLAGS)

OTHER_DIALECT = re.compile(r"[-#$]lang\b", re.I)  # which may take unknown names as new variables
DECLARED = re.compile(r"""\b([a-z_]\w*)(?:\([^()\n]*\))?[ \t]+as\b
    | \b(?:sub|function|property|const|var|type|enum)[ \t]+([a-z_]\w*)""", FLAGS)
STATEMENT = re.compile(r"(?:_[ \t]*\n|[^:\n])+:?")
NAME = re.compile(r"\b[a-z_]\w*\b(?!\s*:)", re.I)  # in front of a colon it may be a label or a bit-field
DECLARING = re.compile(
    r"\b(as|dim|var|const|static|sub|function|property|type|enum|namespace|using|goto|gosub)\b", re.I)
# TYPE ... AS may name what is declared later.
USED_IN_DECLARATION = re.compile(r"(?!\s*type\b).*(=|\bas)\s*", re.I | re.S)

BEGINS_OR_ENDS_LINE = re.compile(r"'|_\s*$|^\s*$|^\s*(\d|\w+:)|\b(then|else|option)\b", re.I)


def code(program):
    """Hides comments and the like behind "'", and the characters of literals behind blanks."""
    return HIDDEN.sub(lambda match: re.sub(r"[^\n]", " " if match["literal"] else "'", match[0]), program)


def with_unknown_names(program):
    """Yields (line, program): in each, one use of a name has become a name that nobody declared."""
    if OTHER_DIALECT.search(program):
        return
    plain = code(program)
    declared = {name.lower() for names in DECLARED.findall(plain) for name in names}
    for statement in STATEMENT.finditer(plain):
        declares = DECLARING.search(statement[0])
        for name in NAME.finditer(plain, *statement.span()):
            start, end = name.span()
            if name[0].lower() in declared and (
                    not declares or USED_IN_DECLARATION.fullmatch(plain, statement.start(), start)):
                yield program.count("\n", 0, start) + 1, program[:start] + UNKNOWN + program[end:]


def unindented(program):
    return re.sub(r"^[ \t]+", "", program, flags=re.M)


def joined(program):
    """Puts ":" for the end of each line that only ends a statement."""
    if "#macro" in program.lower():
        return program  # a call may end with a directive
    lines = program.split("\n")
    ends = [bool(BEGINS_OR_ENDS_LINE.search(line)) for line in code(program).split("\n")]
    joints = ["\n" if here or behind else " : " for here, behind in zip(ends, ends[1:] + [True])]
    return "".join(line + joint for line, joint in zip(lines, joints))
