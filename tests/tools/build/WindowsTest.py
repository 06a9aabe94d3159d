import os
import tempfile
import unittest
from pathlib import Path

from tools.build.windows import enum_header, write_tags

SHOP_AND_MAIL = [("Shop", 3), ("Email", 41)]


class WindowsTest(unittest.TestCase):
    # What was compiled with a number that has changed since would open another window.
    def test_only_new_tags_leave_the_time_of_the_header(self):
        with tempfile.TemporaryDirectory() as folder:
            header = Path(folder) / "UITag.h"
            for tags, keeps_time in (([*SHOP_AND_MAIL, ("Chat", 42)], True), ([("Shop", 3)], False),
                                     ([("Shop", 33), ("Email", 41)], False), (SHOP_AND_MAIL, True)):
                with self.subTest(tags):
                    write_tags(header, enum_header("UITag", SHOP_AND_MAIL))
                    os.utime(header, (0, 0))
                    write_tags(header, enum_header("UITag", tags))
                    self.assertEqual(header.stat().st_mtime == 0, keeps_time)
                    self.assertEqual(header.read_text(), enum_header("UITag", tags))


if __name__ == "__main__":
    unittest.main()
