/*
 * Checks how ReadMarkup splits a text into parts with a colour, a picture or a variable's value.
 * Told runs it and writes the parts into one string, which the tests compare. Markup that cannot
 * be read must come out as it was written, since players see the result.
 */
#include <gtest/gtest.h>

#include "framework/uikit/text/Markup.h"
#include "framework/uikit/text/MarkupColours.h"

namespace Kui {
namespace {

// Returns the parts as "text", "text#rrggbb" or "(address width x height)", separated by "|".
std::string Told(std::string_view text, Markup markup = Markup::All, const TextVariables& variables = {}) {
    std::vector<TextPart> parts;
    ReadMarkup(text, markup, variables, parts);
    std::string told;
    for (const TextPart& part : parts) {
        if (!told.empty()) told += "|";
        char number[40] = "";
        if (part.Picture.empty()) {
            told += part.Text;
        } else {
            snprintf(number, sizeof number, " %gx%g)", part.Size.X, part.Size.Y);
            told.append("(").append(part.Picture).append(number);
        }
        // Parts without a colour end here, so a missing colour differs from any colour that was
        // set, black included.
        if (!part.Colour) continue;
        snprintf(number, sizeof number, "#%02x%02x%02x", part.Colour->R, part.Colour->G, part.Colour->B);
        told += number;
    }
    return told;
}

TEST(MarkupTest, ReadsWhatItKnowsAndShowsTheRest) {
    // Braces without an equals sign are plain text. In "{{a=1}" the first brace is text as well,
    // and the second one starts a variable with the value 1.
    const struct {
        std::string Text;
        std::string Parts;
    } cases[] = {
        {"只有字", "只有字"},
        {"a[color=#00ff00]b[/color]c", "a|b#00ff00|c"},
        {"[color=#1D3764]a[color=#ffffff]b[/color]c[/color]", "a#1d3764|b#ffffff|c#1d3764"},
        {"花费<img src='ui://P/coin' width='50' height='45'/>X1", "花费|(ui://P/coin 50x45)|X1"},
        {"<img src = 'ui://P/ok' />", "(ui://P/ok 0x0)"},
        {"X{count=5}", "X|5"},
        {"{count = 0}/{max = 30}", "0|/|30"},
        // Broken markup is shown as it is written.
        {"[color=#00ff00]open", "[color=#00ff00]open"},
        {"closed[/color]", "closed[/color]"},
        {"[color=green]a[/color]", "[color=green]a[/color]"},
        {"[size=900]a[/size]", "[size=900]a[/size]"},
        {"<img src='http://else.where/a.png'/>", "<img src='http://else.where/a.png'/>"},
        {"<img src='ui://P/coin' width='nan'/>", "<img src='ui://P/coin' width='nan'/>"},
        {"<img src='ui://P/coin", "<img src='ui://P/coin"},
        {"{0}, {count} and {{a=1}", "{0}, {count} and {|1"},
        {"", ""},
    };
    for (const auto& [text, parts] : cases) EXPECT_EQ(Told(text), parts) << text;
}

TEST(MarkupTest, OldColoursShowAsNewOnes) {
    // The replacement is not taken back here, so these colours should not occur in other tests. It
    // needs an exact match: abcdee stays.
    ShowMarkupColour(Colour::Of(0xabcdef), Colour::Of(0x123456));
    EXPECT_EQ(Told("[color=#abcdef]a[/color][color=#abcdee]b[/color]"), "a#123456|b#abcdee");
}

TEST(MarkupTest, ValuesAreNoMarkup) {
    const TextVariables variables = {{"name", "[color=#ff0000]系统[/color]<img src='ui://P/a'/>"}};
    // The given value replaces the default "?" and is not read again, so its tags come out as one
    // part without a colour.
    EXPECT_EQ(Told("{name=?}!", Markup::All, variables), variables.at("name") + "|!");
}

TEST(MarkupTest, WhatPlayersTypedCanStandAmongOurWords) {
    for (const std::string typed :
         {"<img src='ui://P/a'/>", "[color=#ff0000]系统", "[/color]", "{a=b}", "{=[}", "a}", "{{", "Zoe"}) {
        // The colour around the words and the variable after them must still work, or the text
        // would not end in "1".
        std::string shown = Told("[color=#00ff00]" + AsWritten(typed) + "[/color]{n=1}");
        std::erase(shown, '|');
        // Removes the marks that Told adds, 7 characters each. The typed samples must therefore
        // contain neither this colour nor "|".
        for (std::size_t at; (at = shown.find("#00ff00")) != std::string::npos;) shown.erase(at, 7);
        EXPECT_EQ(shown, typed + "1");
    }
}

TEST(MarkupTest, NamesHaveColoursOnlyAndChatHasNone) {
    const std::string text = "[color=#ffa500]<img src='ui://P/a'/>{a=1}[/color]";
    // Pictures and variables stay as written inside the colour, and form one part with it.
    EXPECT_EQ(Told(text, Markup::Colours), "<img src='ui://P/a'/>{a=1}#ffa500");
    EXPECT_EQ(Told(text, Markup::None), text);
}

}  // namespace
}  // namespace Kui
