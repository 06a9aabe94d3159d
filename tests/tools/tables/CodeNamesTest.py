import unittest

from tools.tables.codenames import keys_in, pictures_in, texts_in, unnamed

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
        keys = keys_in("# Hats.\nhat = Hat\nhat_red = Red hat\n\nban_1 = a\nband = Band = 3\n{0} of {1} = {0} of {1}\n")
        self.assertEqual(keys, ["hat", "hat_red", "ban_1", "band", "{0} of {1}"])
        self.assertEqual(unnamed(keys, 'Lang("{0} of {1}", Format("hat")) + Text("ban_" + number)'), ["hat_red", "band"])


if __name__ == "__main__":
    unittest.main()
