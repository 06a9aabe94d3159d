#!/usr/bin/env python3
"""Runs the tests of build trees, side by side.

    tests.py run TREE...           everything; of a tree named "thread" the suites whose names end in "Threads"
    tests.py with-threads TREE     names the programs that have such suites

A program that passed does not run again while it, its options and the files that it may read are the same.
Each runs in an empty folder with links to those files: data/ and the program's own folder below tests/.
"""

import concurrent.futures
import hashlib
import os
import re
import signal
import subprocess
import sys
import tempfile
import time
from dataclasses import dataclass, field
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
TIME_LIMIT = 600  # seconds for one program
THREAD_SUITE = re.compile(r"^\s*\w*TEST\w*\(\s*\w*Threads\s*,", re.MULTILINE)
OPTIONS = {
    "address": {
        "ASAN_OPTIONS": "detect_leaks=1:detect_stack_use_after_return=1:strict_string_checks=1",
        "UBSAN_OPTIONS": "print_stacktrace=1",
    },
    "thread": {"TSAN_OPTIONS": "second_deadlock_stack=1", "GTEST_FILTER": "*Threads.*"},
}


@dataclass
class Program:
    name: str
    path: Path
    folder: str  # of its sources, from the root
    sources: list

    def has_thread_suite(self):
        return any(THREAD_SUITE.search((ROOT / "tests" / source).read_text()) for source in self.sources)


@dataclass
class Result:
    passed: int = 0
    failed: list = field(default_factory=list)
    unchanged: bool = False


def programs(tree):
    """The test programs as CMake wrote them down: name, folder, sources."""
    for line in (tree / "tests.txt").read_text().splitlines():
        name, folder, *sources = line.split()
        yield Program(name, tree / "tests" / name, f"tests/{folder}", sources)


def digest(files):
    total = hashlib.sha256()
    for file in sorted(files):
        content = file.read_bytes()
        total.update(f"{file.relative_to(ROOT)} {len(content)}\n".encode() + content)
    return total.hexdigest()


def data_below(folder):
    return [path for path in (ROOT / folder).rglob("*") if path.is_file() and path.suffix not in (".cpp", ".h")]


def run(program, options, stamp, data, launcher):
    key = digest([program.path, Path(__file__).resolve(), *data_below(program.folder)]) + data
    if stamp.exists():
        passed_key, passed = stamp.read_text().split()
        if passed_key == key:
            return Result(int(passed), unchanged=True)

    with tempfile.TemporaryDirectory(prefix="test-") as scratch:
        for path in ("data", program.folder):
            link = Path(scratch, path)
            link.parent.mkdir(parents=True, exist_ok=True)
            link.symlink_to(ROOT / path)
        start = time.monotonic()
        process = subprocess.Popen(
            [*launcher, program.path], cwd=scratch, env={**os.environ, **options, "TMPDIR": scratch},
            stdin=subprocess.DEVNULL, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, start_new_session=True)
        try:
            output = process.communicate(timeout=TIME_LIMIT)[0]
            ending = f"the program ended with exit code {process.returncode}"
        except subprocess.TimeoutExpired:
            os.killpg(process.pid, signal.SIGKILL)
            output = process.communicate()[0]
            ending = f"the program did not end within {TIME_LIMIT} seconds"
        seconds = time.monotonic() - start

    output = output.decode(errors="replace")
    result = Result(len(re.findall(r"\[       OK \] \S+ \(", output)),
                    re.findall(r"\[  FAILED  \] (\S+?),? .*\(\d+ ms\)", output))
    if process.returncode != 0 and not result.failed:
        begun = re.findall(r"\[ RUN      \] (\S+)", output)
        result.failed = [f"{begun[-1] if begun else program.name}: {ending}"]
    if not result.passed and not result.failed:
        result.failed = [f"{program.name}: no test ran"]
    if result.failed:
        print(output)
    else:
        stamp.parent.mkdir(exist_ok=True)
        stamp.write_text(f"{key} {result.passed}\n")
    print(f"{'FAILED' if result.failed else 'ok':7}{stamp.parent.parent.name}/{program.name}: "
          f"{result.passed} passed, {len(result.failed)} failed, {seconds:.1f} s", flush=True)
    return result


def run_all(trees):
    # Where the kernel scatters memory widely, the sanitizers may find their own ranges taken.
    launcher = ["setarch", "-R"]
    if subprocess.run([*launcher, "true"], capture_output=True, check=False).returncode != 0:
        launcher = []
    data = digest(data_below("data"))
    with concurrent.futures.ThreadPoolExecutor(os.cpu_count()) as pool:
        runs = [
            pool.submit(run, program, OPTIONS[tree.name], tree / "passed" / program.name, data, launcher)
            for tree in trees
            for program in programs(tree)
            if tree.name != "thread" or program.has_thread_suite()
        ]
    results = [each.result() for each in runs]

    for result in results:
        for failure in result.failed:
            print(f"failed: {failure}")
    unchanged = sum(result.unchanged for result in results)
    if unchanged:
        print(f"{unchanged} of {len(results)} test programs are unchanged since they passed, and were not run again.")
    failed = sum(len(result.failed) for result in results)
    print(f"{sum(result.passed for result in results)} passed, {failed} failed")
    return 1 if failed or not results else 0


if __name__ == "__main__":
    command, *trees = sys.argv[1:]
    trees = [Path(tree).resolve() for tree in trees]
    if command == "with-threads":
        print(*(program.name for tree in trees for program in programs(tree) if program.has_thread_suite()))
    else:
        sys.exit(run_all(trees))
