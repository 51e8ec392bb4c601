#!/usr/bin/env python3
"""Runs the tests: tests/run.py BUILD-FOLDER [--on VARIANT] [WORD ...]

README.md beside this file says what each kind of test looks like. A test is one file; the programs
go through every variant of the table below, all in parallel, and fail or pass as one.
"""
import argparse
import difflib
import hashlib
import os
import re
import shlex
import shutil
import signal
import subprocess
import sys
import tempfile
import threading
from collections import namedtuple
from concurrent.futures import ThreadPoolExecutor
from itertools import zip_longest
from pathlib import Path

import changed_programs
import manual
import random_programs

TESTS = Path(__file__).resolve().parent
ROOT = TESTS.parent

# Without -gen, a target takes its own code generator.
Variant = namedtuple("Variant", "name target options")
VARIANTS = [
    Variant("linux-x86_64",           "linux-x86_64", ["-gen", "gcc"]),
    Variant("linux-x86_64 -O 2",      "linux-x86_64", ["-gen", "gcc", "-O", "2"]),
    Variant("linux-x86",              "linux-x86",    ["-gen", "gcc"]),
    Variant("win64",                  "win64",        ["-gen", "gcc"]),
    Variant("win32",                  "win32",        ["-gen", "gcc"]),
    Variant("linux-x86_64 gas64",     "linux-x86_64", ["-gen", "gas64"]),
    Variant("win64 gas64",            "win64",        ["-gen", "gas64"]),
    Variant("linux-x86_64 llvm",      "linux-x86_64", ["-gen", "llvm"]),
    Variant("linux-x86_64 llvm -O 2", "linux-x86_64", ["-gen", "llvm", "-O", "2"]),
    Variant("linux-x86 llvm",         "linux-x86",    ["-gen", "llvm"]),
    Variant("win64 llvm -O 1",        "win64",        ["-gen", "llvm", "-O", "1"]),
    Variant("win32 llvm",             "win32",        ["-gen", "llvm"]),
    Variant("linux-aarch64",          "linux-aarch64", ["-gen", "gcc"]),
    Variant("linux-arm -O 2",         "linux-arm",    ["-gen", "gcc", "-O", "2"]),
    Variant("linux-aarch64 llvm -O 2", "linux-aarch64", ["-gen", "llvm", "-O", "2"]),
    Variant("linux-arm llvm",         "linux-arm",    ["-gen", "llvm"]),
    Variant("linux-powerpc64le -O 2", "linux-powerpc64le", ["-gen", "gcc", "-O", "2"]),
    Variant("linux-x86 gas",          "linux-x86",    []),
    Variant("linux-x86 gas sse",      "linux-x86",    ["-fpu", "sse", "-vec", "2"]),
    Variant("win32 gas",              "win32",        []),
    Variant("js-asmjs",               "js-asmjs",     []),
]

# How gcc links a runtime test: nothing but what the driver links into every program.
RUNTIME_GCC = {
    "linux-x86_64":      ["-m64"],
    "linux-x86":         ["-m32", "-no-pie"],
    "linux-aarch64":     ["-no-pie"],
    "linux-arm":         ["-marm", "-no-pie"],
    "linux-powerpc64le": ["-no-pie"],
    "win64":             [],
    "win32":             [],
}
RUNTIME_LIBRARIES = {
    "linux": "-lzq -ltinfo -lm -ldl -lpthread -lgcc -lgcc_eh -lc",
    "win":   "-lzq -lgcc -lmsvcrt -lkernel32 -luser32 -lmingw32 -lmingwex -lmoldname -lgcc_eh",
}

# Generous: only a program that hangs may reach them, whatever else the machine does.
RUN_SECONDS = 60
BUILD_SECONDS = 300
MOST_OUTPUT = 10_000_000  # what a program that never ends prints would fill the memory
DIFF_LINES = 30
RANDOM_PROGRAMS = 50


class Failure(Exception):
    """Its text says what went wrong."""


# ------------------------------------------------------------------------------- processes

def run(command, folder, stdin=b"", seconds=RUN_SECONDS, env=None):
    """Returns (exit code, standard output, standard error)."""
    # Files, not pipes: the first Windows program starts services that would hold a pipe open.
    with tempfile.TemporaryFile() as source, tempfile.TemporaryFile() as output, \
            tempfile.TemporaryFile() as errors:
        source.write(stdin)
        source.seek(0)
        process = subprocess.Popen([str(word) for word in command], cwd=folder, env=env,
                                   stdin=source, stdout=output, stderr=errors,
                                   start_new_session=True)
        alarm = threading.Timer(seconds, os.killpg, [process.pid, signal.SIGKILL])
        alarm.start()
        code = process.wait()
        late = alarm.finished.is_set()
        alarm.cancel()
        output.seek(0)
        errors.seek(0)
        results = output.read(MOST_OUTPUT), errors.read(MOST_OUTPUT)
    if late:
        raise Failure(f"still running after {seconds} seconds\n" + text(b"".join(results)))
    return code, *results


def text(data):
    return data.replace(b"\r\n", b"\n").decode("utf-8", "backslashreplace")


# Debian's loaders. Its wine takes the 32-bit one for all programs as soon as that is there.
WINE32, WINE64 = "/usr/lib/wine/wine", "/usr/lib/wine/wine64"


def own_target():
    """This machine's. A processor for 64 bits may have a system for 32, and its compiler knows that."""
    machine = subprocess.run(["gcc", "-dumpmachine"], stdout=subprocess.PIPE, text=True).stdout
    processor = machine.partition("-")[0]
    return "linux-arm" if processor.startswith("arm") else f"linux-{processor}"


def launchers():
    """What starts the programs of each target. Those of a target without an entry cannot run here."""
    found = {"linux-aarch64": ["qemu-aarch64", "-L", "/usr/aarch64-linux-gnu"],
             "linux-arm": ["qemu-arm", "-L", "/usr/arm-linux-gnueabihf"],
             "linux-powerpc64le": ["qemu-ppc64le", "-L", "/usr/powerpc64le-linux-gnu"],
             "js-asmjs": ["node"]}
    found = {target: words for target, words in found.items() if shutil.which(words[0])}
    found[OWN_TARGET] = []
    if OWN_TARGET != "linux-x86_64":
        return found
    found.update({"linux-x86": [], "win64": ["wine"]})
    starts_32bit = subprocess.run([ROOT / "scripts/starts-32bit"]).returncode == 0
    if not starts_32bit:
        found["linux-x86"] = ["qemu-i386"]
        if os.path.exists(WINE64):
            found["win64"] = [WINE64]
    elif os.path.exists(WINE32):
        found["win32"] = ["wine"]
    return found


OWN_TARGET = own_target()
LAUNCHERS = launchers()
SUFFIXES = {"win64": ".exe", "win32": ".exe", "js-asmjs": ".js"}  # of a web page node runs the script alone
WINE = LAUNCHERS.get("win64", ["wine"])


class Wine:
    """Windows programs run in a Windows folder of the build's own, which the first one makes."""
    lock = threading.Lock()
    keeper = None

    @classmethod
    def start(cls, build):
        """Returns when Windows programs can run; making the folder takes seconds."""
        with cls.lock:
            if cls.keeper:
                return
            os.environ.update(WINEPREFIX=str(build / "wine"), WINEDEBUG="-all",
                              WINEDLLOVERRIDES="mscoree,mshtml=")
            silent = dict(stdin=subprocess.DEVNULL, stdout=subprocess.DEVNULL,
                          stderr=subprocess.DEVNULL)
            # One that was interrupted, or is from before wine had its 32-bit part, lacks libraries for good.
            made = build / "wine" / ("made-for-win32" if "win32" in LAUNCHERS else "made-for-win64")
            is_made = made.exists()
            if not is_made:
                subprocess.run(["wineserver", "-k"], **silent)
                shutil.rmtree(build / "wine", ignore_errors=True)
            # A server that outlives its programs saves each of them half a second.
            subprocess.run(["wineserver", "-p60"], **silent)
            if not is_made:
                subprocess.run([*WINE, "wineboot", "-i"], **silent)
                made.touch()
            # The first may itself meet the server of an earlier run as that ends.
            cls.keeper = cls.shell() or cls.shell()

    @staticmethod
    def shell():
        """One that waits, or None. A program that starts just as wine's server ends may print nothing and
        still end with 0; this one keeps the server until the run ends, and with it the pipe to the shell.
        """
        shell = subprocess.Popen([*WINE, "cmd"], stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                 stderr=subprocess.DEVNULL)
        return shell if shell.stdout.read(1) else None  # the first letter of its greeting


def sanitized(build):
    return (build / "zqc/lib/linux-x86_64/libasan.so").exists()


def run_program(build, target, program, arguments, folder, stdin=b"", leaks=False):
    env = None
    if target.startswith("win"):
        Wine.start(build)
    else:
        # Freed memory is overwritten, small blocks too: who reads it shows.
        env = dict(os.environ, GLIBC_TUNABLES="glibc.malloc.perturb=165:glibc.malloc.tcache_count=0")
        if not leaks:
            env["ASAN_OPTIONS"] += ":detect_leaks=1"
    return run([*LAUNCHERS[target], program, *arguments], folder, stdin, env=env)


# ------------------------------------------------------------------------------- unchanged programs

class Passed:
    """What passed before, so that a full run takes only the programs whose code has changed.

    zqc needs a few milliseconds for a program, the tools behind it and the run twenty times that.
    A program is the same when zqc writes the same code for it, and nothing that links or serves it
    has changed. The assembler reads another syntax than people, so backend/x86 counts among that.
    """
    def __init__(self, build, used):
        self.file = build / "tests-passed"
        self.before = set(self.file.read_text().split()) if used and self.file.exists() else set()
        self.now = set()
        self.skipped = 0
        common = [TESTS / "run.py", *sorted((ROOT / "cmake").glob("*.in"))]
        for folder in ("host", "driver", "core", "backend/x86"):
            common += sorted((ROOT / "src/compiler" / folder).iterdir())
        self.served = {target: digest([*common, *sorted((build / "zqc/lib" / target).glob("*zq*"))])
                       for target in {variant.target for variant in VARIANTS}}

    def key(self, variant, folder):
        return digest(sorted(folder.iterdir()),
                      f"{variant} {variant.target in LAUNCHERS} {self.served[variant.target]}")

    def has(self, key):
        if key in self.before:
            self.now.add(key)
            self.skipped += 1
        return key in self.before

    def save(self):
        self.file.write_text("\n".join(sorted(self.now)))


def digest(files, start=""):
    state = hashlib.sha256(start.encode())
    for file in files:
        state.update(file.name.encode() + file.read_bytes())
    return state.hexdigest()


# ------------------------------------------------------------------------------- the tests' files

def settings(source, mark):
    byteordermark = "\xef\xbb\xbf"
    return settings_of(source.read_text("latin-1").removeprefix(byteordermark), mark)


def settings_of(text, mark):
    """The "key: value" comments in the first lines; a key that comes again adds a line."""
    found = {}
    for line in text.splitlines():
        if not line.startswith(mark):
            break
        match = re.match(re.escape(mark) + r" ([a-z]+): ?(.*)", line)
        if match:
            key, value = match.groups()
            found[key] = found[key] + "\n" + value if key in found else value
    return found


def difference(expected, actual):
    lines = list(difflib.unified_diff(expected.splitlines(), actual.splitlines(),
                                      "expected", "printed", lineterm="", n=2))
    if not lines:
        lines = ["the line ends differ"]
    if len(lines) > DIFF_LINES:
        lines[DIFF_LINES:] = ["..."]
    return "\n".join(lines)


class Program:
    """tests/programs/x.bas prints what x.out holds."""
    folder, pattern = "tests/programs", "*.bas"
    passed = None

    def __init__(self, build, source):
        self.build, self.source = build, source
        self.settings = settings(source, "'")
        self.companions = [source.parent / name for name in self.settings.get("library", "").split()]
        only = self.settings.get("targets", "").split()
        self.variants = [v for v in VARIANTS
                         if (build / "zqc/lib" / v.target).exists() and (not only or v.target in only)
                         and not ("browser" in self.settings and v.target == "js-asmjs")]

    def check(self, variant, folder):
        self.bring(folder)
        copies = set(folder.iterdir())
        self.compile(variant, folder, "-r", self.source.name, *self.modules())
        key = self.passed.key(variant, folder)
        if self.passed.has(key):
            return
        for file in set(folder.iterdir()) - copies:
            file.unlink()
        program = self.link(variant, folder)
        if self.can_run(variant.target):
            self.compare(self.expected(variant, folder), *self.run(variant, folder, program))
        self.passed.now.add(key)

    def can_run(self, target):
        if "sanitizers" in self.settings and target == "linux-x86_64" and sanitized(self.build):
            return False
        return target in LAUNCHERS and not ("natively" in self.settings and LAUNCHERS[target])

    def bring(self, folder):
        """The compiler's intermediate files stand beside the source, so each variant has its own."""
        for file in [self.source, self.source.with_suffix(".out"), *self.companions]:
            shutil.copy(file, folder)

    def modules(self):
        return [source.name for source in self.companions]

    def link(self, variant, folder):
        program = folder / (self.source.stem + SUFFIXES.get(variant.target, ""))
        if self.companions:
            self.compile(variant, folder, "-lib", *self.modules())
        self.compile(variant, folder, "-p", ".", self.source.name, "-x", program.name)
        if not program.exists():
            raise Failure("zqc ended with 0 and wrote no program")
        return program

    def run(self, variant, folder, program):
        return run_program(self.build, variant.target, program, shlex.split(self.settings.get("args", "")),
                           folder, self.settings.get("stdin", "").encode("latin-1") + b"\n",
                           "leaks" in self.settings)

    def compile(self, variant, folder, *arguments):
        command = [self.build / "zqc/zqc", "-target", variant.target, *variant.options,
                   "-i", self.source.parent, *shlex.split(self.settings.get("zqc", "")), *arguments]
        code, output, errors = run(command, folder, seconds=BUILD_SECONDS)
        if code != 0:
            raise Failure(f"zqc ended with {code}\n" + text(output + errors))
        if b": warning: " in errors.lower():
            raise Failure("a tool warns of code that nobody wrote\n" + text(errors))

    def expected(self, variant, folder):
        return text(self.source.with_suffix(".out").read_bytes())

    def compare(self, expected, code, output, errors):
        expected_code = int(self.settings.get("exit", 0))
        expected_errors = self.settings.get("stderr", "")
        # Editors end the last line, programs need not.
        if text(output) not in (expected, expected.removesuffix("\n")):
            raise Failure(f"{difference(expected, text(output))}\nexit code {code}\n{text(errors)}")
        if code != expected_code:
            raise Failure(f"exit code {code}, expected {expected_code}\n" + text(errors))
        if expected_errors not in text(errors):
            raise Failure(f"not on standard error: {expected_errors}\n" + text(errors))


class Example(Program):
    """The same for the examples."""
    folder, pattern = "examples", "**/*.bas"

    def __init__(self, build, source):
        super().__init__(build, source)
        if not source.with_suffix(".out").exists():
            self.variants = []  # a module of a library


class Changed:
    """A valid program is refused with any name changed into an unknown one, and stays valid in another layout."""

    def __init__(self, program):
        self.program, self.folder, self.source = program, program.folder, program.source
        self.variants = program.variants[:1]

    def check(self, variant, folder):
        text = self.source.read_bytes().decode("latin-1")
        self.program.bring(folder)
        if self.code(variant, folder, changed_programs.unindented(text)) != self.code(variant, folder, text):
            raise Failure("without indentation it becomes other code")
        self.code(variant, folder, changed_programs.joined(text))
        for line, changed in changed_programs.with_unknown_names(text):
            self.refuse(variant, folder, line, changed)

    def code(self, variant, folder, text):
        source = folder / self.source.name
        source.write_bytes(text.encode("latin-1"))
        self.program.compile(variant, folder, "-r", source.name)
        return source.with_suffix(".c").read_bytes()

    def refuse(self, variant, folder, line, text):
        try:
            self.code(variant, folder, text)
            answer = "zqc ended with 0"
        except Failure as failure:
            answer = str(failure)
        if f"({line}) error" not in answer:
            shown = text.split("\n")[line - 1].strip()
            raise Failure(f"line {line} has an unknown name, and is not refused: {shown}\n{answer}")


class Random(Program):
    """A random program prints in every variant what its reference prints with -gen gcc for the same target."""
    reference = ["-gen", "gcc"]

    def __init__(self, build, seed):
        self.build, self.source, self.companions = build, Path(str(seed)).with_suffix(".bas"), []
        checks = " -exx" if seed % 4 == 0 else ""
        self.settings = {"zqc": "-w none" + checks}  # no warnings of what overflows
        self.variants = [v for v in VARIANTS
                         if (build / "zqc/lib" / v.target).exists() and v.options != self.reference]
        self.title = f"tests/random_programs.py {seed}"  # the command that prints it
        self.text = random_programs.program(seed)
        self.printed = {}  # by the target
        self.lock = threading.Lock()

    def bring(self, folder):
        (folder / self.source.name).write_text(self.text)

    def expected(self, variant, folder):
        with self.lock:
            if variant.target not in self.printed:
                reference = Variant("", variant.target, self.reference)
                own = folder / "reference"
                own.mkdir()
                (own / self.source.name).write_text(random_programs.reference(self.text))
                _, output, _ = self.run(reference, own, self.link(reference, own))
                self.printed[variant.target] = text(output)
            return self.printed[variant.target]

    def compare(self, expected, code, output, errors):
        try:
            super().compare(expected, code, output, errors)
        except Failure as failure:
            raise Failure(f"{failure}\n{self.statement(expected, text(output))}") from None

    def statement(self, expected, printed):
        """The one that printed the first wrong line: each line begins with its statement's number."""
        lines = zip_longest(expected.splitlines(), printed.splitlines(), fillvalue="")
        wrong = next((right for right, line in lines if right != line), "")
        start = f"print {wrong.strip().replace('-', ' ').partition(' ')[0]};"
        return next((line.strip() for line in self.text.splitlines() if start in line), "")


class Errors:
    """tests/errors/x.bas: each line's reports stand in a comment on that line."""
    folder, pattern = "tests/errors", "*.bas"
    report = re.compile(r"(?:error \d+|warning \d+\(-?\d+\)): .*")

    def __init__(self, build, source):
        self.build, self.source = build, source
        self.settings = settings(source, "'")
        self.variants = VARIANTS[:1]

    def bring(self, folder):
        shutil.copy(self.source, folder)

    def program(self):
        return text(self.source.read_bytes())

    def expected(self):
        reports = []
        for number, line in enumerate(self.program().splitlines(), 1):
            match = re.search(r"' ?(" + self.report.pattern + ")", line)
            if match:
                reports += [(number, report.strip()) for report in match[1].split(" & ")]
        return reports

    def check(self, variant, folder):
        self.bring(folder)
        code, output, errors = run(
            [self.build / "zqc/zqc", "-target", variant.target, *variant.options, "-r", "-noerrline",
             "-maxerr", "inf", "-i", self.source.parent,
             *shlex.split(self.settings.get("zqc", "")), self.source.name], folder)
        expected = self.expected()
        left = list(expected)
        wrong = []
        for line in text(output + errors).splitlines():
            match = re.fullmatch(re.escape(self.source.name) + r"\((\d*)\) (.*)", line)
            number, report = (int(match[1] or 0), match[2]) if match else (0, line)
            # A comment may leave out the detail that follows a report's text.
            known = next((one for one in left if one[0] == number and
                          re.match(re.escape(one[1]) + r"($|[,:]| (?!\())", report)), None)
            if known:
                left.remove(known)
            else:
                wrong.append(f"not expected: {line}")
        wrong += [f"missing:      {self.source.name}({number}) {report}" for number, report in left]
        expected_code = 1 if any(report.startswith("error") for _, report in expected) else 0
        if code != expected_code:
            wrong.append(f"exit code {code}, expected {expected_code}")
        if wrong:
            raise Failure("\n".join(wrong))


class Driver:
    """tests/driver/x.sh ends with 0; its folder is empty and $ZQC the compiler."""
    folder, pattern = "tests/driver", "*.sh"
    windows_compiler = None

    def __init__(self, build, source):
        self.build, self.source = build, source
        wanted = settings(source, "#")
        hosts = {"linux": OWN_TARGET}
        if self.windows_compiler:
            hosts["windows"] = "win64"
        self.variants = [Variant(host, hosts[host], []) for host in wanted.get("hosts", "linux").split()
                         if host in hosts and all(map(self.can_run, wanted.get("targets", "").split()))]

    def can_run(self, target):
        return target in LAUNCHERS and (self.build / "zqc/lib" / target).exists()

    def check(self, variant, folder):
        compiler = self.build / "zqc/zqc"
        if variant.name.startswith("win"):
            Wine.start(self.build)
        if variant.name == "windows":
            compiler = TESTS / "zqc-wine"
        env = dict(os.environ, ZQC=str(compiler), HOST=variant.name, TARGET=variant.target, ROOT=str(ROOT),
                   BUILD=str(self.build), ZQCEXE=str(self.windows_compiler),
                   SANITIZED="yes" if sanitized(self.build) else "",
                   RUNNABLE=" ".join(LAUNCHERS), WINE=WINE[0])
        env.update((f"START_{target.replace('-', '_')}", " ".join(words)) for target, words in LAUNCHERS.items())
        code, output, errors = run(["bash", self.source], folder, seconds=BUILD_SECONDS, env=env)
        if code != 0:
            raise Failure(f"exit code {code}\n" + text(output + errors))


class Window(Driver):
    """tests/window/x.sh ends with 0 for each $target whose programs can open a window; it has a display of its own."""
    folder = "tests/window"

    def __init__(self, build, source):
        super().__init__(build, source)
        self.variants = [Variant(target, target, []) for target in (OWN_TARGET, "win64") if self.can_run(target)]


class Page(Program):
    """tests/page/x.bas becomes a page, which x.py takes through a browser."""
    folder = "tests/page"

    def __init__(self, build, source):
        super().__init__(build, source)
        self.variants = [Variant("js-asmjs", "js-asmjs", [])] if (build / "zqc/lib/js-asmjs").exists() else []

    def check(self, variant, folder):
        shutil.copy(self.source, folder)
        self.compile(variant, folder, self.source.name)
        code, output, errors = run([sys.executable, self.source.with_suffix(".py"), self.source.with_suffix(".html").name],
                                   folder, seconds=BUILD_SECONDS)
        if code != 0:
            raise Failure(text(output + errors))


class Runtime:
    """tests/runtime/x.c, linked with the runtime library alone, ends with 0."""
    folder, pattern = "tests/runtime", "*.c"

    def __init__(self, build, source):
        self.build, self.source = build, source
        targets = settings(source, "//").get("targets", " ".join(RUNTIME_GCC)).split()
        self.variants = [Variant(target, target, []) for target in targets
                         if (build / "zqc/lib" / target).exists()]

    def check(self, variant, folder):
        lib = self.build / "zqc/lib" / variant.target
        system = "win" if variant.target.startswith("win") else "linux"
        program = folder / (self.source.stem + ".exe")
        code, output, errors = run(
            [self.build / "zqc/bin" / variant.target / "gcc", *RUNTIME_GCC[variant.target], "-O1", "-g", "-Wall",
             "-I", ROOT / "src/runtime", self.source, lib / "zqrt0.o", "-o", program,
             "-nodefaultlibs", "-L", lib, "-L", lib / "unneeded", "-Wl,--start-group",
             *RUNTIME_LIBRARIES[system].split(), "-Wl,--end-group"],
            folder, seconds=BUILD_SECONDS)
        if code != 0:
            raise Failure(text(output + errors))
        if variant.target in LAUNCHERS:
            code, output, errors = run_program(self.build, variant.target, program, [], folder)
            if code != 0:
                raise Failure(f"exit code {code}\n" + text(output + errors))


class Damaged:
    """Damaged inputs, always the same ones, neither crash the compiler nor make it hang."""
    folder, source = "tests/fuzz", TESTS / "fuzz/run"
    inputs, stretch = 7000, 250

    def __init__(self):
        self.variants = [Variant(f"{self.stretch} from {first}", "linux-x86_64", [self.stretch, first])
                         for first in range(0, self.inputs, self.stretch)]

    def check(self, variant, folder):
        code, output, errors = run([self.source, *variant.options], folder, seconds=BUILD_SECONDS)
        if code != 0:
            raise Failure(text(output + errors))


class Manual:
    """An example of the manual, for this machine alone: docs/text-34 is the one in line 34 of docs/text.md."""
    suffix = ".bas"

    def __init__(self, build, example):
        page = example.page.relative_to(ROOT)
        self.build, self.example = build, example
        self.folder, self.source = str(page.parent), Path(f"{page.stem}-{example.line}{self.suffix}")
        self.title = f"{page}:{example.line}"
        self.settings = settings_of(example.text, "'")
        self.variants = [Variant(OWN_TARGET, OWN_TARGET, ["-w", "error"])]

    def bring(self, folder):
        for name, content in {**self.example.files, self.source: self.example.text}.items():
            (folder / name).write_text(content)


class ManualProgram(Manual, Program):
    """It prints or draws what the page shows."""
    companions = []

    def __init__(self, build, example):
        super().__init__(build, example)
        self.settings["leaks"] = "short examples leave that to the program's end"

    def bring(self, folder):
        super().bring(folder)
        if self.example.picture:
            with open(folder / self.source, "a") as program:
                program.write('\nbsave "drawn.bmp", 0\n')

    def run(self, variant, folder, program):
        results = super().run(variant, folder, program)
        if self.example.picture:
            self.compare_picture(folder / "drawn.bmp")
        return results

    def compare_picture(self, drawn):
        picture = self.example.picture
        if not drawn.exists():
            raise Failure("it ends before its last line, so there is no picture")
        image = manual.read_bmp(drawn.read_bytes())
        if not picture.exists():
            picture.parent.mkdir(exist_ok=True)
            picture.write_bytes(manual.write_png(*image))
            raise Failure(f"{picture.name} was missing. It has been written: does it show what it should?")
        if image != manual.read_png(picture.read_bytes()):
            raise Failure(f"it draws something else than {picture.name}. Without that file, the next run writes a new one")

    def expected(self, variant, folder):
        return manual.expected(self.example, self.settings.get("stdin", "").splitlines())

    def compare(self, expected, code, output, errors):
        super().compare(expected, code, manual.as_shown(self.example, text(output)).encode(), errors)


class ManualErrors(Manual, Errors):
    """zqc reports what the comments say."""
    def __init__(self, build, example):
        super().__init__(build, example)
        self.variants = [Variant(OWN_TARGET, OWN_TARGET, [])]

    def program(self):
        return self.example.text


class ManualCommands(Manual):
    """What a reader types works, and prints what the page shows."""
    suffix = ".sh"

    def check(self, variant, folder):
        self.bring(folder)
        env = dict(os.environ, PATH=f"{self.build / 'zqc'}:{os.environ['PATH']}")
        code, output, errors = run(["bash", "-e", self.source], folder, seconds=BUILD_SECONDS, env=env)
        if code != 0:
            raise Failure(f"exit code {code}\n" + text(output + errors))
        expected, printed = manual.expected(self.example), manual.as_shown(self.example, text(output))
        if expected != printed:
            raise Failure(difference(expected, printed))


def manual_test(build, example):
    if example.language == "sh":
        return ManualCommands(build, example)
    kind = ManualErrors if Errors.report.search(example.text) else ManualProgram
    return kind(build, example)


class ManualIndex:
    """All links of the manual lead somewhere, and its words from A to Z are those that the compiler knows."""
    folder, source = "docs", Path("links-and-words")
    variants = [Variant("pages", OWN_TARGET, [])]

    def check(self, variant, folder):
        faults = [f"{page.relative_to(ROOT)}: {fault}" for page in manual.PAGES for fault in manual.broken_links(page)]
        faults += manual.faults_of_index()
        if faults:
            raise Failure("\n".join(faults))


# ------------------------------------------------------------------------------- the run

def run_all(build, tests, scratch):
    """Returns {test: {failure text: [variants]}}."""
    failures = {test: {} for test in tests}

    def one(job):
        number, test, variant = job
        folder = scratch / str(number)
        folder.mkdir()
        try:
            test.check(variant, folder)
        except (Failure, OSError) as failure:
            failures[test].setdefault(str(failure).strip(), []).append(variant.name)
        shutil.rmtree(folder, ignore_errors=True)

    # Windows programs last: their first one waits until wine has started.
    jobs = [(test, variant) for test in tests for variant in test.variants]
    jobs.sort(key=lambda job: job[1].target.startswith("win"))
    if any(variant.target.startswith("win") and variant.target in LAUNCHERS for _, variant in jobs):
        threading.Thread(target=Wine.start, args=[build]).start()
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        list(pool.map(one, [(number, *job) for number, job in enumerate(jobs)]))
    return failures


def is_worth(variant, test):
    """emcc takes ten seconds for a random program and its reference: only a run that names the variant has them."""
    return variant.target != "js-asmjs" or not isinstance(test, Random)


def named(tests, words):
    names = {test: f"{test.folder}/{test.source.name}" for test in tests}
    for word in words:
        if not any(word in name for name in names.values()):
            sys.exit(f"No test has {word} in its name.")
    return [test for test, name in names.items() if any(word in name for word in words)]


def main():
    parser = argparse.ArgumentParser(usage="scripts/test [--on VARIANT] [--random COUNT [--first SEED]] [WORD ...]")
    parser.add_argument("build", type=Path)
    parser.add_argument("--on", default="", help="only variants whose name holds this: win64, '-O 2'")
    parser.add_argument("--windows-build", type=Path, help=argparse.SUPPRESS)
    parser.add_argument("--damaged", action="store_true", help=argparse.SUPPRESS)
    parser.add_argument("--random", type=int, metavar="COUNT", help="only so many random programs")
    parser.add_argument("--first", type=int, default=0, metavar="SEED", help="the first of them, 0")
    parser.add_argument("words", nargs="*", help="only tests whose name holds one of these")
    options = parser.parse_intermixed_args()
    build = options.build.resolve()
    if options.windows_build and (options.windows_build / "zqc/zqc.exe").exists():
        Driver.windows_compiler = options.windows_build.resolve() / "zqc/zqc.exe"
    # The compiler gives its memory back by ending. Programs may load a library before the sanitizer's.
    os.environ.setdefault("ASAN_OPTIONS", "detect_leaks=0:verify_asan_link_order=0")
    # Programs that draw open no window on the desktop: those that shall have one get a display of their own.
    for display in ("DISPLAY", "WAYLAND_DISPLAY"):
        os.environ.pop(display, None)

    tests = [kind(build, source) for kind in (Program, Example, Errors, Driver, Window, Page, Runtime)
             for source in sorted((ROOT / kind.folder).glob(kind.pattern))]
    tests += [ManualIndex(), *(manual_test(build, example) for page in manual.PAGES for example in manual.examples(page))]
    if options.words:
        tests = named(tests, options.words)
    tests += [Changed(test) for test in tests if isinstance(test, Program) and not isinstance(test, (Page, Manual))]
    if options.random:
        tests = []
    if not options.words:
        seeds = range(options.first, options.first + (options.random or RANDOM_PROGRAMS))
        tests += [Random(build, seed) for seed in seeds]
    if options.damaged:
        tests.append(Damaged())
    for test in tests:
        test.variants = [variant for variant in test.variants if options.on in variant.name
                         and (options.on or is_worth(variant, test))]
    tests = [test for test in tests if test.variants]
    if not tests:
        sys.exit("None of these tests runs here.")

    # Tests that are named, or narrowed to a variant, always run.
    full = not options.words and not options.on and not options.random
    Program.passed = Passed(build, full)
    with tempfile.TemporaryDirectory(prefix="zqc-tests-") as scratch:
        failures = run_all(build, tests, Path(scratch))

    if full:
        Program.passed.save()

    for test, texts in failures.items():
        for failure, variants in texts.items():
            title = getattr(test, "title", f"{test.folder}/{test.source.name}")
            print(f"\nFAILED {title} ({', '.join(variants)})")
            print("    " + failure.replace("\n", "\n    "))
    if Program.passed.skipped:
        print(f"{Program.passed.skipped} program builds were skipped: zqc writes the code that passed before.")
    failed = sum(1 for texts in failures.values() if texts)
    passed = len(tests) - failed
    unstarted = {variant.target for test in tests if isinstance(test, (Program, Runtime)) for variant in test.variants
                 if variant.target not in LAUNCHERS}
    if unstarted:
        print(f"Nothing here starts programs for {', '.join(sorted(unstarted))}: they were compiled and linked, not run.")
    print(f"{passed} passed, {failed} failed")
    sys.exit(1 if failed else 0)


if __name__ == "__main__":
    main()
