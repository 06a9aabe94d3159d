#!/usr/bin/env python3
"""Lists the texts and pictures that the code of the game names, as in Lang("hat"), so that the check finds those that
are not there.

    codenames.py ROOT OUTPUT
"""

import re
import sys
from pathlib import Path

FOLDERS = ("app", "client")
COMMENT = re.compile(r"^\s*//.*$", re.MULTILINE)
LITERAL = re.compile(r'"((?:[^"\\]|\\.)*)"')
# All of them look for the text of what they get. What a function in their brackets does is its own business.
TEXTS = re.compile(r'\b(?:Lang|Fire|ShowTipDialog)\(((?:"(?:[^"\\]|\\.)*"|[^"{;])*)')
# Each with its package, which "tab_icon_…" has not: all tabs are in the same.
PICTURES = (
    re.compile(r'\bGetItemUrl\(\s*UITag::(?P<tag>\w+),\s*"(?P<name>[^"]+)"\s*\)'),
    re.compile(r'"ui://(?P<package>\w+)/(?P<name>[^"{]+)"(?!\s*\+)'),
    re.compile(r'"(?P<name>tab_icon_\w+)"'),
)


def arguments(text: str) -> str:
    """Up to the bracket that closes the call."""
    depth = 0
    for match in re.finditer(r'"(?:[^"\\]|\\.)*"|[()]', text):
        depth += {"(": 1, ")": -1}.get(match[0], 0)
        if depth < 0:
            return text[:match.start()]
    return text


def texts_in(code: str) -> list[str]:
    return [text for call in TEXTS.finditer(code) for text in LITERAL.findall(arguments(call[1])) if text]


def pictures_in(code: str) -> list[str]:
    """As "CommonPackage/hat"."""
    found = []
    for match in (match for pattern in PICTURES for match in pattern.finditer(code)):
        groups = match.groupdict()
        found.append(f'{groups.get("package") or groups.get("tag", "Common") + "Package"}/{groups["name"]}')
    return found


def rows(root: Path, names_in) -> str:
    """A line of C++ for each name, with the file where it stands."""
    files = sorted(path for folder in FOLDERS for path in (root / folder).rglob("*") if path.suffix in (".h", ".cpp"))
    return "".join(f'    {{"{path.relative_to(root).as_posix()}", "{name}"}},\n' for path in files
                   for name in dict.fromkeys(names_in(COMMENT.sub("", path.read_text(encoding="utf-8")))))


def main(root: Path, output: Path) -> None:
    content = f"""// Made by tools/tables/codenames.py.

#pragma once

#include <string_view>
#include <vector>

struct CodeName {{
    std::string_view File;
    std::string_view Name;
}};
inline const std::vector<CodeName> CodeTexts = {{
{rows(root, texts_in)}}};
inline const std::vector<CodeName> CodePictures = {{
{rows(root, pictures_in)}}};
"""
    if not output.is_file() or output.read_text(encoding="utf-8") != content:
        output.parent.mkdir(parents=True, exist_ok=True)
        output.write_text(content, encoding="utf-8")


if __name__ == "__main__":
    main(Path(sys.argv[1]), Path(sys.argv[2]))
