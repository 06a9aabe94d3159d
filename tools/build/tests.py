#!/usr/bin/env python3
"""Runs the tests of the given build trees, the other programs that tests.txt names there, and the Python tests
(tests/**/*Test.py), side by side. Draws pictures of everything in the game into build/pictures, for people to look at.

A fuzzer tries the inputs in its folder, and then new ones for ten seconds or for as long as --fuzz says. An input on
which it fails is added to that folder, so every later run tries it again.

A program that fails runs once more by itself, when all others have ended. What fails only once has failed by chance: it
is named, so that somebody mends it, but the run is green. What a sanitizer finds is a fault, however rarely it shows,
and stays red.

A program that has passed only runs again when the program, this script or a file that the program may read has changed.
Each program runs in an empty folder with links to those files: data/, art/, tests/files/, the bundles in build/art/ and
the program's own folder below tests/.
"""

import argparse
import contextlib
import hashlib
import os
import re
import shutil
import signal
import subprocess
import sys
import tempfile
import time
from concurrent.futures import ThreadPoolExecutor
from dataclasses import dataclass, field
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
SHARED = ("data", "art", "build/art", "tests/files")  # what every program may read
# What else a program may read, by the program's own folder: two tests read the code of the game, one test and a picture
# a landscape of tools/voxel, and one test starts the program that players start.
ALSO = {"tests/tools/art/ui": ["app"], "tests/app/game/questions": ["app"],
        "tests/framework/voxel/terrain": ["tools/voxel"], "tools/pictures": ["tools/voxel"],
        "tests/app/play": ["app/play", "build/release/play"]}
# Programs that run when all others have ended, since they measure time.
ALONE = {"test_gate_attacks"}
STAMPS = ROOT / "build" / "passed"
BUILD_ID = re.compile(rb"\x04\0\0\0\x14\0\0\0\x03\0\0\0GNU\0.{20}", re.DOTALL)
TIME_LIMIT = 600  # seconds for one program, on a busy machine
REPEAT_SECONDS = 900  # no program runs again after so long: so many do not fail by chance
FUZZ_SECONDS = 10
REASON = re.compile(r"^(?:\S+:\d+|unknown file): Failure\n(?:(?!\[ ).+\n){1,6}"
                    r"|^SUMMARY: .+\n|^\w*(?:Error|Exception): .+\n", re.MULTILINE)
SUCCESS = "ended with exit code 0"
FOUND_BY_SANITIZER = re.compile(r"SUMMARY: \w+Sanitizer: ")
LAST_LINE = re.compile(r"\[=+\] \d+ tests? from .+ ran\.|^Ran \d+ tests? in ", re.MULTILINE)
REASON_LINES = 30  # for each program that failed; repeated at the end, since only the end of a long output is kept
# Inputs longer than 4096 bytes find nothing more. An input that takes five seconds, or 64 MiB at once, is a fault.
FUZZ_OPTIONS = ["-max_len=4096", "-timeout=5", "-malloc_limit_mb=64", "-create_missing_dirs=1", "-verbosity=0",
                "-entropic=0"]  # its bookkeeping would take most of the time of a short run
SYMBOLIZER = "external_symbolizer_path=/usr/bin/llvm-symbolizer-16"
OPTIONS = {
    "release": {},
    "pictures": {},
    "address": {
        "ASAN_OPTIONS": f"{SYMBOLIZER}:detect_leaks=1:detect_stack_use_after_return=1:strict_string_checks=1",
        "UBSAN_OPTIONS": "print_stacktrace=1",
    },
    "fuzz": {
        "ASAN_OPTIONS": f"{SYMBOLIZER}:detect_leaks=1:detect_stack_use_after_return=0",
        "UBSAN_OPTIONS": "print_stacktrace=1",
    },
    "thread": {
        "TSAN_OPTIONS": f"{SYMBOLIZER}:second_deadlock_stack=1:suppressions=\"{ROOT}/tools/build/thread.supp\"",
        "GTEST_FILTER": "*Threads.*:*Threads/*",
    },
    "python": {"PYTHONPATH": str(ROOT), "PYTHONDONTWRITEBYTECODE": "1"},
}


@dataclass
class Program:
    kind: str  # a key of OPTIONS
    name: str
    folder: str  # where its sources are
    command: list
    parts: list  # the program and its libraries; it runs again when one of them changes
    time_limit: int = TIME_LIMIT
    makes: list = field(default_factory=list)  # folders that it fills; it runs again when one of them is gone


@dataclass
class Result:
    passed: int = 0
    skipped: int = 0
    failed: list = field(default_factory=list)
    by_chance: list = field(default_factory=list)  # what failed in the first of two runs
    reasons: list = field(default_factory=list)  # lines of the output that tell why tests failed
    may_be_chance: bool = False  # it has failed, and no sanitizer has found anything
    unchanged: bool = False


def libraries_of(program, tree):
    """The shared libraries of the program that were built in this tree. Only sanitized programs have any."""
    listed = subprocess.run(["ldd", program], capture_output=True, text=True, check=True).stdout
    return [Path(path) for path in re.findall(r"=> (.+) \(0x", listed) if Path(path).is_relative_to(tree)]


def built_programs(tree, fuzz_seconds):
    # Only the path of the tree itself can contain blanks.
    lines = [line.removeprefix(f"{tree}/").split() for line in (tree / "tests.txt").read_text().splitlines()]
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        libraries = pool.map(lambda line: libraries_of(tree / line[0], tree), lines)
    for (path, folder, *arguments), used in zip(lines, libraries):
        program = tree / path
        parts = [program, *used]
        if folder.startswith("fuzz/"):
            command = [program, *FUZZ_OPTIONS, f"-max_total_time={fuzz_seconds}", f"-artifact_prefix={folder}/",
                       "found", folder]
            yield Program("fuzz", program.name, folder, command, parts, TIME_LIMIT + fuzz_seconds)
        else:
            yield Program(tree.name, program.name, folder, [program, *arguments], parts)
        if folder == "tools/pictures":
            names = subprocess.run([program, "--names"], cwd=ROOT, capture_output=True, text=True, check=True).stdout
            for name in names.split():
                yield Program("pictures", name, folder, [program, name], parts, makes=["build/pictures"])


def python_programs():
    tools = list((ROOT / "tools").rglob("*.py"))
    for test in sorted((ROOT / "tests").rglob("*Test.py")):
        folder = test.parent.relative_to(ROOT).as_posix()
        yield Program("python", test.stem, folder, [sys.executable, test, "-v"], [test, *tools])


def digest(files):
    total = hashlib.sha256()
    for file in sorted(files):
        with file.open("rb") as stream:
            start = stream.read(4096)
            # Reading a whole program takes long. Near its beginning is a digest that the linker has made.
            build_id = BUILD_ID.search(start)
            content = build_id[0] if build_id else start + stream.read()
        total.update(f"{file.relative_to(ROOT)} {len(content)}\n".encode() + content)
    return total.hexdigest()


def data_below(folder):
    return [path for path in (ROOT / folder).rglob("*") if path.is_file() and path.suffix not in (".cpp", ".h")]


def judge(name, output, ending):
    """Works out the result of a test program from its output, and from how it ended."""
    result = Result(len(re.findall(r"\[       OK \] \S+ \(| \.\.\. ok$", output, re.MULTILINE)),
                    len(re.findall(r"\[  SKIPPED \] \S+ \(| \.\.\. skipped ", output)),
                    re.findall(r"\[  FAILED  \] (\S+?),? .*\(\d+ ms\)", output) +
                    re.findall(r"^(?:FAIL|ERROR): (\S+)", output, re.MULTILINE))
    has_ended = LAST_LINE.search(output)
    if not has_ended or ending != ("ended with exit code 1" if result.failed else SUCCESS):
        begun = re.findall(r"\[ RUN      \] (\S+)", output)
        result.failed.append(f"{begun[-1] if begun else name}: the program {ending}" +
                             ("" if has_ended else ", and no test behind this one ran"))
    if not result.passed and not result.skipped and not result.failed:
        result.failed = [f"{name}: no test ran"]
    if result.failed:
        result.reasons = reasons_in(output)
    return result


def reasons_in(output):
    """The lines in which failed expectations and sanitizers tell what is wrong."""
    found = REASON.findall(output)
    return [line[:300] for line in "".join(found).splitlines()][:REASON_LINES]


def judge_ending(program, output, ending):
    """Works out the result of a program that tells it by its exit code alone."""
    if ending == SUCCESS:
        return Result(passed=1)
    failure = f"{program.name}: the program {ending}"
    for kept in re.findall(r"Test unit written to (\S+)", output):
        failure += f" on an input that is now in {kept}. This tries it again: {program.command[0]} {kept}"
    own = [line for line in output.splitlines() if line.startswith(f"{program.command[0].name}: ")]
    return Result(failed=[failure], reasons=[*reasons_in(output), *own[:REASON_LINES]])


def execute(program, launcher):
    """Runs the program, and ends what it leaves behind. Returns its output, and how it ended."""
    with (tempfile.TemporaryDirectory(prefix="test-", ignore_cleanup_errors=True) as scratch,
          tempfile.TemporaryFile() as output):
        for path in program.makes:
            (ROOT / path).mkdir(parents=True, exist_ok=True)
        for path in (*SHARED, *ALSO.get(program.folder, []), program.folder, *program.makes):
            link = Path(scratch, path)
            link.parent.mkdir(parents=True, exist_ok=True)
            link.symlink_to(ROOT / path)
        environment = {**os.environ, **OPTIONS[program.kind], "TMPDIR": scratch}
        for display in ("DISPLAY", "WAYLAND_DISPLAY"):
            environment.pop(display, None)  # the game would open its window there, and wait for a player
        process = subprocess.Popen(
            [*launcher, *program.command], cwd=scratch, env=environment,
            stdin=subprocess.DEVNULL, stdout=output, stderr=subprocess.STDOUT, start_new_session=True)
        try:
            ending = f"ended with exit code {process.wait(program.time_limit)}"
        except subprocess.TimeoutExpired:
            ending = f"did not end within {program.time_limit} seconds"
        with contextlib.suppress(ProcessLookupError):
            os.killpg(process.pid, signal.SIGKILL)
        process.wait()
        output.seek(0)
        return output.read().decode(errors="replace"), ending


def run(program, data, launcher, first=None):
    """Runs the program if anything has changed. `first` is the result of a first run that has failed."""
    stamp = STAMPS / program.kind / program.name
    also = [path for place in ALSO.get(program.folder, [])
            for path in [ROOT / place, *(ROOT / place).rglob("*")] if path.is_file()]
    key = digest([*program.parts, Path(__file__).resolve(), *data_below(program.folder), *also]) + data
    if stamp.exists() and all((ROOT / path).exists() for path in program.makes):
        passed, *by_chance = stamp.read_text().splitlines()
        passed_key, passed, skipped = passed.split()
        if passed_key == key:
            return Result(int(passed), int(skipped), by_chance=by_chance, unchanged=True)

    start = time.monotonic()
    output, ending = execute(program, launcher)
    seconds = time.monotonic() - start
    if program.folder.startswith("tests/"):
        result = judge(program.name, output, ending)
    else:
        result = judge_ending(program, output, ending)
    line = f"{program.kind}/{program.name}: {result.passed} passed, {len(result.failed)} failed, {seconds:.1f} s\n"
    if result.failed:
        result.may_be_chance = not FOUND_BY_SANITIZER.search(output)
        sys.stdout.write(f"{output}\nFAILED {line}")
    else:
        sys.stdout.write(f"ok     {line}")
        if first:
            result.by_chance, result.reasons = first.failed, first.reasons
        stamp.parent.mkdir(parents=True, exist_ok=True)
        stamp.write_text("\n".join([f"{key} {result.passed} {result.skipped}", *result.by_chance]))
    sys.stdout.flush()
    return result


def run_all(programs, launcher):
    """Returns the results of the programs."""
    data = digest([path for folder in SHARED for path in data_below(folder)])

    def run_one(program, first=None):
        return run(program, data, launcher, first)

    beside = [program for program in programs if program.name not in ALONE]
    alone = [program for program in programs if program.name in ALONE]
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        results = list(pool.map(run_one, beside))
    results += [run_one(program) for program in alone]
    end = time.monotonic() + REPEAT_SECONDS
    return [run_one(program, result) if result.may_be_chance and time.monotonic() < end else result
            for program, result in zip(beside + alone, results)]


def report(results):
    """Prints what has failed, at the end of a long output. Returns the exit code."""
    for result in results:
        for line in result.reasons:
            print(f"  {line}")
        for failure in result.failed:
            print(f"failed: {failure}")
        for failure in result.by_chance:
            print(f"fails by chance, and has to be mended: {failure}")
    skipped = sum(result.skipped for result in results)
    unchanged = sum(result.unchanged for result in results)
    if unchanged:
        print(f"{unchanged} of {len(results)} test programs are unchanged since they passed, and did not run again.")
    failed = sum(len(result.failed) for result in results)
    print(f"{sum(result.passed for result in results)} passed, {failed} failed" +
          (f", {skipped} skipped" if skipped else ""))
    return 1 if failed else 0


def main():
    parser = argparse.ArgumentParser()
    parser.add_argument("--fuzz", type=int, metavar="SECONDS")
    parser.add_argument("trees", nargs="+", type=lambda tree: Path(tree).resolve())
    options = parser.parse_args()
    if options.fuzz:
        shutil.rmtree(STAMPS / "fuzz", ignore_errors=True)
    fuzz_seconds = options.fuzz or FUZZ_SECONDS
    programs = [*python_programs(),
                *(program for tree in options.trees for program in built_programs(tree, fuzz_seconds))]
    # Those that take longest begin. The more libraries a test uses, the longer it runs.
    programs.sort(key=lambda program: (program.kind != "pictures",
                                       -(fuzz_seconds if program.kind == "fuzz" else len(program.parts))))
    # The kernel can put other things into the address ranges that the sanitizers need. `setarch -R` keeps it from that.
    launcher = ["setarch", "-R"]
    if subprocess.run([*launcher, "true"], capture_output=True, check=False).returncode != 0:
        launcher = []
    return report(run_all(programs, launcher))


if __name__ == "__main__":
    sys.exit(main())
