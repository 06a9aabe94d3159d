/*
 * Checks the two ways in which XML documents are put together: defines, which are replaced inside
 * one document, and includes, which bring in the content of others. Expanded handles the first
 * without any files, and IncludeTest serves the second from an archive in memory. Many cases
 * concern input that would never end, where the code either leaves the element as it is or throws
 * an XmlException once a limit is passed.
 */
#include <gtest/gtest.h>

#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/xml/XmlMacros.h"
#include "framework/io/xml/XmlUtil.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/io/MemorySources.h"

using namespace Varnis;
using namespace XmlUtil;

namespace {

std::string Compact(const XmlDocument& doc) {
    return ToXmlString(doc, {.Indent = false, .Declaration = false});
}

// Applies the defines in the root of a document, and returns the content of the root.
std::string Expanded(const std::string& content) {
    const XmlDocument doc = FromString("<r x=\"${a}\">" + content + "</r>");
    ProcessMacroDefine(doc);
    const std::string text = Compact(doc);
    // The attributes of the root itself are not replaced. This also makes the fixed cut below
    // correct: 12 characters for the start tag and 4 for the end tag. The root must keep some
    // content, or it would be written as one empty tag.
    EXPECT_TRUE(text.starts_with("<r x=\"${a}\">")) << text;
    return text.substr(12, text.size() - 16);
}

class IncludeTest : public testing::Test {
protected:
    // The archive is set for the whole process, so it has to be removed before other tests load
    // anything.
    ~IncludeTest() override { IO::DefaultResourceLoader::SetMPQ(nullptr); }

    static std::string Load(const Contents& files, std::string_view path) {
        IO::DefaultResourceLoader::SetMPQ(MakeRef<MemoryArchive>(files));
        return Compact(LoadXML(path, true));
    }
};

}  // namespace

TEST(XmlMacrosTest, DefinesTakeTheirPlace) {
    struct Case {
        std::string text;
        std::string expanded;
    };
    // Names of elements and the attributes name and value match in any case, but PARAM2 is not
    // taken as param2, so #{q} stays. Markers without a define stay too, and CDATA is not touched.
    // An inserted value is not searched again for its own marker, but later defines do apply: with
    // a = 2${b} and b = 1, ${a} becomes 2${b} and then 21.
    for (const auto& [text, expanded] : std::initializer_list<Case>{
             // Values. They may be empty, or contain their own marker.
             {"<Define Name=\"a\" VALUE=\"1\"/><b c=\"${a}${a}\">${a}-${b}<![CDATA[${a}]]></b>",
              "<b c=\"11\">1-${b}<![CDATA[${a}]]></b>"},
             {"<define name=\"a\" value=\"\"/><b c=\"${a}\"/>", "<b c=\"\" />"},
             {"<define name=\"a\" value=\"${a}${a}\"/><b>${a}</b>", "<b>${a}${a}</b>"},
             // If a name is defined twice, the last value counts, in the order of the first.
             {"<define name=\"a\" value=\"${b}\"/><define name=\"b\" value=\"1\"/><define name=\"a\" "
              "value=\"2${b}\"/>"
              "<c>${a}</c>",
              "<c>21</c>"},
             // Bodies are added after the other children.
             {"<define name=\"a\">x<b/></define><c><d/><define_ref name=\"a\"/><e/></c>",
              "<c><d /><e />x<b /></c>"},
             {"<define name=\"a\" param1=\"p\" PARAM2=\"q\"><b c=\"#{p}#{q}\">#{p}</b></define>"
              "<define_call name=\"a\" param1=\"#{p}1\" param2=\"2\"/>",
              "<b c=\"#{p}1#{q}\">#{p}1</b>"},
             // A define may use another one.
             {"<define name=\"a\"><define_ref name=\"b\"/></define><define "
              "name=\"b\"><c/></define><d><define_ref "
              "name=\"a\"/></d>",
              "<d><c /></d>"},
             // Elements without a name, or outside the root, are not defines and stay.
             {"<define value=\"1\"/><b><define name=\"a\" value=\"1\"/></b><define_ref name=\"a\"/>",
              "<define value=\"1\" /><b><define name=\"a\" value=\"1\" /></b><define_ref name=\"a\" />"},
             // A define cannot use itself.
             {"<define name=\"a\"><b><define_ref name=\"a\"/></b></define><define_ref name=\"a\"/>",
              "<b><define_ref name=\"a\" /></b>"},
             {"<define name=\"a\"><b><define_ref name=\"c\"/></b></define>"
              "<define name=\"c\"><d><define_ref name=\"a\"/></d></define><define_ref name=\"a\"/>",
              "<b><d><define_ref name=\"a\" /></d></b>"},
         })
        EXPECT_EQ(Expanded(text), expanded) << text;
}

TEST(XmlMacrosTest, DocumentsDoNotGrowWithoutEnd) {
    // In `wide`, each define uses the next one ten times. In `deep`, each uses the next one ten levels
    // further down.
    std::string wide;
    std::string deep;
    // Followed to the end, `wide` would give 10^40 elements and `deep` 40 * 10 = 400 levels. The
    // last define refers to a40, which does not exist.
    for (int i = 0; i < 40; ++i) {
        const std::string head = "<define name=\"a" + std::to_string(i) + "\">";
        const std::string next = "<define_ref name=\"a" + std::to_string(i + 1) + "\"/>";
        wide += head;
        for (int copy = 0; copy < 10; ++copy) wide += "<b>" + next + "</b>";
        wide += "</define>";
        deep += head + "<b><b><b><b><b><b><b><b><b><b>" + next +
                "</b></b></b></b></b></b></b></b></b></b></define>";
    }
    const auto errorOf = [](const std::string& content) {
        try {
            return Expanded(content);
        } catch (const XmlException& error) {
            return error.Message();
        }
    };
    SetMacroLimit(100000);
    EXPECT_EQ(errorOf(wide + "<define_ref name=\"a0\"/>"), "Macro overflow : 100000");
    EXPECT_EQ(errorOf(deep + "<define_ref name=\"a0\"/>"), "Nesting overflow : more than 256 elements");
    const std::string value = "<define name=\"a\" value=\"" + std::string(30000, 'x') + "\"/>";
    EXPECT_EQ(errorOf(value + "<b>${a}${a}${a}${a}</b>"), "Macro overflow : 100000");
    // Three values make 90000 characters, plus 7 for the tags of b. A fourth would pass the limit
    // of 100000.
    EXPECT_EQ(errorOf(value + "<b>${a}${a}${a}</b>").size(), 90007);
    // Searching a long text for each of many defines would take too long.
    std::string many = "<b>" + std::string(50000, '$') + "</b>";
    for (int i = 0; i < 1000; ++i) many += "<define name=\"" + std::to_string(i) + "\" value=\"\"/>";
    // The result would be small, since no name occurs and the values are empty. So the limit also
    // counts the searching, here 1000 times 50000 characters.
    EXPECT_EQ(errorOf(many), "Macro overflow : 100000");
    // The limit outlives the test, so it is raised again for those that follow.
    SetMacroLimit(64 << 20);
}

TEST_F(IncludeTest, DocumentsIncludeOthers) {
    // An include is replaced by the children of the other root, added after the existing ones, so
    // `c` comes first. Its attributes fill the parameters of the included document: n is 2 there,
    // although a.xml defines 1. The empty e counts as given and beats the default 4, while d takes
    // its default 3. The n of b.xml also reaches the text of c.xml.
    const Contents files = {
        {"ui/a.xml",
         "<a><define name=\"n\" value=\"1\"/><b>${n}</b><INCLUDE n=\"2\" e=\"\">b.xml</INCLUDE><c/></a>"},
        {"ui/b.xml",
         "<b><parameter name=\"n\"/><Parameter name=\"d\" Default=\"3\"/><parameter name=\"e\" "
         "default=\"4\"/>"
         "<d n=\"${n}\" d=\"${d}\" e=\"${e}\"/><e><include>ui/sub/c.xml</include></e>text</b>"},
        {"ui/sub/c.xml", "<c><f>${n}</f><INCLUDE>missing.xml</INCLUDE><INCLUDE>bad.xml</INCLUDE></c>"},
        {"ui/sub/bad.xml", "<bad>"},
    };
    // A document that is missing, or that cannot be parsed, leaves its INCLUDE element in place
    // and does not stop the rest.
    EXPECT_EQ(Load(files, "ui/a.xml"),
              "<a><b>1</b><c /><d n=\"2\" d=\"3\" e=\"\" /><e><f>2</f><INCLUDE>missing.xml</INCLUDE>"
              "<INCLUDE>bad.xml</INCLUDE></e>text</a>");
    EXPECT_EQ(LoadXML("ui/missing.xml", true), nullptr);
}

// An include stays as an element if it leads back to a document that is still being read. Paths
// are compared after they are simplified, so ui/../ui/a.xml is recognized as ui/a.xml.
TEST_F(IncludeTest, NoDocumentStandsInItself) {
    // A document that includes itself: directly, by another path, and through others.
    EXPECT_EQ(Load({{"ui/a.xml", "<a><b><INCLUDE>a.xml</INCLUDE><INCLUDE>ui/../ui/a.xml</INCLUDE></b></a>"}},
                   "ui/a.xml"),
              "<a><b><INCLUDE>a.xml</INCLUDE><INCLUDE>ui/../ui/a.xml</INCLUDE></b></a>");
    // Inside c.xml, both c.xml and b.xml are still open, so neither is read again.
    EXPECT_EQ(Load({{"a.xml", "<a><b><INCLUDE>b.xml</INCLUDE></b></a>"},
                    {"b.xml", "<a><c><INCLUDE>c.xml</INCLUDE></c></a>"},
                    {"c.xml", "<a><d><INCLUDE>c.xml</INCLUDE><INCLUDE>b.xml</INCLUDE></d></a>"}},
                   "a.xml"),
              "<a><b><c><d><INCLUDE>c.xml</INCLUDE><INCLUDE>b.xml</INCLUDE></d></c></b></a>");
}

// Each document includes the next one twice. Without a limit, the last one would be read 2^40 times.
TEST_F(IncludeTest, DocumentsAreNotReadWithoutEnd) {
    Contents files;
    for (int i = 0; i < 40; ++i) {
        const std::string next = "<INCLUDE>" + std::to_string(i + 1) + ".xml</INCLUDE>";
        files[std::to_string(i) + ".xml"] = "<a>" + next + next + "</a>";
    }
    files["40.xml"] = "<a/>";
    SetMacroLimit(1000000);
    EXPECT_THROW(Load(files, "0.xml"), XmlException);
    // Four steps of doubling read the last document 2^4 = 16 times, which is within the limit.
    // Only the first root is left, because each included root is dropped.
    EXPECT_EQ(Load(files, "36.xml"), "<a />");
    SetMacroLimit(64 << 20);
}

TEST_F(IncludeTest, DocumentsAreFoundBesideTheOneThatIncludesThem) {
    // The name is looked up in the folder of the including document. For a.xml that folder is
    // empty, and d.xml is found as /d.xml.
    const Contents files = {{"./ui/a.xml", "<a><INCLUDE>b.xml</INCLUDE></a>"},
                            {"./ui/b.xml", "<b><c/></b>"},
                            {"a.xml", "<a><INCLUDE>d.xml</INCLUDE></a>"},
                            {"/d.xml", "<b><d/></b>"}};
    EXPECT_EQ(Load(files, "./ui/a.xml"), "<a><c /></a>");
    EXPECT_EQ(Load(files, "a.xml"), "<a><d /></a>");
}

TEST_F(IncludeTest, SoManyDocumentsStandInOneAnother) {
    Contents files;
    for (int i = 0; i < 300; ++i) {
        const std::string next = std::to_string(i + 1) + ".xml";
        files[std::to_string(i) + ".xml"] = "<a><INCLUDE>" + next + "</INCLUDE></a>";
    }
    // The documents 0 to 254 are read, 255 in all. The next include stays as an element, and there
    // is no exception.
    EXPECT_EQ(Load(files, "0.xml"), "<a><INCLUDE>255.xml</INCLUDE></a>");
}

TEST_F(IncludeTest, LoadersMayBeGiven) {
    // A loader gets the INCLUDE element and returns a document, or null to leave the element as it
    // is.
    const auto load = [](const pugi::xml_node& include) {
        return GetXmlNodeText(include) == "b"
                   ? FromString("<x><INCLUDE>b</INCLUDE><y><INCLUDE>b</INCLUDE></y></x>")
                   : nullptr;
    };
    // The content of b includes b again, directly and one level down. Both stay, because an
    // include with the same text is still open.
    EXPECT_EQ(Compact(IncludeXML(FromString("<a><INCLUDE>b</INCLUDE><INCLUDE>c</INCLUDE></a>"), load)),
              "<a><INCLUDE>c</INCLUDE><INCLUDE>b</INCLUDE><y><INCLUDE>b</INCLUDE></y></a>");
    EXPECT_EQ(IncludeXML(nullptr, load), nullptr);
    // Endless, although each document has another name.
    EXPECT_THROW(
        IncludeXML(FromString("<a><INCLUDE>b</INCLUDE></a>"),
                   [](const pugi::xml_node& include) {
                       // The text grows at each step, b, bb, bbb, so no include ever equals an
                       // open one. Only a limit can end this.
                       return FromString("<x><y><INCLUDE>b" + GetXmlNodeText(include) + "</INCLUDE></y></x>");
                   }),
        XmlException);
}

TEST_F(IncludeTest, FilesIncludeFiles) {
    const TempFolder folder;
    // Three kinds of path: relative, absolute with spaces around it, and one with a leading slash,
    // which is still found under the folder of a.xml. The contents follow in the order of the
    // includes.
    folder.Write("a.xml", "<a><INCLUDE>sub/b.xml</INCLUDE><INCLUDE> " + (folder / "c.xml").string() +
                              " </INCLUDE><INCLUDE>/sub/d.xml</INCLUDE></a>");
    folder.Write("sub/d.xml", "<d><g/></d>");
    folder.Write("sub/b.xml", "<b><d/><e><INCLUDE>b.xml</INCLUDE></e></b>");
    folder.Write("c.xml", "<c><f/></c>");
    EXPECT_EQ(Compact(LoadXMLFile(folder / "a.xml", true)),
              "<a><d /><e><INCLUDE>b.xml</INCLUDE></e><f /><g /></a>");
    EXPECT_EQ(LoadXMLFile(folder / "b.xml", true), nullptr);
}
