#!/usr/bin/env python3
"""Says which sources of each library are compiled as one, so that the headers that they share are read once.

    together.py LIBRARIES BATCHES

A line of LIBRARIES is "target size source…", with paths from the root, in which this runs. BATCHES becomes a script for
CMake, which puts at most `size` sources into one batch. Sources of one batch see each other's helpers, so none of them
has a helper with a name that another one uses, and none takes a name from another namespace than the others do. Each
opens the namespaces that those before it have opened, and maybe more. What BATCHES said before stays as it was as far as
possible, so that a new file compiles one batch. BATCHES.d tells ninja after a change of which sources to ask again.
"""

import re
import sys
from pathlib import Path

ASIDE = re.compile(r'''//[^\n]* | /\*.*?\*/ | R"(?P<end>[^(\s]*)\(.*?\)(?P=end)" | "(?:[^"\\\n]|\\.)*"
                       | (?<![0-9A-Fa-f])'(?:[^'\\\n]|\\.)+' ''', re.DOTALL | re.VERBOSE)
TOKEN = re.compile(r"\#(?:[^\n]*\\\n)*[^\n]* | [A-Za-z_]\w* | :: | -> | \d[\w.']* | \S", re.VERBOSE)
MACRO = re.compile(r"#\s*define\s+(\w+)")
BATCH = re.compile(r"^house_together\((\S+) \d+ (.+)\)$", re.MULTILINE)


def helper_of(declaration, in_nameless):
    """The name that a declaration outside of classes and functions keeps for its own file, or None."""
    if not declaration or declaration[0] == "using" and "=" not in declaration:
        return None
    if not in_nameless and declaration[0] not in ("const", "using") and not {"static", "constexpr"} & set(declaration):
        return None
    words, depth = [], 0  # all up to its arguments or value, except attributes and the arguments of templates
    for word in declaration:
        if depth == 0 and word in ("(", "="):
            break
        depth += (word in "<[") - (word in ">]")
        if depth == 0 and word[0].isidentifier() and word != "template":
            words.append(word)
    if words and words[0] in ("class", "struct", "union", "enum", "using"):
        return next((word for word in words[1:] if word not in ("class", "struct")), None)
    return words[-1] if words else None


def is_plain_enum(declaration):
    """Whether its members can be named without the name of the enumeration."""
    return declaration[:1] == ["enum"] and declaration[1:2] not in (["class"], ["struct"])


def names_in(source):
    """The names of a file's own helpers, all that it uses without saying of what, the namespaces that it opens, and the
    full names in its using-declarations, by their last words."""
    text = ASIDE.sub(lambda match: " " if match[0][0] == "/" else '""', source.read_text(encoding="utf-8"))
    helpers, used, opened, taken = set(), set(), set(), {}
    scopes = []  # True for a nameless namespace, False for another one, "enum" for a plain enum, None for anything else
    declaration, before = [], ""
    for token in TOKEN.findall(text):
        if token[0] == "#":
            helpers.update(MACRO.findall(token))
            continue
        if before not in (".", "->", "::"):
            used.add(token)
        scope = scopes[-1] if scopes else False
        if scope == "enum" and before in ("{", ",") and token != "}":
            helpers.add(token)
        before = token
        if token == "}":
            if scopes:
                scopes.pop()
            declaration = []
        elif scope in (None, "enum"):
            if token == "{":
                scopes.append(None)
        elif token in ("{", ";"):
            if declaration[:2] == ["using", "namespace"]:
                opened.add("".join(declaration[2:]))
            elif declaration[:1] == ["using"] and not {"=", "enum"} & set(declaration):
                taken[declaration[-1]] = "".join(declaration[1:]).removeprefix("::")
            is_namespace = token == "{" and "namespace" in declaration
            if not is_namespace:
                helpers.add(helper_of(declaration, scope))
            if token == "{":
                scopes.append((scope or declaration[-1] == "namespace") if is_namespace else
                              "enum" if scope and is_plain_enum(declaration) else None)
            declaration = []
        else:
            declaration.append(token)
    return helpers - {None}, used, opened, taken


class Batch:
    def __init__(self):
        self.helpers, self.used, self.taken = set(), set(), {}
        self.opened = {}  # by each source

    @property
    def sources(self):
        return sorted(self.opened, key=lambda source: len(self.opened[source]))

    def takes(self, names, size):
        helpers, used, opened, taken = names
        return (len(self.opened) < size and all(opened <= other or other <= opened for other in self.opened.values())
                and not (helpers & self.used or used & self.helpers)
                and all(self.taken.get(name, full) == full for name, full in taken.items()))

    def add(self, source, names):
        self.opened[source] = names[2]
        self.helpers |= names[0]
        self.used |= names[1]
        self.taken |= names[3]


def batches_of(sources, size, former):
    names = {source: names_in(Path(source)) for source in sources}
    batches, left = [], dict.fromkeys(sources)
    for one in former:
        batches.append(Batch())
        for source in one:
            if source in left and batches[-1].takes(names[source], size):
                batches[-1].add(source, names[source])
                del left[source]
    for source in left:
        batch = next((one for one in batches if one.takes(names[source], size)), None)
        if batch is None:
            batch = Batch()
            batches.append(batch)
        batch.add(source, names[source])
    return [batch.sources for batch in batches if batch.sources]


def main(libraries, output):
    checked = output.with_suffix(".checked")
    last = checked.stat().st_mtime_ns if checked.exists() and output.exists() else 0
    before = output.read_text() if output.exists() else ""
    former = {}
    for target, sources in BATCH.findall(before):
        former.setdefault(target, []).append(sources.split(" "))
    checked.touch()
    lines, watched = [], []
    for line in libraries.read_text().splitlines():
        target, size, *listed = line.split(" ")
        sources = [source for source in listed if Path(source).exists()]  # one may be gone since CMake ran
        batches = former.get(target, [])
        if int(size) > 1 and all(len(batch) == 1 for batch in batches):
            batches = []  # so that sources come together again when HOUSE_BATCH was 1 for a while
        if (any(len(batch) > int(size) for batch in batches)
                or sorted(sources) != sorted(source for batch in batches for source in batch)
                or any(Path(source).stat().st_mtime_ns > last for source in sources)):
            batches = batches_of(sources, int(size), batches)
        if int(size) > 1:
            watched += [str(Path(source).absolute()).replace(" ", "\\ ") for source in sources]
        lines += [f"house_together({target} {number} {' '.join(batch)})" for number, batch in enumerate(batches)]
    text = "\n".join(lines) + "\n"
    if text != before:
        output.write_text(text)  # which makes CMake run again
    Path(f"{output}.d").write_text(f"{output}: {' '.join(watched)}\n")


if __name__ == "__main__":
    main(Path(sys.argv[1]), Path(sys.argv[2]))
