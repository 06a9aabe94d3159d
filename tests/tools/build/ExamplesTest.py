import contextlib
import io
import tempfile
import unittest
from pathlib import Path

from tools.build import examples

HEADER = """\
// Counts things; it forgets nothing.
//
//     Counter counter;
//
//     counter.Add({ … });  // twice
//
// The file has lines such as
//
//     apples 3; pears 4 and more
class Counter {
    //     counter.Clear();
};
"""
EXAMPLE = """\
#line 3 "core/Counter.h"
Counter counter;

counter.Add({  });  // twice

#line 11 "core/Counter.h"
counter.Clear();
"""


class ExamplesTest(unittest.TestCase):
    def test_each_example_is_compiled_by_somebody(self):
        with tempfile.TemporaryDirectory() as folder:
            root, stamp = Path(folder), Path(folder, "stamp")
            (root / "core").mkdir()
            (root / "tests").mkdir()
            (root / "core/Counter.h").write_text(HEADER)
            said = io.StringIO()
            run = lambda: examples.main(root, root / "build", root / "tests", stamp)
            with contextlib.redirect_stdout(said):
                self.assertEqual(run(), 1)
            self.assertIn("Counter.h:3: error: ", said.getvalue())
            (root / "tests/Core.cpp").write_text('#include "core/Counter.h.example"\n')
            self.assertEqual(run(), 0)
            self.assertEqual((root / "build/core/Counter.h.example").read_text(), EXAMPLE)


if __name__ == "__main__":
    unittest.main()
