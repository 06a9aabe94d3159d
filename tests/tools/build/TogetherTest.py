import contextlib
import subprocess
import sys
import tempfile
import unittest
from pathlib import Path

from tools.build import together

# Two sources cannot be compiled as one when one has a helper with a name that the other uses, or when both take a name
# from different namespaces.
HELPER = "using Far::Thing; namespace Game { namespace { struct Row { int Get() const; }; const char* Name(int i); } }"
CLASHES = [
    "namespace Game { namespace { float Name = 1; } }",
    "namespace Game { int F() { return Name(2); } }",
    "namespace Game { static Row Make(); }",
    "namespace { enum Kind { First, i }; }",
    "namespace { [[noreturn]] void Row(); }",
    "#define Row 5",
    "using Near::Thing;",
]
FITS = [
    "using ::Far::Thing;",
    "namespace Game { int F(const Other& other) { return other.Name() + other->Get(); } }",
    'namespace Game { const char* F() { return "Row"; } }  // Name',
    "void Other::Name() { }",
    "namespace { enum Kind { First, Second, }; }",
    "namespace { [[noreturn]] void Fail(); template <> int Read<int[3]>(); }",
]


class TogetherTest(unittest.TestCase):
    def setUp(self):
        folder = self.enterContext(tempfile.TemporaryDirectory())
        self.enterContext(contextlib.chdir(folder))

    def batches(self, size, *sources):
        Path("libraries").write_text(f"game {size} {' '.join(sources)}\n")
        together.main(Path("libraries"), Path("batches.cmake"))
        return [sources for _, sources in together.BATCH.findall(Path("batches.cmake").read_text())]

    def test_names_of_helpers_do_not_meet(self):
        Path("a.cpp").write_text(HELPER)
        for text in CLASHES + FITS:
            Path("b.cpp").write_text(text)
            Path("batches.cmake").unlink(missing_ok=True)
            with self.subTest(text):
                self.assertEqual(self.batches(9, "a.cpp", "b.cpp"),
                                 ["a.cpp", "b.cpp"] if text in CLASHES else ["a.cpp b.cpp"])

    def test_no_source_sees_a_namespace_that_it_does_not_open(self):
        for name, text in {"a": "using namespace Far;", "b": "", "c": "using namespace Near;",
                           "d": "using namespace Near; using namespace Far;"}.items():
            Path(f"{name}.cpp").write_text(text)
        self.assertEqual(self.batches(9, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["b.cpp a.cpp d.cpp", "c.cpp"])

    def test_a_change_moves_as_little_as_possible(self):
        for name in "abcd":
            Path(f"{name}.cpp").write_text(f"int {name.upper()}();")
        self.assertEqual(self.batches(2, "b.cpp", "c.cpp", "d.cpp"), ["b.cpp c.cpp", "d.cpp"])
        self.assertIn(str(Path("d.cpp").absolute()), Path("batches.cmake.d").read_text(), "ninja asks again for it")
        self.assertEqual(self.batches(2, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["b.cpp c.cpp", "d.cpp a.cpp"])
        Path("c.cpp").write_text("namespace { int Helper; }")
        self.assertEqual(self.batches(2, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["b.cpp c.cpp", "d.cpp a.cpp"])
        Path("b.cpp").write_text("int F() { return Helper; }")
        self.assertEqual(self.batches(2, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["b.cpp", "d.cpp a.cpp", "c.cpp"])
        self.assertEqual(self.batches(1, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["b.cpp", "d.cpp", "c.cpp", "a.cpp"])
        self.assertEqual(self.batches(2, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["a.cpp b.cpp", "c.cpp d.cpp"])
        Path("d.cpp").unlink()
        self.assertEqual(self.batches(2, "a.cpp", "b.cpp", "c.cpp", "d.cpp"), ["a.cpp b.cpp", "c.cpp"])

    def test_a_machine_in_another_encoding_reads_the_same(self):
        Path("a.cpp").write_text("// 你好", encoding="utf-8")
        Path("libraries").write_text("game 2 a.cpp\n")
        subprocess.run([sys.executable, together.__file__, "libraries", "batches.cmake"], check=True,
                       env={"LC_ALL": "C", "PYTHONUTF8": "0", "PYTHONCOERCECLOCALE": "0"})


if __name__ == "__main__":
    unittest.main()
