/*
 * Checks reading and writing of XML on top of pugixml. FromString takes text, LoadXML takes the
 * bytes of a file and finds out their encoding, and ToXmlString writes a document or a single
 * node. Many tests send a text through both directions and compare the result. Errors are
 * exceptions whose messages name the line and, if given, the file; ErrorOf returns that message,
 * or "no error" if nothing was thrown.
 */
#include <gtest/gtest.h>

#include "framework/core/util/Utf16.h"
#include "framework/reflect/xml/XmlDocument.h"
#include "tests/framework/core/base/ErrorOf.h"

using namespace Varnis;
using namespace XmlUtil;

namespace {

// Puts the given number of elements around one text, to get exactly to the limit of levels or
// beyond it.
std::string Nested(int levels) {
    std::string text;
    for (int i = 0; i < levels; ++i) text += "<a>";
    text += "text";
    for (int i = 0; i < levels; ++i) text += "</a>";
    return text;
}

}  // namespace

TEST(XmlDocumentTest, TextsComeBackUnchanged) {
    // An XML reader normally turns \r\n into \n, and line breaks in attributes into spaces, so the
    // writer has to escape them. A lone space needs care as well, since FromString drops plain
    // white space between tags.
    for (const std::string text :
         {"plain", " ", "\r\n", "\t a \r\n b \r", "<&>\"'", "]]>", "\x01\x1F", "日本 é"}) {
        pugi::xml_document doc;
        doc.append_child("a").append_attribute("b").set_value(text.c_str());
        doc.first_child().append_child("c").text().set(text.c_str());
        // Indentation must not add white space to the text of an element.
        for (const bool isIndented : {true, false}) {
            const auto read = FromString(ToXmlString(doc.first_child(), {.Indent = isIndented}));
            EXPECT_EQ(read->first_child().attribute("b").value(), text);
            EXPECT_EQ(GetXmlNodeText(read->first_child().first_child()), text);
        }
    }
}

TEST(XmlDocumentTest, WritesALineForEachElement) {
    const std::string text = "<a b=\"1\"><c><d /></c><e>x<f>y</f></e><!--z--></a>";
    // Elements that hold only other nodes get a line for each child. An element with text, like e,
    // stays on one line, because line breaks inside it would become part of its text.
    EXPECT_EQ(ToXmlString(FromString(text)),
              "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
              "<a b=\"1\">\n"
              "  <c>\n"
              "    <d />\n"
              "  </c>\n"
              "  <e>x<f>y</f></e>\n"
              "  <!--z-->\n"
              "</a>");
    EXPECT_EQ(ToXmlString(FromString(text), {.Indent = false, .Declaration = false}), text);
    // A single node is written without a declaration, and its indentation starts at zero.
    EXPECT_EQ(ToXmlString(FromString(text)->first_child().first_child()), "<c>\n  <d />\n</c>");
}

// Names may come from outside, like those of properties. Those that no parser accepts must not be written.
TEST(XmlDocumentTest, WritesOnlyWhatCanBeRead) {
    // Covers writing and reading in one step, so a name passes only if the result can also be
    // read.
    const auto write = [](const std::string& name) {
        pugi::xml_document doc;
        doc.append_child(name.c_str());
        return ErrorOf([&] { FromString(ToXmlString(doc.first_child())); });
    };
    for (const char* name : {"a", "_1", "é.b-c:d"}) EXPECT_EQ(write(name), "no error");
    // The name "a/><b" would otherwise end its element and start another one.
    for (const std::string name : {"", "1", "a b", "a/><b", "-a"})
        EXPECT_EQ(write(name), "No name of an element : " + name);
}

TEST(XmlDocumentTest, WhiteSpaceStaysWhenAskedFor) {
    const std::string text = "<a> <b> </b> </a>";
    EXPECT_EQ(GetXmlNodeText(*FromString(text)), "");
    // The three spaces are those before, inside and after b.
    EXPECT_EQ(GetXmlNodeText(*FromString(text, true)), "   ");
    // Line breaks outside the root are accepted and are not part of its text.
    EXPECT_EQ(GetXmlNodeText(*FromString("\n" + text + "\n", true)), "   ");
}

TEST(XmlDocumentTest, FilesTellTheirEncodingAndLoseTheirComments) {
    // The same letter é comes as UTF-8 with a byte order mark, as one byte of Latin-1 and as
    // UTF-16. The last text contains zero bytes, so its length is given: 2 bytes for the mark and
    // 8 characters of 2 bytes each make 18.
    for (const std::string_view text :
         {std::string_view("\xEF\xBB\xBF<a>\xC3\xA9<!--b--></a>"),
          std::string_view("<?xml version='1.0' encoding='iso-8859-1'?><a>\xE9</a>"),
          std::string_view("\xFF\xFE<\0a\0>\0\xE9\0<\0/\0a\0>\0", 18)}) {
        const auto doc = LoadXML({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
        EXPECT_STREQ(doc->first_child().child_value(), "\xC3\xA9");
        // The comment is dropped here, while FromString keeps comments.
        EXPECT_FALSE(doc->first_child().first_child().next_sibling());
    }
}

TEST(XmlDocumentTest, FilesComeInEveryEncodingThatTheMachineKnows) {
    const auto read = [](std::string_view encoding, std::string_view bytes) {
        const std::string text = "<?xml version=\"1.0\" encoding = '" + std::string(encoding) + "' ?>\n<a>" +
                                 std::string(bytes) + "</a>";
        std::string content;
        const std::string error =
            ErrorOf([&] { content = LoadXML(BytesOf(text), "a.xml")->first_child().child_value(); });
        // The content stays empty if LoadXML throws, so the error is returned instead.
        return content.empty() ? error : content;
    };
    // The last two bytes lie outside GB2312 itself and are read by its extension GBK.
    EXPECT_EQ(read("GB2312", "\xD6\xD0\xCE\xC4\xA1\xA4\x96\x59"), "中文·朰");
    EXPECT_EQ(read("gbk", "\xD6\xD0"), "中");
    EXPECT_EQ(read("gb18030", "\x81\x30\x86\x30"), "¸");
    EXPECT_EQ(read("Big5", "\xA4\xA4"), "中");
    EXPECT_EQ(read("windows-1252", "\x80"), "€");
    // The bytes are valid UTF-8 and are read as such, even if the declaration says us-ascii or
    // utf-16.
    for (const char* const name : {"utf-8", "UTF8", "us-ascii", "utf-16"})
        EXPECT_EQ(read(name, "a中"), "a中");
    EXPECT_EQ(read("martian", "a"), "Unknown encoding martian in line 1 : a.xml");
    // The line ends in the first half of a character, so the bytes cannot be decoded.
    EXPECT_EQ(read("GB2312", "a\n\xD6"), "No text in the encoding GB2312 in line 3 : a.xml");
    EXPECT_EQ(read("utf-8", "\n\xD6\xD0"), "No text in the encoding utf-8 in line 3 : a.xml");
}

TEST(XmlDocumentTest, RefusesWhatWouldBeLost) {
    // The length is given because the literal would otherwise end at the zero.
    EXPECT_EQ(ErrorOf([] { FromString(std::string_view("<a/>\n\0<b/>", 10)); }), "The character 0 in line 2");
    EXPECT_EQ(ErrorOf([] { LoadXML(BytesOf(std::string_view("\xFF\xFE<\0a\0/\0>\0\0\0<\0", 14))); }),
              "The character 0 in line 1");
    EXPECT_EQ(ErrorOf([] { FromString("<a>\n<b c='1' d='2' c='3'/></a>"); }),
              "Attribute c stands there twice in line 2");
    std::string many = "<a";
    // Comparing each attribute with all the others would take about five billion steps here, so
    // the search for duplicates has to be faster than that.
    for (int i = 0; i < 100'000; ++i) many += " a" + std::to_string(i) + "=''";
    EXPECT_EQ(ErrorOf([&] { FromString(many + "/>"); }), "no error");
    // The duplicates are the first and the last attribute, so comparing neighbours would not find
    // them.
    EXPECT_EQ(ErrorOf([&] { FromString(many + " a0=''/>"); }), "Attribute a0 stands there twice in line 1");
}

TEST(XmlDocumentTest, ErrorsTellTheLineAndTheFile) {
    EXPECT_EQ(ErrorOf([] { FromString("<a>\n<b>\n</a>"); }), "Start-end tags mismatch in line 3");
    EXPECT_EQ(ErrorOf([] { FromString("<a/>\n<b/>"); }), "More than one root element in line 2");
    EXPECT_EQ(ErrorOf([] { FromString(""); }), "No document element found in line 1");
    EXPECT_EQ(ErrorOf([] { FromString("text"); }), "No document element found in line 1");
    EXPECT_EQ(ErrorOf([] { FromString("text <a/>"); }), "Text beside the root element in line 1");
    // Comments may stand beside the root, but text may not.
    EXPECT_EQ(ErrorOf([] { FromString("<a/>\n<!--b-->text"); }), "Text beside the root element in line 2");
    // The first reference stands for a line break but is not one in the source, so it does not
    // count as a line.
    EXPECT_EQ(ErrorOf([] { FromString("<a>0&#10;\n&#x00;1</a>"); }),
              "Reference to the character 0 in line 2");
    // The mark at the start tells the reader the byte order, which is that of the machine. Lines
    // are still counted correctly with two bytes for each character.
    const std::u16string text = u"\uFEFF<a>\n<b>\n</a>";
    EXPECT_EQ(ErrorOf([&] {
                  LoadXML({reinterpret_cast<const std::uint8_t*>(text.data()), text.size() * 2}, "ui/a.xml");
              }),
              "Start-end tags mismatch in line 3 : ui/a.xml");

    // Starts with a document to show that a failed read clears it.
    XmlDocument doc = FromString("<a/>");
    EXPECT_FALSE(TryFromString("<a>", doc));
    EXPECT_EQ(doc, nullptr);
    EXPECT_TRUE(TryFromString("<a/>", doc));
    EXPECT_NE(doc, nullptr);
}

TEST(XmlDocumentTest, ReadsAndWritesSoManyLevels) {
    EXPECT_EQ(ToXmlString(FromString(Nested(256)), {.Indent = false, .Declaration = false}), Nested(256));
    EXPECT_EQ(ErrorOf([] { FromString("\n" + Nested(257)); }),
              "Nesting overflow : more than 256 elements in line 2");
    // So many levels must end in this error and not exhaust the stack.
    EXPECT_EQ(ErrorOf([] { FromString(Nested(1000000)); }),
              "Nesting overflow : more than 256 elements in line 1");
    // The tree is built by hand, since FromString would refuse it. The writer therefore has to
    // check the depth itself, and it has no line to report.
    const auto doc = MakeRef<pugi::xml_document>();
    pugi::xml_node last = *doc;
    for (int i = 0; i < 257; ++i) last = last.append_child("a");
    EXPECT_EQ(ErrorOf([&] { ToXmlString(doc); }), "Nesting overflow : more than 256 elements");
}

TEST(XmlDocumentTest, EntitiesStayAsTheyAreWritten) {
    // Entities declared in the document are not replaced, and the external one is not loaded. Only
    // predefined entities and character references are resolved, so the last two give & and A.
    const auto doc = FromString(
        "<!DOCTYPE a [<!ENTITY b \"c\"><!ENTITY d SYSTEM \"/etc/passwd\">]>\n<a>&b;&d;&amp;&#65;</a>");
    EXPECT_EQ(GetXmlNodeText(*doc), "&b;&d;&A");
}
