#!/usr/bin/env python3
"""Lists the keys of all texts that the code of the game shows, as in Lang("hat"), so that the check finds those
without a text.

    codetexts.py ROOT OUTPUT
"""

import re
import sys
from pathlib import Path

FOLDERS = ("app", "client")
TEXT = re.compile(r'\bLang\(\s*("(?:[^"\\]|\\.)*")\s*\)')


def texts(root: Path) -> list[tuple[str, str]]:
    """The literal of each key, with the file where it stands."""
    files = sorted(path for folder in FOLDERS for path in (root / folder).rglob("*") if path.suffix in (".h", ".cpp"))
    return [(path.relative_to(root).as_posix(), text) for path in files
            for text in dict.fromkeys(TEXT.findall(path.read_text(encoding="utf-8")))]


def main(root: Path, output: Path) -> None:
    lines = "".join(f'    {{"{file}", {text}}},\n' for file, text in texts(root))
    content = f"""// Made by tools/tables/codetexts.py.

#pragma once

#include <string_view>
#include <vector>

struct CodeText {{
    std::string_view File;
    std::string_view Key;
}};
inline const std::vector<CodeText> CodeTexts = {{
{lines}}};
"""
    if not output.is_file() or output.read_text(encoding="utf-8") != content:
        output.parent.mkdir(parents=True, exist_ok=True)
        output.write_text(content, encoding="utf-8")


if __name__ == "__main__":
    main(Path(sys.argv[1]), Path(sys.argv[2]))
