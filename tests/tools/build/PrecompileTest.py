import tempfile
import unittest
from pathlib import Path

from tools.build.precompile import headers_in


class PrecompileTest(unittest.TestCase):
    # With a header that it overlooks, a change to it would go on with what was compiled before.
    def test_finds_all_headers_of_a_folder_with_a_blank(self):
        root = Path(tempfile.gettempdir()).resolve() / "Anna's games"
        place = str(root).replace(" ", "\\ ")
        dependencies = f"a.o: /usr/include/stdc-predef.h \\\n  {place}/base/A.h {place}/app/B.h \\\n  {place}/made/C.h\n"
        self.assertEqual([path.name for path in headers_in(dependencies, root)], ["B.h", "A.h", "C.h"])


if __name__ == "__main__":
    unittest.main()
