#!/usr/bin/env python3
"""Runs the compiler on headers that are precompiled, and tells ccache what is in the result.

    precompile.py ROOT COMPILER -MF DEPENDENCIES -o RESULT ...

RESULT contains the paths of this clone, so other clones cannot take it from ccache. They can take what is compiled with
it: ccache recognises RESULT by RESULT.sum, a digest of all headers below ROOT that it contains.
"""

import hashlib
import re
import subprocess
import sys
from pathlib import Path

# A header that does not get a new time with each change (tools/build/windows.py), so what contains it would grow old.
KEEPS_TIME = "UITag.h"


def headers_in(dependencies, root):
    # A blank within a path stands behind a backslash.
    words = re.findall(r"(?:\\ |\S)+", dependencies.replace("\\\n", " "))[1:]
    return sorted({path for word in words if (path := Path(word.replace("\\ ", " ")).resolve()).is_relative_to(root)})


if __name__ == "__main__":
    root, command = Path(sys.argv[1]).resolve(), sys.argv[2:]
    if ended := subprocess.run(command, check=False).returncode:
        sys.exit(ended)
    dependencies = Path(command[command.index("-MF") + 1]).read_text(encoding="utf-8")
    total = hashlib.sha256()
    for header in headers_in(dependencies, root):
        if header.name == KEEPS_TIME:
            sys.exit(f"{KEEPS_TIME} is in a precompiled header; only sources may include it")
        content = header.read_bytes()
        total.update(f"{header.name} {len(content)}\n".encode() + content)
    Path(command[command.index("-o") + 1] + ".sum").write_text(total.hexdigest(), encoding="utf-8")
