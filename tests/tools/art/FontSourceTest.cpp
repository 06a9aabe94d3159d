/*
 * Writes small font descriptions to a temporary folder, reads them with ReadFontSource and checks
 * the resulting font or the error message. The tests start from one valid Source and append to it
 * or replace a piece of it, so its line numbers and wording matter to them. They need the
 * Quicksand font installed at the path given there.
 */
#include <gtest/gtest.h>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "platform/fonts/Font.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tools/art/fonts/FontSource.h"

namespace Art {
namespace {

Fonts::FontFile Make(const std::string& source) {
    // The folder goes out of scope on return, so the font must hold its glyphs and terms itself by
    // then.
    const TempFolder folder;
    folder.Write("terms.txt", "These are the terms.\n");
    folder.Write("source.txt", source);
    return ReadFontSource(folder / "source.txt");
}

// The character codes are hexadecimal: 41 is A, and 50-60 includes V, which is 56. B is 42 and
// stays out. A new line in here shifts the line numbers that MistakesNameTheirLine expects.
constexpr const char* Source =
    "licence: terms.txt\n"
    "faces:\n"
    "  - package: fonts-quicksand\n"
    "    file: /usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf\n"
    "    name: Quicksand\n"
    "    growth: 0.03\n"
    "    characters: 41 50-60\n";

TEST(FontSourceTest, KeepsCharactersKerningAndTerms) {
    Fonts::Font font(Make(Source));
    std::vector<Fonts::Letter> letters;
    font.Measure("AVAB", 1, letters);
    // Both letters are an A. Kerning draws the first one closer to the V after it, while the other
    // stands before a B that the font lacks and keeps its full width.
    EXPECT_LT(letters[0].Advance, letters[2].Advance - 0.02f);
    EXPECT_NE(0, letters[1].Glyph.Index);
    EXPECT_EQ(0, letters[3].Glyph.Index);
    EXPECT_NE(std::string::npos, font.Licence().find("Quicksand: Copyright 2011"));
    EXPECT_NE(std::string::npos, font.Licence().find("These are the terms."));
}

TEST(FontSourceTest, OnlyAnOptionalFaceMayBeMissing) {
    // Source ends with its last face and a line break, so this text continues the list. The test
    // then adds "optional" to this same face, which is left out instead of causing an error.
    const std::string other = "  - package: none\n    file: /nowhere\n    name: None\n    characters: 41\n";
    EXPECT_THROW(Make(Source + other), Varnis::FormatException);
    EXPECT_EQ(Make(Source + other + "    optional: yes\n").Faces.size(), 1u);
}

TEST(FontSourceTest, MistakesNameTheirLine) {
    const struct {
        const char* right;
        const char* wrong;
        const char* message;
    } cases[] = {
        {"terms.txt", "none.txt", "source.txt:1: "},
        {"Bold.ttf", "Bald.ttf", "source.txt:3: there is no file"},
        {"name: Quicksand", "name: Slowsand",
         "source.txt:3: the file has no family \"Slowsand\", only: Quicksand"},
        {"growth", "grow", "source.txt:6: a face has no \"grow\""},
        {"50-60", "60-50", "source.txt:7: these are no characters: \"60-50\""},
    };
    for (const auto& [right, wrong, message] : cases) {
        std::string source = Source;
        // Only the first match is replaced, so each piece must be long enough to hit the right
        // place: "Quicksand" alone would change the path instead of the name.
        source.replace(source.find(right), std::string_view(right).size(), wrong);
        try {
            Make(source);
            // Reached only if Make accepts the mistake.
            ADD_FAILURE() << wrong;
        } catch (const Varnis::FormatException& error) {
            EXPECT_NE(std::string_view(error.what()).find(message), std::string_view::npos) << error.what();
        }
    }
}

}  // namespace
}  // namespace Art
