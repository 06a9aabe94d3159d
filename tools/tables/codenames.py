#!/usr/bin/env python3
"""Lists the texts and pictures that the code of the game names, as in Lang("hat"), all texts that it does not name, and
who keeps what the design tables promise (keepers.txt). With these lists, `tables check` finds texts and pictures that
are missing, texts that nothing uses, and promises that nobody keeps.

    codenames.py ROOT OUTPUT
"""

import re
import sys
from pathlib import Path

FOLDERS = ("app", "client", "tables")
READERS = FOLDERS + ("gate", "tools")
KEEPERS = "tools/tables/keepers.txt"
LANGUAGE = "data/templates/templates_lua/lang/en/lang.properties"  # the other languages have the same keys
COMMENT = re.compile(r"^\s*//.*$", re.MULTILINE)
LITERAL = re.compile(r'"((?:[^"\\]|\\.)*)"')
# These functions look for the text of each key that they get. The body of a lambda among the arguments does not count.
TEXTS = re.compile(r'\b(?:Lang|Fire|ShowTipDialog)\(((?:"(?:[^"\\]|\\.)*"|[^"{;])*)')
# The beginning of a key, as in "play_" + name.
BEGINNING = re.compile(r'"(\w+_)"\s*\+')
# Pictures with their packages. Those named "tab_icon_…" are all in CommonPackage.
PICTURES = (
    re.compile(r'\bGetItemUrl\(\s*UITag::(?P<tag>\w+),\s*"(?P<name>[^"]+)"\s*\)'),
    re.compile(r'"ui://(?P<package>\w+)/(?P<name>[^"{]+)"(?!\s*\+)'),
    re.compile(r'"(?P<name>tab_icon_\w+)"'),
)


def arguments(text: str) -> str:
    """The text up to the bracket that closes the call."""
    depth = 0
    for match in re.finditer(r'"(?:[^"\\]|\\.)*"|[()]', text):
        depth += {"(": 1, ")": -1}.get(match[0], 0)
        if depth < 0:
            return text[:match.start()]
    return text


def texts_in(code: str) -> list[str]:
    return [text for call in TEXTS.finditer(code) for text in LITERAL.findall(arguments(call[1])) if text]


def pictures_in(code: str) -> list[str]:
    """The pictures in the form "CommonPackage/hat"."""
    found = []
    for match in (match for pattern in PICTURES for match in pattern.finditer(code)):
        groups = match.groupdict()
        found.append(f'{groups.get("package") or groups.get("tag", "Common") + "Package"}/{groups["name"]}')
    return found


def unnamed(keys: list[str], code: str) -> list[str]:
    """The keys that no text literal in the code names, neither as a whole nor by their beginning."""
    literals, beginnings = set(LITERAL.findall(code)), tuple(BEGINNING.findall(code))
    return [key for key in keys if key not in literals and not key.startswith(beginnings)]


def keys_in(properties: str) -> list[str]:
    return [line.split(" = ")[0] for line in properties.splitlines() if " = " in line and line[0] != "#"]


def keepers_in(text: str, code: dict[str, str]) -> list[tuple[str, str]]:
    """Each kind of promise, and how it is kept: "kept", "lost" when the source does not have the word, or the word that
    stands in place of a source."""
    found = []
    for line in text.splitlines():
        if not line or line[0] == "#":
            continue
        kind, *how = re.split(r"  +", line)
        kind, name = kind.rsplit(" ", 1)
        if "/" in how[0]:
            word = (how + [name])[1]
            how = ["kept" if re.search(rf"\b{re.escape(word)}\b", code.get(how[0], "")) else "lost"]
        numbers = re.fullmatch(r"(\d+)-(\d+)", name)
        names = range(int(numbers[1]), int(numbers[2]) + 1) if numbers else [name]
        found += [(f"{kind} {name}", how[0]) for name in names]
    return found


def sources(root: Path, folders: tuple[str, ...]) -> dict[str, str]:
    files = sorted(path for folder in folders for path in (root / folder).rglob("*") if path.suffix in (".h", ".cpp"))
    return {path.relative_to(root).as_posix(): COMMENT.sub("", path.read_text(encoding="utf-8")) for path in files}


def rows(root: Path, names_in) -> str:
    """A line of C++ for each name, with the file where it stands."""
    return "".join(f'    {{"{path}", "{name}"}},\n' for path, code in sources(root, FOLDERS).items()
                   for name in dict.fromkeys(names_in(code)))


def main(root: Path, output: Path) -> None:
    keys = keys_in((root / LANGUAGE).read_text(encoding="utf-8"))
    code = sources(root, READERS)
    left = unnamed(keys, "\n".join(code.values()))
    keepers = keepers_in((root / KEEPERS).read_text(encoding="utf-8"), code)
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
// Texts that no code names.
inline const std::vector<std::string_view> OtherTexts = {{
{"".join(f'    "{key}",' + chr(10) for key in left)}}};
struct Keeper {{
    std::string_view Kind;
    std::string_view How;
}};
inline const std::vector<Keeper> Keepers = {{
{"".join(f'    {{"{kind}", "{how}"}},' + chr(10) for kind, how in keepers)}}};
"""
    if not output.is_file() or output.read_text(encoding="utf-8") != content:
        output.parent.mkdir(parents=True, exist_ok=True)
        output.write_text(content, encoding="utf-8")


if __name__ == "__main__":
    main(Path(sys.argv[1]), Path(sys.argv[2]))
