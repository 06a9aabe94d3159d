/*
 * Checks how attributed text shares, joins and copies the attributes of its letters, and how
 * markup is decoded into such text. Many tests turn a text into one string with Runs, so a change
 * in where a run ends, or in its colour, size or link, shows in a single comparison. The last two
 * tests look at the memory that inherited values take and at pictures that replace letters.
 */
#include <gtest/gtest.h>

#include "framework/gui/text/AttributedStringDecoder.h"
#include "framework/gui/text/TextDrawableFactory.h"
#include "framework/reflect/text/Parser.h"
#include "tests/framework/gui/PlainDriver.h"

namespace Varnis::GUI::RichText {
namespace {

using Display::Color;
using Display::FontStyle;

// Sets nothing but the size. The colour stays at zero, which Runs prints as 00000000.
Ref<TextAttribute> Sized(float size) {
    return MakeRef<TextAttribute>(TextAttribute{.fontSize = size});
}

// Returns each run with its colour and size, such as "Hi/FF0000FF,20 ", and with its link if it has one.
std::string Runs(const AttributedString& text) {
    std::string runs;
    text.ForEachAttributesText([&](int start, int count, const Ref<TextAttribute>& ta) {
        runs += text.Substring(start, count) + "/" + ta->fontColor.ToHexRGBA(false) + "," +
                std::to_string(static_cast<int>(ta->fontSize)) +
                (ta->link.IsNullOrEmpty() ? "" : "," + ta->link.Str()) + " ";
    });
    return runs;
}

TEST(AttributedStringTest, LettersShareWhatTheyCameWith) {
    const auto big = Sized(20);
    AttributedString text("a😀b", big);
    // The emoji is a surrogate pair and counts as two letters, so the length is 1 + 2 + 1.
    EXPECT_EQ(4, text.Length());
    text.Append("c");
    EXPECT_EQ(big, text.GetAttribute(4));
    // With false, the shared attribute itself is changed, so letters outside the range get the
    // link too.
    text.AddAttribute({.link = "x"}, 0, 2, false);
    EXPECT_EQ("xx", big->link) << "once for each letter";
    EXPECT_EQ("xx", text.GetAttribute(4)->link);

    // The text has 5 letters, so a range of 6 is refused and changes nothing.
    EXPECT_FALSE(text.SetAttribute(0, 6, Sized(5)));
    EXPECT_TRUE(text.SetAttribute(3, 1, Sized(5)));
    EXPECT_EQ("a😀/00000000,20,xx b/00000000,5 c/00000000,20,xx ", Runs(text));
    AttributedString clone = text.Clone();
    EXPECT_TRUE(clone == text);
    // With true, the letter gets a changed attribute of its own. The clone then differs, and the
    // shared one still has size 20.
    clone.AddAttribute({.fontSize = 7}, 0, 1, true);
    EXPECT_FALSE(clone == text);
    EXPECT_EQ(20, big->fontSize);

    // Appending a text to itself doubles it to 10 letters. Without the 8 from index 1, the first
    // "a" and the last "c" are left.
    text.Append(text);
    text.DeleteString(1, 8);
    EXPECT_EQ("ac", text.ToString());
    EXPECT_THROW(text.DeleteString(1, 2), IndexOutOfRangeException);
    EXPECT_EQ(nullptr, text.GetAttribute(2));
    text.ClearString();
    // The cleared text has no attribute to pass on, so the new letters get the default one, white
    // and of size 12.
    EXPECT_EQ("new/FFFFFFFF,12 ", Runs(text.Append("new")));
}

TEST(AttributedStringTest, EqualNeighboursAreOneRun) {
    AttributedString text("ab", Sized(5));
    // This is another attribute object with equal values. Runs are joined by value, not by
    // identity.
    text.Append("c", Sized(5));
    EXPECT_EQ("abc/00000000,5 ", Runs(text));
}

TEST(AttributedStringTest, UnderlinesEachStyle) {
    for (const auto& [plain, underlined] :
         {std::pair(FontStyle::STYLE_PLAIN, FontStyle::STYLE_UNDERLINED),
          {FontStyle::STYLE_BOLD_ITALIC, FontStyle::STYLE_BOLD_ITALIC_UNDERLINED}}) {
        TextAttribute ta{.fontStyle = plain};
        ta.SetUnderline(true);
        // Setting it twice must give the same style as setting it once, and bold and italic must
        // survive both directions.
        ta.SetUnderline(true);
        EXPECT_EQ(underlined, ta.fontStyle);
        EXPECT_TRUE(ta.Underline());
        ta.SetUnderline(false);
        EXPECT_EQ(plain, ta.fontStyle);
    }
}

TEST(AttributedStringDecoderTest, ReadsMarkup) {
    AttributedStringDecoder decoder;
    // Markup colours have alpha first and Runs prints it last, so FFFF0000 shows as FF0000FF, and
    // six digits leave alpha at 0. An element passes its values on to those inside it, and they
    // hold again behind an inner element: links "a" and "b" give a, b, a. Text without a size gets
    // 16 here.
    const struct {
        const char* markup;
        const char* runs;
    } cases[] = {
        {R"(<t color="FFFF0000" size="20">Hi<br/><s style="1" link="home">there</s></t>)",
         "Hi\n/FF0000FF,20 there/FF0000FF,20,home "},
        {"<t>a <b>b</b> <b>c</b><p/><b>d</b><br>e</br></t>", "a bc de\n/FFFFFFFF,16 "},
        {"<t/>", ""},
        {"<BR>x</BR>", "x/FFFFFFFF,16 "},
        {R"(<t link="a">1<s link="b">2</s><!-- no --><![CDATA[<3>]]></t>)",
         "1/FFFFFFFF,16,a 2/FFFFFFFF,16,b <3>/FFFFFFFF,16,a "},
        {R"(<t color=" FF0000 ">x</t>)", "x/FF000000,16 "},
        // A broken attribute ends the text there. Only a broken anchor is ignored.
        {R"(<t>a<s size="12.5">b</s>c</t>)", "a/FFFFFFFF,16 "},
        {R"(<t>a<s img_zoom="16,abc">b</s>c</t>)", "a/FFFFFFFF,16 "},
        {R"(<t>a<s color="red">b</s>c</t>)", "a/FFFFFFFF,16 "},
        {R"(<t>a<s anchor="taMIDDLE" size="5">b</s>c</t>)", "a/FFFFFFFF,16 b/FFFFFFFF,5 c/FFFFFFFF,16 "},
    };
    for (const auto& one : cases) EXPECT_EQ(one.runs, Runs(*decoder.CreateFromXML(one.markup))) << one.markup;
    // Markup that is not well-formed throws, whereas a broken attribute only shortens the text.
    EXPECT_THROW(decoder.CreateFromXML("<t>"), XmlException);

    // Styles and anchors may be given by name, and the anchor in any case. The border colour turns
    // from 80010203 into 01020380, again with alpha moved to the end. A zoom of one number is not
    // enough and leaves none.
    const auto text = decoder.CreateFromXML(
        R"(<t style="STYLE_BOLD" anchor="tacenter" border="4" bcolor="80010203" img="a.png" img_zoom="16">x</t>)");
    const TextAttribute& ta = *text->GetAttribute(0);
    EXPECT_EQ(FontStyle::STYLE_BOLD, ta.fontStyle);
    EXPECT_EQ(RichTextAlignment::taCENTER, ta.anchor);
    EXPECT_EQ(Data::TextBorderCount::Border_4, ta.borderCount);
    EXPECT_EQ(0x01020380u, ta.borderColor.RGBA);
    EXPECT_FALSE(ta.resImageZoom);
    EXPECT_TRUE(ta.resSprite.IsNull());
}

TEST(ImageZoomTest, IsATextWhereValuesAreTexts) {
    // The empty part between the commas does not count, so 0.5 is the second value.
    EXPECT_EQ("24,0.5,Repeat", Parser::ObjectToString(Parser::StringToObject<ImageZoom>("24,,0.5,repeat")));
    EXPECT_TRUE(Parser::StringToObject("24", TypeOf<ImageZoom>()).IsNull());
}

TEST(AttributedStringDecoderTest, ShortMarkupTakesLittle) {
    std::string inside;
    // Each letter has an element of its own, and each of these inherits both long values from the
    // outer one.
    for (int i = 0; i < 40'000; ++i) inside += "<s>x</s>";
    // Adds up the link and the font name of each letter, even where letters share the same
    // characters.
    const auto taken = [&](std::size_t length) {
        const std::string value(length, 'a');
        const auto text = AttributedStringDecoder().CreateFromXML("<t link='" + value + "' face='" + value +
                                                                  "'>" + inside + "</t>");
        std::size_t bytes = 0;
        for (int i = 0; i < text->Length(); ++i)
            bytes +=
                text->GetAttribute(i)->link.View().size() + text->GetAttribute(i)->fontName.View().size();
        return bytes;
    };
    EXPECT_EQ(40'000u * 2 * 20, taken(20));
    // Passed on in full, the values would make 40,000 * 2 * 2000 = 160,000,000 bytes. The limit
    // must hold however long they are.
    EXPECT_LE(taken(2000), AttributedStringDecoder::MostInherited);
}

TEST(AttributedStringDecoderTest, PicturesStandForWords) {
    Display::PlainDriver driver;
    // Nothing hands the factory to the decoder. It works by being alive, so it has to exist before
    // sizeOf is called.
    TextDrawableFactory factory;
    factory.Pictures.Root = "ui/";
    const auto sizeOf = [](const char* value) {
        const auto text =
            AttributedStringDecoder().CreateFromXML("<t image='" + std::string(value) + "'>x</t>");
        const auto drawable = text->GetAttribute(0)->drawable;
        // The pair of -1 stands for a letter without a drawable.
        return drawable ? std::pair(drawable->CharWidth(), drawable->CharHeight()) : std::pair(-1.0f, -1.0f);
    };
    EXPECT_EQ(std::pair(20.0f, 10.0f), sizeOf("a.png,,20"));
    // A height that is not a number becomes 0, while the width is still used.
    EXPECT_EQ(std::pair(10.0f, 0.0f), sizeOf("a.png,10,high"));
    EXPECT_EQ(std::pair(-1.0f, -1.0f), sizeOf("missing.png"));
    // Two values name a.png, but it is loaded once.
    EXPECT_EQ((std::vector<std::string>{"ui/a.png", "ui/missing.png"}), driver.loaded);
}

}  // namespace
}  // namespace Varnis::GUI::RichText
