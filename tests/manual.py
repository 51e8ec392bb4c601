"""The manual as run.py takes it: README.md and docs/, with their examples, links and words.

A page may hold

    ```vb           a program: its output stands behind its PRINTs as comments or in the ``` block beneath, which also
                    shows what is typed; or the picture beneath shows what it has drawn
    ```sh           what a reader types, with zqc at hand, and beneath it what that prints
    `list.bi`       alone on a line: the block beneath is this file, which stands beside all later examples of the page

tests/manual.py docs/windows.md paint.bas prints such a file, for tests that need a window or a second program.
"""
import functools
import re
import struct
import sys
import zlib
from collections import namedtuple
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent
PAGES = [ROOT / "README.md", *sorted((ROOT / "docs").glob("*.md"))]
INDEX = ROOT / "docs/README.md"

# ------------------------------------------------------------------------------- examples

# files: {name: text} of the page so far; output: a block's text, or None; picture: its path, or None
Example = namedtuple("Example", "page line language text files output picture")

# The name is that of a file.
BLOCK = re.compile(r"(?:^`(?P<name>[\w.+-]+)`\n+)?^```(?P<language>\w*)\n(?P<content>.*?)^```\n", re.S | re.M)
PICTURE = re.compile(r"\n*!\[[^\]]*\]\(([^)]+)\)")


def examples(page):
    text = page.read_text()
    blocks = list(BLOCK.finditer(text))
    files = {}
    for block, following in zip(blocks, [*blocks[1:], None]):
        name, language, content = block.groups()
        if name:
            files[name] = content
        elif language in ("vb", "sh"):
            is_output = following and not (following["name"] or following["language"]
                                           or text[block.end():following.start()].strip())
            picture = PICTURE.match(text, block.end())
            yield Example(page, line_of(text, block), language, content, dict(files),
                          following["content"] if is_output else None, page.parent / picture[1] if picture else None)


def file_of(page, name):
    return next(block["content"] for block in BLOCK.finditer(page.read_text()) if block["name"] == name)


def line_of(text, match):
    return text.count("\n", 0, match.start()) + 1


def comment(line):
    """What stands behind the apostrophe that begins a comment, or None"""
    code = re.sub(r'"[^"]*"', lambda literal: "x" * len(literal[0]), line)
    return line[code.index("'") + 1:] if "'" in code else None


def printed_comments(program):
    prints = [line for line in program.splitlines() if re.match(r"\s*(print|\?)(?! *#)", line, re.I)]
    return "\n".join(text for text in map(comment, prints) if text is not None)


def words(text):
    """Comments show no blanks at the ends, and one between two things."""
    return "\n".join(" ".join(line.split()) for line in text.strip().splitlines())


def expected(example, typed=()):
    if example.output is None:
        return words(printed_comments(example.text) if example.language == "vb" else "")
    return without_typed(example.output, typed)


def without_typed(shown, typed):
    """A page shows what is typed, as a terminal does; a program that reads a file prints the rest."""
    printed = ""
    for line in typed:
        before, found, behind = shown.partition(line + "\n")
        if found:
            printed, shown = printed + before, behind
    return printed + shown


def as_shown(example, output):
    """What was printed, as a page shows it"""
    if example.output is None:
        return words(output)
    return "".join(line.rstrip() + "\n" for line in output.rstrip().splitlines())


# ------------------------------------------------------------------------------- pictures

def read_bmp(data):
    """(width, height, rows of red, green and blue), as BSAVE writes them"""
    start, = struct.unpack_from("<I", data, 10)
    width, height, _, bits = struct.unpack_from("<iiHH", data, 18)
    size = bits // 8
    stride = (width * size + 3) // 4 * 4
    palette = data[54:start]
    colours = [palette[i + 2:i - 1 if i else None:-1] for i in range(0, len(palette), 4)]
    rows = []
    for y in reversed(range(height)):
        row = data[start + y * stride:][:width * size]
        pixels = [colours[index] for index in row] if size == 1 else \
                 [row[x + 2:x - 1 if x else None:-1] for x in range(0, len(row), size)]
        rows.append(b"".join(pixels))
    return width, height, rows


def write_png(width, height, rows):
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))
    header = struct.pack(">IIBBBBB", width, height, 8, 2, 0, 0, 0)
    pixels = zlib.compress(b"".join(b"\0" + row for row in rows), 9)
    return b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", pixels) + chunk(b"IEND", b"")


def read_png(data):
    """What write_png wrote"""
    width, height = struct.unpack_from(">II", data, 16)
    size, = struct.unpack_from(">I", data, 33)
    pixels = zlib.decompress(data[41:41 + size])
    stride = width * 3 + 1
    return width, height, [pixels[y * stride + 1:(y + 1) * stride] for y in range(height)]


# ------------------------------------------------------------------------------- links and words

LINK = re.compile(r"(?<!!)\[(?:[^\]\[]|\[[^\]]*\])*\]\(([^)\s]+)\)")
ENTRY = re.compile(r"^#+ ([^\n]*)$(.*?)(?=^#|\Z)", re.M | re.S)


def without_blocks(text):
    return BLOCK.sub(lambda block: "\n" * block[0].count("\n"), text)


def anchor(heading):
    """As pages on the web name it"""
    return re.sub(r"[^\w\- ]", "", heading.lower()).replace(" ", "-")


@functools.cache
def entries(page):
    """{anchor: (heading, what stands beneath it)}"""
    return {anchor(heading): (heading, text) for heading, text in ENTRY.findall(without_blocks(page.read_text()))}


def broken_links(page):
    text = re.sub(r"`[^`\n]*`", "", without_blocks(page.read_text()))
    for link in LINK.finditer(text):
        target, _, name = link[1].partition("#")
        if "://" in target:
            continue
        file = page.parent / target if target else page
        if not file.exists() or name and name not in entries(file):
            yield f"line {line_of(text, link)}: {link[1]} leads nowhere"


# Where the compiler's tables stand, and how a row begins. Words that the classic dialect spells with "__" are not listed.
TABLES = {
    "symbols/keyword.cpp": r'^    \{ "(\w+)", +KW_',
    "runtime-calls/table.inc": r'^ROW\( "(?!zq_)(\w+)"',
    "runtime-calls/rtl.cpp": r'^    \{ "(?!__[A-Y])(\w+)", +\{ "\w',
    "preprocessor/pp.cpp": r'\{ "(\w+)", PPKW_',
    "preprocessor/predefined.cpp": r'"(__\w+__)"',
}


def compiler_words():
    found = set()
    for file, row in TABLES.items():
        names = re.findall(row, (ROOT / "src/compiler" / file).read_text(), re.M)
        assert names, f"{file} has no rows such as {row}"
        found |= {("#" if file.endswith("/pp.cpp") else "") + name.upper() for name in names}
    return found


def indexed_words():
    """{word: link} of the table from A to Z: | [WORD](page.md#entry) | what it is for |"""
    return dict(re.findall(r"^\| \[`?([^\]`]+)`?\]\(([^)#]+#[^)]+)\) \|", INDEX.read_text(), re.M))


def faults_of_index():
    indexed = indexed_words()
    missing = sorted(compiler_words() - set(indexed))
    if missing:
        yield "words without an entry: " + " ".join(missing)
    for word, link in indexed.items():
        page, _, name = link.partition("#")
        heading, text = entries(INDEX.parent / page).get(name, ("", ""))
        if not re.search(rf"(?<![\w#]){re.escape(word)}(?!\w)", heading) and f"`{word}" not in text:
            yield f"{word} leads to an entry that does not name it: {link}"


if __name__ == "__main__":
    print(file_of(ROOT / sys.argv[1], sys.argv[2]), end="")
