"""Writes the sources of shaders into a C++ file: embed.py OUTPUT FILE..."""

import sys
from pathlib import Path

output, *files = map(Path, sys.argv[1:])
entries = "".join(f'    {{"{file.name}", R"glsl({file.read_text()})glsl"}},\n' for file in files)
output.parent.mkdir(parents=True, exist_ok=True)
output.write_text(f"""#include "platform/render/ShaderTexts.h"

namespace Render {{

std::span<const ShaderText> ShaderTexts() {{
    static constexpr ShaderText texts[] = {{
{entries}    }};
    return texts;
}}

}}  // namespace Render
""")
