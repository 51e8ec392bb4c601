#!/usr/bin/env python3
"""Measures zqc against other compilers, and its programs against C: bench/run.py [BUILD-FOLDER]

Both sides of a row run in turn, several times, and the fastest run of each counts; what is printed is
their ratio, so it means the same on any machine. Times are processor time, with all child processes.
"""
import os
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path

import sources

BENCH = Path(__file__).resolve().parent
ROUNDS = 7
LINES = 200_000

# -w: the text says __builtin_memset and the like, which tcc knows only as procedures. It knows no
# priorities of constructors either.
TCC = ["tcc", "-w", "-Dconstructor(priority)=unused", "-Ddestructor(priority)=unused", "-c"]


def cost(command, folder):
    """Processor seconds, and the kilobytes of memory at most."""
    with open(folder / "output", "wb") as output:
        process = subprocess.Popen([str(word) for word in command], cwd=folder, stdout=output)
    _, status, usage = os.wait4(process.pid, 0)
    process.returncode = os.waitstatus_to_exitcode(status)
    if process.returncode:
        sys.exit(f"failed: {' '.join(map(str, command))}")
    return usage.ru_utime + usage.ru_stime, usage.ru_maxrss


def fastest(commands, folder, rounds=ROUNDS):
    """The best time of each command; they take turns, so that all meet the same weather."""
    rounds = [[cost(command, folder)[0] for command in commands] for _ in range(rounds)]
    return [min(times) for times in zip(*rounds)]


def row(what, against, ratio, goal):
    measured = "not run" if ratio is None else f"{ratio:.2f}"
    print(f"| {what} | {against} | {measured} | {goal:.2f} |", flush=True)


def compare(what, command, against, other, goal, folder):
    ours, theirs = fastest([command, other], folder)
    row(what, against, ours / theirs, goal)


def measure_compiler(zqc, folder):
    for lines in (LINES // 10, LINES, LINES * 5):
        sources.module(folder / f"module{lines}.bas", lines)
    sources.headers(folder, 100, 1000)
    (folder / "hello.bas").write_text('print "Hello, world!"\n')
    (folder / "greeting.c").write_text('#include <stdio.h>\nint main(void) { puts("Hello, world!"); }\n')

    cost([zqc, "-r", f"module{LINES}.bas"], folder)
    os.rename(folder / f"module{LINES}.c", folder / "written.c")
    compare(f"`zqc -r`, {LINES} lines", [zqc, "-r", f"module{LINES}.bas"],
            "`tcc -c` on what it writes", [*TCC, "written.c"], 1, folder)
    compare("`zqc -r`, 100 headers", [zqc, "-r", "headers.bas"],
            "`tcc -c`, the same in C", ["tcc", "-c", "twin.c"], 1, folder)
    compare("`zqc hello.bas`", [zqc, "hello.bas"], "`gcc hello.c`", ["gcc", "greeting.c"], 1, folder)

    for few, many in ((LINES // 10, LINES), (LINES, LINES * 5)):
        commands = [[zqc, "-r", f"module{lines}.bas"] for lines in (few, many)]
        times = fastest(commands, folder)
        memory = [cost(command, folder)[1] for command in commands]
        for what, (small, large) in (("time", times), ("memory", memory)):
            row(f"{what} a line, {many} lines", f"{few} lines", large / small * few / many, 1.1)


def measure_assembler(zqc, folder):
    """-gen gas64 does without a C compiler; sources and tcc's command are those of measure_compiler."""
    source = f"module{LINES}.bas"
    build = [zqc, "-gen", "gas64", source]
    ours, theirs = fastest([build, [zqc, "-gen", "gcc", "-O", "0", source]], folder, rounds=1)
    row(f"`zqc -gen gas64`, {LINES} lines", "`-gen gcc -O 0`", ours / theirs, 0.07)

    # tcc leaves names of gcc's own behind, so the linker looks for none.
    link = ["ld", "--unresolved-symbols=ignore-all", "-z", "noexecstack", "-e", "0", "written.o", "-o", "written"]
    ours, *steps = fastest([build, [zqc, "-gen", "gcc", "-r", source], [*TCC, "written.c"], link], folder)
    row(f"`zqc -gen gas64`, {LINES} lines", "`-gen gcc -r`, `tcc -c`, `ld`", ours / sum(steps), 1.7)

    compare("`zqc -gen gas64 hello.bas`", [zqc, "-gen", "gas64", "hello.bas"],
            "`-gen gcc`", [zqc, "-gen", "gcc", "hello.bas"], 0.8, folder)

    for source in sorted((BENCH / "programs").glob("*.bas")):
        if not source.with_suffix(".c").exists():
            continue
        shutil.copy(source, folder)
        for generator in ("gas64", "gcc"):
            cost([zqc, "-gen", generator, source.name, "-x", folder / generator], folder)
        compare(f"{source.stem}, `-gen gas64`", [folder / "gas64"], "`-gen gcc -O 0`", [folder / "gcc"], 1.05, folder)


def measure_llvm(zqc, folder):
    """-gen llvm against -gen gcc: what builds take, and the programs"""
    lines = LINES // 10
    for level in ("0", "2"):
        build = [zqc, "-c", "-O", level, f"module{lines}.bas"]
        ours, theirs = fastest([[*build, "-gen", "llvm"], build], folder, rounds=2)
        row(f"`zqc -gen llvm -O {level}`, {lines} lines", "`-gen gcc`", ours / theirs, 1)

    for source in sorted((BENCH / "programs").glob("*.bas")):
        shutil.copy(source, folder)
        for generator in ("llvm", "gcc"):
            cost([zqc, "-gen", generator, "-O", "2", source.name, "-x", folder / generator], folder)
        goal = 2.1 if source.stem == "calls" else 1.2  # clang takes as long for recursion
        compare(f"{source.stem}, `-gen llvm -O 2`", [folder / "llvm"],
                "`-gen gcc -O 2`", [folder / "gcc"], goal, folder)


def measure_programs(zqc, folder):
    for source in sorted((BENCH / "programs").glob("*.bas")):
        name = source.stem
        twin = next(file for file in source.parent.glob(name + ".c*"))
        isnative = twin.suffix == ".c"
        ours, theirs = folder / name, folder / (name + "-c")
        shutil.copy(source, folder)  # zqc writes its C text beside the source
        cost([zqc, "-O", "2", source.name, "-x", ours], folder)
        cost(["gcc" if isnative else "g++", "-O2", twin, "-o", theirs], folder)
        results = []
        for program in (ours, theirs):
            cost([program], folder)
            results.append((folder / "output").read_text().split())
        if results[0] != results[1]:
            sys.exit(f"{name}: the two programs print different results")
        against, goal = ("`gcc -O2`", 1.05) if isnative else ("`g++ -O2`", 1)
        compare(f"{name}, `-O 2`", [ours], against, [theirs], goal, folder)


def measure_checks(zqc, folder):
    """What -exx costs"""
    for name, goal in (("arrays", 1.2), ("calls", 2), ("fields", 1.2)):
        for options, program in (["-exx"], "checked"), ([], "plain"):
            cost([zqc, *options, "-O", "2", BENCH / f"programs/{name}.bas", "-x", folder / program], folder)
        compare(f"{name}, `-O 2 -exx`", [folder / "checked"], "`-O 2`", [folder / "plain"], goal, folder)


def measure_x86(zqc, folder):
    """-gen gas, which Linux and Windows take on 32 bits"""
    build = [zqc, "-c", "-target", "linux-x86", f"module{LINES}.bas"]
    ours, alone = fastest([build, ["env", "AS=true", *build]], folder)
    row(f"`zqc -c -target linux-x86`, {LINES} lines: zqc", "its assembler", alone / (ours - alone), 1)
    theirs = cost([*build, "-gen", "gcc"], folder)[0]
    row(f"`zqc -c -target linux-x86`, {LINES} lines", "`-gen gcc`", ours / theirs, 0.1)

    starts_32bit = subprocess.run([BENCH.parent / "scripts/starts-32bit"]).returncode == 0
    for name in ("calls", "fields", "floats", "longs"):
        what, against = f"{name}, `-target linux-x86`", "`gcc -m32 -O0`, `int`"
        if not starts_32bit:
            row(what, against, None, 1)
            continue
        source = (BENCH / "programs" / name).with_suffix(".c").read_text()
        (folder / "int.c").write_text(source.replace("long long", "int").replace("%lld", "%d"))
        cost(["gcc", "-m32", "-O0", "int.c", "-o", "int"], folder)
        cost([zqc, "-target", "linux-x86", BENCH / f"programs/{name}.bas", "-x", "program"], folder)
        compare(what, [folder / "program"], against, [folder / "int"], 1, folder)


def main():
    build = Path(sys.argv[1] if len(sys.argv) > 1 else BENCH.parent / "build").resolve()
    print("| what | against | ratio | goal |\n|---|---|---|---|")
    with tempfile.TemporaryDirectory() as folder:
        measure_compiler(build / "zqc" / "zqc", Path(folder))
        measure_assembler(build / "zqc" / "zqc", Path(folder))
        measure_x86(build / "zqc" / "zqc", Path(folder))
        measure_llvm(build / "zqc" / "zqc", Path(folder))
        measure_programs(build / "zqc" / "zqc", Path(folder))
        measure_checks(build / "zqc" / "zqc", Path(folder))


main()
