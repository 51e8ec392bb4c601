#!/usr/bin/env python3
"""Compares the rows of runtime-calls/table.inc with the C routines that they declare.

A wrong type can pass on one target and break another. gcc lists what a file declares, also through macros, and a row
can be read as an expression of Python: both then give a routine's types as C writes them, the result first.
"""
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
RUNTIME = ROOT / "src/runtime"
TABLE = ROOT / "src/compiler/runtime-calls/table.inc"

NOT_COMPARED = {
    "zq_ErrorSetHandler",                          # assembly
    "zq_CpuDetect",                                # for 32 bits only
    "_setjmp",                                     # as Windows has it
    "mcount", "_mcount", "_monstartup", "__main",  # gcc's own, which no header declares
}


# ------------------------------------------------------------------------------- the table

def pointer(kind, levels=1):
    return kind + "*" * levels


def value(kind, default=None):
    return kind


def reference(kind, default=None):
    return pointer(kind)


def row(name, routine, result, convention, options, callback, *parameters):
    is_text = result in ("ZQSTRING", "ZQWCHAR")
    return routine, [pointer(result) if is_text else result, *parameters]


class Words(dict):
    """What the words of a row mean. Conventions, options and callbacks do not matter here."""
    def __missing__(self, word):
        if word.startswith("DT_"):
            raise KeyError(word)
        return 0


WORDS = Words(
    ROW=row, val=value, cval=value, ref=reference, cref=reference,
    desc=lambda kind: "ZQARRAY*", cdesc=lambda kind: "ZQARRAY*", vararg=lambda flags=0: "...",
    TOCONST=value, DTYPEPTRTO=pointer, DT_CONST=0,
    DT_ANY="void", DT_BOOLEAN="ZQBOOL", DT_BYTE="int8_t", DT_UBYTE="uint8_t", DT_SHORT="int16_t", DT_USHORT="uint16_t",
    DT_LONG="int32_t", DT_ULONG="uint32_t", DT_LONGINT="int64_t", DT_ULONGINT="uint64_t",
    DT_INTEGER="ZQINT", DT_UINTEGER="ZQUINT", DT_SINGLE="float", DT_DOUBLE="double",
    DT_STRING="ZQSTRING", DT_ZSTRING="char", DT_WSTRING="ZQWCHAR",
    DT_ANYPTR="void*", DT_PROCPTR="void*", DT_ZSTRINGPTR="char*", DT_WSTRINGPTR="ZQWCHAR*")


# ------------------------------------------------------------------------------- C

# /* src/runtime/text/string.c:12:NF */ extern int32_t zq_Name (const ZQSTRING *text, ZQINT count); ...
FUNCTION = re.compile(r"/\* (\S+):N[CF] \*/ extern (.*?)(\w+) \((.*?)\);")

OTHER_NAMES = {"const": "", "int": "int32_t", "long long int": "int64_t", "size_t": "ZQUINT",
               "ZQLONGINT": "int64_t", "ZQULONGINT": "uint64_t", "ZQSINGLE": "float", "ZQDOUBLE": "double",
               "ELEMENTPROC": "void*", "THREADPROC": "void*"}
OTHER_NAME = re.compile(rf"\b({'|'.join(OTHER_NAMES)})\b")


def functions(source):
    """(place, result, name, parameters) of each"""
    command = ["gcc", "-std=gnu17", "-I", RUNTIME, "-fsyntax-only", "-aux-info", "/dev/stdout", source]
    return FUNCTION.findall(subprocess.run(command, check=True, stdout=subprocess.PIPE, text=True).stdout)


def types(result, parameters):
    kinds = [result] + [kind for kind in parameters.split(",") if kind != "void"]
    kinds = [OTHER_NAME.sub(lambda name: OTHER_NAMES[name[0]], kind).strip() for kind in kinds]
    return [re.sub(r"(?<=[ *])\w+$", "", kind).replace(" ", "") for kind in kinds]  # a parameter's name may follow


def fits(declared, kind):
    """ANY PTR is any pointer, or the number of one."""
    return kind == declared or declared.startswith("void*") and ("*" in kind or kind == "uintptr_t")


# ------------------------------------------------------------------------------- both

def difference(declared, function):
    """Empty when there is none"""
    if not function:
        return "there is none in C"
    place, result, _, parameters = function
    kinds = types(result, parameters)
    if len(kinds) == len(declared) and all(map(fits, declared, kinds)):
        return ""
    return f"declared with {', '.join(declared)}, but {place} has {', '.join(kinds)}"


def main():
    # Twins for other systems define the same routines.
    sources = [path for path in RUNTIME.rglob("*.c") if not path.stem.endswith(("-win32", "-web"))]
    with ThreadPoolExecutor() as pool:
        found = {function[2]: function for listing in pool.map(functions, sources) for function in listing}

    rows = [eval(line, {}, WORDS) for line in TABLE.read_text().splitlines() if line.startswith("ROW(")]
    differences = [(routine, difference(declared, found.get(routine)))
                   for routine, declared in rows if routine not in NOT_COMPARED]
    sys.exit("\n".join(f"{routine}: {text}" for routine, text in differences if text) or 0)


main()
