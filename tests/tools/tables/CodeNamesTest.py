import unittest

from tools.tables.codenames import pictures_in, texts_in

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


if __name__ == "__main__":
    unittest.main()
