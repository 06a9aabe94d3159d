import tempfile
import unittest
from pathlib import Path

from tools.build import floors

LIBRARIES = """\
platform/ground platform_ground
framework/core framework_core platform_ground
framework/io framework_io framework_core
app/play play framework_core
"""
CORE_DOES_NOT_USE_IO = "framework/core does not use framework/io"
# A file, the header that it includes, and the error that this gives.
CASES = [
    ("framework/core/A.cpp", '"framework/core/base/Own.h"', None),
    ("framework/core/A.cpp", '"platform/ground/Low.h"', None),
    ("framework/io/A.cpp", '"platform/ground/Low.h"', None),
    ("framework/io/A.cpp", '"framework/core/Made.schema.h"', None),
    ("framework/core/A.cpp", "<vector>", None),
    ("framework/core/A.cpp", '"framework/io/High.h"', CORE_DOES_NOT_USE_IO),
    ("framework/core/A.cpp", "<framework/io/High.h>", CORE_DOES_NOT_USE_IO),
    ("app/play/A.cpp", '"framework/io/High.h"', "app/play does not use framework/io"),
    ("framework/core/base/A.h", '"Own.h"', "includes are written from the root"),
    ("tests/framework/core/base/A.cpp", '"framework/core/base/Own.h"', None),
    ("tests/framework/io/A.cpp", '"tests/framework/core/Help.h"', None),
    ("tests/framework/core/A.cpp", '"framework/io/High.h"', CORE_DOES_NOT_USE_IO),
    ("framework/core/A.cpp", '"tests/framework/core/Help.h"', "tests/ is not for use from elsewhere"),
]


class FloorsTest(unittest.TestCase):
    def faults(self, file, text):
        """The errors in a tree that has these headers and the given file."""
        with tempfile.TemporaryDirectory() as folder:
            root, generated = Path(folder, "root"), Path(folder, "generated")
            files = {root / path: "" for path in (
                "platform/ground/Low.h", "framework/core/base/Own.h", "framework/io/High.h",
                "tests/framework/core/Help.h")}
            for path, content in {**files, generated / "framework/core/Made.schema.h": "", root / file: text}.items():
                path.parent.mkdir(parents=True, exist_ok=True)
                path.write_text(content)
            found = floors.faults(root, generated, floors.read_libraries(LIBRARIES))
            return [fault.replace(f"{root}/", "") for fault in found]

    def test_includes(self):
        for file, include, reason in CASES:
            with self.subTest(file=file, include=include):
                expected = [f'{file}:3: error: "{include[1:-1]}": {reason}'] if reason else []
                self.assertEqual(self.faults(file, f"// What it is for.\n\n#include {include}\n"), expected)

    def test_a_source_that_nobody_builds(self):
        self.assertEqual(self.faults("framework/lost/A.cpp", ""),
                         ["framework/lost/A.cpp:1: error: no library or program builds this file"])


if __name__ == "__main__":
    unittest.main()
