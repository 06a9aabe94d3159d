#!/usr/bin/env python3
"""Refuses includes that break the order of the floors.

    floors.py ROOT GENERATED LIBRARIES

GENERATED holds sources made by the build; it mirrors ROOT. LIBRARIES has a line "folder name used-name..." for each
library and program. A file may include what lies in its own folder and in those that it uses, directly or through
others. What lies in tests/a/b, benchmarks/a/b or fuzz/a/b may include what a/b may, and its neighbours in the same
mirror; a line of its own for such a folder gives it more.
"""

import re
import sys
from pathlib import Path, PurePosixPath
from posixpath import dirname, normpath

MIRRORS = ("tests", "benchmarks", "fuzz")
INCLUDE = re.compile(rb'^[ \t]*#[ \t]*include[ \t]*([<"])([^>"\n]+)', re.MULTILINE)


def read_libraries(text):
    """For each folder the folders from which its files may include."""
    uses, folder_of = {}, {}
    for line in text.splitlines():
        folder, name, *used = line.split()
        uses[name], folder_of[name] = used, folder

    def reach(name, seen):
        if name in uses and name not in seen:
            seen.add(name)
            for used in uses[name]:
                reach(used, seen)
        return seen

    return {folder: {folder_of[seen] for seen in reach(name, set())} for name, folder in folder_of.items()}


def sources_below(root):
    """Every source, by its path from the root. Leaves out hidden folders and build trees."""
    for top in root.iterdir():
        if top.is_dir() and top.name[0] != "." and top.name != "build":
            for path in top.rglob("*"):
                if path.suffix in (".h", ".cpp"):
                    yield path.relative_to(root).as_posix(), path


def split_mirror(path):
    top, _, rest = path.partition("/")
    return (top, rest) if top in MIRRORS else ("", path)


def faults(root, generated, allowed):
    files = {**dict(sources_below(root)), **dict(sources_below(generated))}

    def home(path):
        return next((str(folder) for folder in PurePosixPath(path).parents if str(folder) in allowed), None)

    for name, path in sorted(files.items()):
        mirror, place = split_mirror(name)
        folder = home(name) or home(place)
        if folder is None:
            yield f"{path}:1: error: no library or program builds this file"
            continue
        content = path.read_bytes()
        for match in INCLUDE.finditer(content):
            target = match[2].decode()
            reason = None
            if target in files:
                its_mirror, its_place = split_mirror(target)
                its_folder = home(its_place)
                if its_folder not in allowed[folder]:
                    reason = f"{folder} does not use {its_folder}"
                elif its_mirror not in ("", mirror):
                    reason = f"{its_mirror}/ is not for use from elsewhere"
            elif match[1] == b'"' and normpath(f"{dirname(name)}/{target}") in files:
                reason = "includes are written from the root"
            if reason:
                line = content.count(b"\n", 0, match.start()) + 1
                yield f'{path}:{line}: error: "{target}": {reason}'


if __name__ == "__main__":
    found = list(faults(Path(sys.argv[1]), Path(sys.argv[2]), read_libraries(Path(sys.argv[3]).read_text())))
    print(*found, sep="\n", end="\n" if found else "")
    sys.exit(1 if found else 0)
