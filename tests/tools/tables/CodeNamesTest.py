import unittest

from tools.tables.codenames import keepers_in, keys_in, pictures_in, texts_in, unnamed

TEXTS = [
    ('Lang("hat")', ["hat"]),
    ('Lang(isOn ? "on" : "off") + "no text"', ["on", "off"]),
    ('tips.ShowTipDialog("ask", Lang("really (yes)?"), [] { Log().Info("asked"); });', ["ask", "really (yes)?"]),
    ('Lang("{0} of {1}"), "no text"', ["{0} of {1}"]),
    ("Lang(row->Name)", []),
    ("Fire(EventConstants::OnExit);", []),
]
PICTURES = [
    ('GetItemUrl(UITag::Login, "shore")', ["LoginPackage/shore"]),
    ('GetItemUrl(UITag::Common, "icon_bg" + std::to_string(quality))', []),
    ('Create("ui://HUDPackage/exp_bar")', ["HUDPackage/exp_bar"]),
    ('"ui://CommonPackage/common_icon_bg" + quality', []),
    ('{Lang("mine"), "tab_icon_sj_zy"}', ["CommonPackage/tab_icon_sj_zy"]),
]


class CodeNamesTest(unittest.TestCase):
    def test_finds_what_the_code_names(self):
        for find, cases in ((texts_in, TEXTS), (pictures_in, PICTURES)):
            for code, names in cases:
                with self.subTest(code):
                    self.assertEqual(find(code), names)

    def test_finds_texts_that_no_code_names(self):
        keys = keys_in("# Hats.\nhat = Hat\nhat_red = Red hat\n\nday_1 = a\nband = Band = 3\n{0} of {1} = {0} of {1}\n")
        self.assertEqual(keys, ["hat", "hat_red", "day_1", "band", "{0} of {1}"])
        self.assertEqual(unnamed(keys, 'Lang("{0} of {1}", Format("hat")) + Text("day_" + number)'), ["hat_red", "band"])

    def test_finds_who_keeps_what(self):
        code = {"gate/Hats.cpp": 'if (type == kHat) Add("hats");'}
        lines = "\n".join(("# Hats.", "", "item 3-4  gate/Hats.cpp  kHat", "flag hats    gate/Hats.cpp",
                           "item 5  gate/Hats.cpp  Hat", "item 6  gate/Gone.cpp  kHat", "item 7  old"))
        self.assertEqual(keepers_in(lines, code), [("item 3", "kept"), ("item 4", "kept"), ("flag hats", "kept"),
                                                   ("item 5", "lost"), ("item 6", "lost"), ("item 7", "old")])


if __name__ == "__main__":
    unittest.main()
