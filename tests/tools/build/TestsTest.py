import contextlib
import io
import os
import select
import tempfile
import unittest
from pathlib import Path
from unittest import mock

from tools.build import tests

GOOD = "[ RUN      ] A.B\n[       OK ] A.B (0 ms)\n"
BAD = "[ RUN      ] A.C\n[  FAILED  ] A.C (3 ms)\n"
END = "[==========] 2 tests from 1 test suite ran. (3 ms total)\n"
GOOD_EXIT, BAD_EXIT, CRASH = (f"ended with exit code {code}" for code in (0, 1, -11))
# The output of a program, how it ended, and the expected result: passed, skipped, failed.
CASES = [
    (GOOD + END, GOOD_EXIT, (1, 0, [])),
    (GOOD + "[  SKIPPED ] A.C (0 ms)\n" + END + "[  SKIPPED ] A.C\n", GOOD_EXIT, (1, 1, [])),
    (GOOD + "[  FAILED  ] P/A.C/1, where GetParam() = 2 (3 ms)\n" + END +
     "[  FAILED  ] P/A.C/1, where GetParam() = 2\n", BAD_EXIT, (1, 0, ["P/A.C/1"])),
    (GOOD + END, BAD_EXIT, (1, 0, ["A.B: the program ended with exit code 1"])),
    (GOOD, GOOD_EXIT, (1, 0, ["A.B: the program ended with exit code 0, and no test behind this one ran"])),
    (BAD + "[ RUN      ] A.D\n", CRASH,
     (0, 0, ["A.C", "A.D: the program ended with exit code -11, and no test behind this one ran"])),
    (BAD + END, CRASH, (0, 0, ["A.C", "A.C: the program ended with exit code -11"])),
    ("[==========] 0 tests from 0 test suites ran. (0 ms total)\n", GOOD_EXIT, (0, 0, ["name: no test ran"])),
    ("test_a (__main__.T.test_a) ... ok\ntest_b (__main__.T.test_b) ... FAIL\n\nFAIL: test_b (__main__.T.test_b)\n"
     "Ran 2 tests in 0.001s\n", BAD_EXIT, (1, 0, ["test_b"])),
]


def program(script, time_limit=60):
    return tests.Program("release", "test_a", "tests/tools/build", ["sh", "-c", script], [], time_limit)


class TestsTest(unittest.TestCase):
    def test_results(self):
        for output, ending, expected in CASES:
            with self.subTest(output=output, ending=ending):
                result = tests.judge("name", output, ending)
                self.assertEqual((result.passed, result.skipped, result.failed), expected)

    def test_reasons(self):
        output = (GOOD + "noise\na.cpp:12: Failure\nValue of: x\n  Actual: false\n[  FAILED  ] A.C (3 ms)\n"
                  "noise\nSUMMARY: AddressSanitizer: use after free\n")
        self.assertEqual(tests.judge("name", output, BAD_EXIT).reasons,
                         ["a.cpp:12: Failure", "Value of: x", "  Actual: false",
                          "SUMMARY: AddressSanitizer: use after free"])

    def run_all(self, script):
        """Runs a test program that is this shell script. Returns its result, the exit code and the last lines."""
        with contextlib.redirect_stdout(io.StringIO()):
            result, = tests.run_all([program(script)], [])
        with contextlib.redirect_stdout(io.StringIO()) as output:
            code = tests.report([result])
        return result, code, output.getvalue()

    def test_second_run(self):
        with tempfile.TemporaryDirectory() as folder, mock.patch.object(tests, "STAMPS", Path(folder, "passed")):
            bad = f"printf '{BAD}{END}'; exit 1"
            result, code, _ = self.run_all(bad)
            self.assertEqual((result.failed, code), (["A.C"], 1))

            by_chance = f"mkdir {folder}/first && {{ {bad}; }}; printf '{GOOD}{END}'"
            for is_unchanged in (False, True):
                result, code, output = self.run_all(by_chance)
                self.assertEqual((result.passed, result.failed, result.unchanged, code), (1, [], is_unchanged, 0))
                self.assertIn("fails by chance, and has to be mended: A.C\n", output)

    def test_what_a_sanitizer_finds_is_no_chance(self):
        # More lines than are kept tell why the tests failed.
        reasons = "a.cpp:12: Failure\\nValue of: x\\n" * tests.REASON_LINES
        bad = f"printf '{BAD}{reasons}{END}SUMMARY: ThreadSanitizer: data race a.cpp:7 in A\\n'; exit 66"
        with tempfile.TemporaryDirectory() as folder, mock.patch.object(tests, "STAMPS", Path(folder, "passed")):
            result, code, _ = self.run_all(f"mkdir {folder}/first && {{ {bad}; }}; printf '{GOOD}{END}'")
            self.assertEqual((result.failed, result.by_chance, code),
                             (["A.C", "A.C: the program ended with exit code 66"], [], 1))
            self.assertFalse(tests.STAMPS.exists(), "it would not run again")

    def test_end(self):
        self.assertEqual(tests.execute(program("sleep 1000", 0.1), []), ("", "did not end within 0.1 seconds"))
        # What a program leaves behind neither delays it nor goes on.
        with tempfile.TemporaryDirectory() as folder:
            pipe = f"{folder}/pipe"
            os.mkfifo(pipe)
            with open(os.open(pipe, os.O_RDONLY | os.O_NONBLOCK), "rb") as left:
                self.assertEqual(tests.execute(program(f"exec 3>{pipe}; sleep 1000 & echo a"), []), ("a\n", GOOD_EXIT))
                self.assertTrue(select.select([left], [], [], 30)[0])


if __name__ == "__main__":
    unittest.main()
