#!/usr/bin/env python3
"""Takes the examples out of the comments of headers, for the sources that compile them.

    examples.py ROOT GENERATED SOURCES STAMP

An example is a part of a comment that is indented by four more columns, with a semicolon at the end of some line. The
examples of framework/core/base/Text.h become GENERATED/framework/core/base/Text.h.example, which a file in SOURCES has
to include. "…" stands for code that readers write themselves, and is left out. STAMP is touched when an example changes.
"""

import re
import sys
from pathlib import Path

LINE = re.compile(r"^\s*//(?: {5}(.*)| *)$")
STATEMENT = re.compile(r";[ }]*(//.*)?$")


def examples_in(text):
    """Each example: the number of its first line in the header, and all of its lines."""
    found, block = [], []
    for number, line in enumerate([*text.splitlines(), ""], 1):
        match = LINE.match(line)
        if match and (match[1] is not None or block):
            block.append((number, match[1] or ""))
            continue
        if any(STATEMENT.search(code) for _, code in block):
            found.append((block[0][0], [code for _, code in block]))
        block = []
    return found


def write_if_changed(path, text):
    if path.is_file() and path.read_text(encoding="utf-8") == text:
        return False
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(text, encoding="utf-8")
    return True


def main(root, generated, sources, stamp):
    compiled = "".join(path.read_text(encoding="utf-8") for path in sources.glob("*.cpp"))
    isChanged, missing = not stamp.exists(), []
    tops = [path for path in root.iterdir() if path.is_dir() and path.name[0] != "." and path.name != "build"]
    for header in sorted(header for top in tops for header in top.rglob("*.h")):
        examples = examples_in(header.read_text(encoding="utf-8"))
        if not examples:
            continue
        name = header.relative_to(root).as_posix()
        if f'"{name}.example"' not in compiled:
            missing.append(f"{header}:{examples[0][0]}: error: no file of {sources.relative_to(root)} includes "
                           f"{name}.example, so nobody compiles this")
        text = "".join(f'#line {line} "{name}"\n' + "\n".join(code).replace("…", "") + "\n" for line, code in examples)
        isChanged |= write_if_changed(generated / f"{name}.example", text)
    if isChanged:
        stamp.touch()
    print(*missing, sep="\n", end="\n" if missing else "")
    return 1 if missing else 0


if __name__ == "__main__":
    sys.exit(main(*map(Path, sys.argv[1:5])))
