#!/usr/bin/env python3
"""Makes the tags of all windows, their registry and their factories from app/windows.txt, which describes its own form.

    windows.py ROOT OUTPUT

Writes below OUTPUT, and only what has changed:
  app/core/UITag.h       the tags
  app/core/UILayerTag.h  the layers
  app/core/UIRows.cpp    a row for each window
  app/ui/Windows.h       declares what makes each window
  app/game/Windows.cpp   lists these functions
"""

import os
import re
import sys
from dataclasses import dataclass
from pathlib import Path

LAYERS = {"HUD": 0, "Normal": 1, "Floating": 4, "Guid": 5, "Alert": 6}


@dataclass
class Window:
    number: int
    tag: str
    layer: str
    name: str  # of the window's class; empty for a package without a window
    requests: list

    def package(self):
        return f"{self.tag}Package"


def read(path):
    windows = []
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), 1):
        words = line.split("#")[0].split()
        if not words:
            continue
        window = Window(int(words[0]), words[1], *(words[2:4] + ["", ""])[:2], words[4:])
        if window.layer and window.layer not in LAYERS:
            sys.exit(f"{path}:{number}: there is no layer {window.layer}")
        if any(window.number == other.number or window.tag == other.tag for other in windows):
            sys.exit(f"{path}:{number}: {window.tag} or its number stands there twice")
        windows.append(window)
    return windows


def built(root, windows):
    """The names of all window classes. Exits when one has no source, or no component in any of its packages."""
    names = {window.name for window in windows if window.name}
    sources = {path.stem: path for path in (root / "app").rglob("*Wnd.cpp") if path.stem in names}
    components = {name: [f"art/ui/{window.package()}/{name}.txt" for window in windows if window.name == name]
                  for name in sources}
    missing = [f"there is no {name}.cpp below app/" for name in sorted(names - sources.keys())]
    missing += [f"{sources[name].relative_to(root)} has no component {places[0]}"
               for name, places in components.items() if not any((root / place).exists() for place in places)]
    if missing:
        sys.exit("\n".join(missing))
    return sorted(sources)


def enum_header(name, members):
    return f"""// Made of app/windows.txt by tools/build/windows.py.
#pragma once

#include <cstdint>

namespace Quen {{

enum class {name} : std::int32_t {{ {", ".join(f"{member} = {value}" for member, value in members)} }};

}}  // namespace Quen
"""


def rows_source(windows):
    rows = "".join(
        f'        {{UITag::{window.tag}, "{window.tag}", {str(bool(window.layer)).lower()}, '
        f'UILayerTag::{window.layer or "Normal"}, "{window.name}", "{" ".join(window.requests)}"}},\n'
        for window in windows)
    return f"""// Made of app/windows.txt by tools/build/windows.py.
#include "app/core/UIRows.h"

#include "app/core/UITag.h"

namespace Quen {{

std::span<const UIRow> UIRows() {{
    static constexpr UIRow rows[] = {{
{rows}    }};
    return rows;
}}

}}  // namespace Quen
"""


def factories_header(classes):
    functions = "".join(f"Varnis::Ref<UIBaseWnd> Make{name}();\n" for name in classes)
    return f"""// Made of app/windows.txt by tools/build/windows.py.
#pragma once

#include "framework/core/base/Ref.h"

namespace Quen {{

class UIBaseWnd;

{functions}
}}  // namespace Quen
"""


def factories_source(classes):
    rows = "".join(f'        {{"{name}", Make{name}}},\n' for name in classes)
    return f"""// Made of app/windows.txt by tools/build/windows.py.
#include "app/ui/Windows.h"

#include "app/game/AllWindows.h"

namespace Quen {{

const UIFactories& AllWindows() {{
    static const UIFactories all{{
{rows}    }};
    return all;
}}

}}  // namespace Quen
"""


def write(path, text):
    path.parent.mkdir(parents=True, exist_ok=True)
    if not path.exists() or path.read_text(encoding="utf-8") != text:
        path.write_text(text, encoding="utf-8")


def write_tags(path, text):
    """A new tag changes nothing for sources that have done without it. So the header keeps its time when tags have only
    come, and the build compiles none but the sources that were changed to use them."""
    tag = re.compile(r"\w+ = -?\d+")
    if not path.exists() or not {*tag.findall(path.read_text(encoding="utf-8"))} <= {*tag.findall(text)}:
        return write(path, text)
    time = path.stat().st_mtime_ns
    write(path, text)
    os.utime(path, ns=(time, time))


def main(root, output):
    windows = read(root / "app/windows.txt")
    classes = built(root, windows)
    write_tags(output / "app/core/UITag.h", enum_header("UITag", [(window.tag, window.number) for window in windows]))
    write(output / "app/core/UILayerTag.h", enum_header("UILayerTag", LAYERS.items()))
    write(output / "app/core/UIRows.cpp", rows_source(windows))
    write(output / "app/ui/Windows.h", factories_header(classes))
    write(output / "app/game/Windows.cpp", factories_source(classes))


if __name__ == "__main__":
    main(Path(sys.argv[1]), Path(sys.argv[2]))
