import unittest

from tools.build import tests

GOOD = "[ RUN      ] A.B\n[       OK ] A.B (0 ms)\n"
# The output of a program, how it ended, and the expected result: passed, skipped, failed.
CASES = [
    (GOOD, None, (1, 0, [])),
    (GOOD + "[  SKIPPED ] A.C (0 ms)\n[  SKIPPED ] A.C\n", None, (1, 1, [])),
    (GOOD + "[  FAILED  ] P/A.C/1, where GetParam() = 2 (3 ms)\n[  FAILED  ] P/A.C/1, where GetParam() = 2\n",
     "ended with exit code 1", (1, 0, ["P/A.C/1"])),
    (GOOD, "ended with exit code 1", (1, 0, ["A.B: the program ended with exit code 1"])),
    (GOOD + "[ RUN      ] A.C\n", "ended with exit code -11", (1, 0, ["A.C: the program ended with exit code -11"])),
    ("", "ended with exit code 127", (0, 0, ["name: the program ended with exit code 127"])),
    ("[  PASSED  ] 0 tests.\n", None, (0, 0, ["name: no test ran"])),
    ("test_a (__main__.T.test_a) ... ok\ntest_b (__main__.T.test_b) ... FAIL\n\nFAIL: test_b (__main__.T.test_b)\n",
     "ended with exit code 1", (1, 0, ["test_b"])),
]


class TestsTest(unittest.TestCase):
    def test_results(self):
        for output, ending, expected in CASES:
            with self.subTest(output=output, ending=ending):
                result = tests.judge("name", output, ending)
                self.assertEqual((result.passed, result.skipped, result.failed), expected)

    def test_reasons(self):
        output = (GOOD + "noise\na.cpp:12: Failure\nValue of: x\n  Actual: false\n[  FAILED  ] A.C (3 ms)\n"
                  "noise\nSUMMARY: AddressSanitizer: use after free\n")
        self.assertEqual(tests.judge("name", output, "ended with exit code 1").reasons,
                         ["a.cpp:12: Failure", "Value of: x", "  Actual: false",
                          "SUMMARY: AddressSanitizer: use after free"])


if __name__ == "__main__":
    unittest.main()
