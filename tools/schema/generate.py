#!/usr/bin/env python3
"""Turns descriptions of data classes into C++. docs/schema.md tells the language.

    generate.py OUTPUT FILE...
    generate.py OUTPUT @LIST      with a file in each line of LIST

The files are named from the root of the project, where this runs. schema/a/b/Name.schema becomes a/b/Name.schema.h,
with the endings io.h, cpp and codec.cpp beside it, below OUTPUT; what stands elsewhere keeps its whole path. Each run
takes all files of the project, because they refer to each other. Output that did not change is left alone, and files of
schemas that are gone are removed. a/b/All.schema.h lists all types below a/b.
"""

import sys
from pathlib import Path, PurePosixPath

import cpp
import frame
import turning
from checks import Checker, is_of_simulation
from model import SchemaError
from reader import Reader


def read(file: str):
    path = PurePosixPath(file).with_suffix("")
    if path.parts[0] == "schema":
        path = path.relative_to("schema")
    return Reader(file, path, Path(file).read_text(encoding="utf-8")).read()


def write_changed(output: Path, files: dict[str, str]) -> None:
    for name, text in files.items():
        path = output / name
        if not path.is_file() or path.read_text(encoding="utf-8") != text:
            path.parent.mkdir(parents=True, exist_ok=True)
            path.write_text(text, encoding="utf-8")
    for path in output.rglob("*.schema.*"):
        if path.relative_to(output).as_posix() not in files:
            path.unlink()


def lists(areas) -> dict[str, str]:
    """For each library a header with lists that join those of its schemas."""
    folders: dict[str, list] = {}
    for area in areas:
        if folder := cpp.library(area):
            folders.setdefault(folder, []).append(area)
    return {f"{folder}/All.schema.h": cpp.folder_lists(folder, [area for area in its if not is_of_simulation(area)])
            for folder, its in folders.items()}


def main(output: str, files: list[str]) -> int:
    if files[0].startswith("@"):
        files = Path(files[0][1:]).read_text(encoding="utf-8").split()
    areas, errors = [], []
    for file in files:
        try:
            areas.append(read(file))
        except SchemaError as error:
            errors.append(error)
    errors = errors or Checker(areas).run() or turning.check(areas) or cpp.check_output(areas)
    if errors:
        print(*sorted(errors, key=lambda error: error.place), sep="\n", file=sys.stderr)
        return 1
    files = {}
    for area in areas:
        files |= frame.outputs(area, areas) if is_of_simulation(area) else cpp.outputs(area)
    write_changed(Path(output), files | lists(areas))
    return 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[1], sys.argv[2:]))
