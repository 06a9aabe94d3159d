#!/usr/bin/env python3
"""Lists every request that the modules of the client can send, and refuses those that no service answers.

    requests.py ROOT OUTPUT

Runs in the root. OUTPUT gets a line for each: the request, the module that sends it, the service that answers.
"""

import re
import sys
from pathlib import Path

ROOT = Path(sys.argv[1])
sys.path.insert(0, str(ROOT / "tools/schema"))

from checks import Checker  # noqa: E402
from cpp import simple_name  # noqa: E402
from generate import read  # noqa: E402

BASE = "Varnis.Protocol.Request"
WORD = re.compile(r"\w+")
# The parameters of a handler. Other functions that take a request have no answer to fill.
HANDLED = re.compile(r"Player(?:Session)?&\s*\w*,\s*const (\w+)&\s*\w*,\s*\w+&")


def requests():
    """The C++ names of all classes that derive from Request."""
    areas = [read(str(path.relative_to(ROOT))) for path in sorted((ROOT / "schema").rglob("*.schema"))]
    Checker(areas).run()
    return {simple_name(one) for area in areas for one in area.declarations
            if one.kind == "class" and one.full_name != BASE
            and any(base.full_name == BASE for base in one.lineage())}


def owners(folder, pattern, endings, names):
    """For each of the names, the file below `folder` in which the pattern finds it."""
    found = {}
    for path in sorted(path for path in (ROOT / folder).rglob("*") if path.suffix in endings):
        for name in set(pattern.findall(path.read_text(encoding="utf-8"))) & names:
            found.setdefault(name, path.stem)
    return found


def main(output):
    names = requests()
    senders = owners("client/modules", WORD, (".cpp", ".h"), names)
    services = owners("gate/server", HANDLED, (".cpp",), names)
    lines = [f"{name} {sender} {services.get(name, '-')}\n" for name, sender in sorted(senders.items())]
    Path(output).write_text("".join(lines), encoding="utf-8")
    missing = sorted(senders.keys() - services.keys())
    for name in missing:
        print(f"{senders[name]} sends {name}, which no service answers")
    return 1 if missing else 0


if __name__ == "__main__":
    sys.exit(main(sys.argv[2]))
