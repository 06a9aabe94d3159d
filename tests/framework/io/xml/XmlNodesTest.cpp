/*
 * Parses short XML texts and checks the helpers that read attributes and texts, walk or search
 * nodes, and turn Properties into elements. The pugi nodes are handles into the document, so doc
 * must outlive them. Where AppendChilds changes a tree, the test writes it back to text or
 * searches it again to see the result.
 */
#include <gtest/gtest.h>

#include "framework/io/Properties.h"
#include "framework/io/xml/XmlNodes.h"

using namespace Varnis;
using namespace XmlUtil;

TEST(XmlNodesTest, FindsAttributes) {
    const auto doc = FromString("<a Size=\"1\" size=\"2\" empty=\"\" word=\"x\"/>");
    const pugi::xml_node a = doc->document_element();
    EXPECT_EQ(GetAttribute(a, "size"), "2");
    EXPECT_EQ(GetAttribute(a, "SIZE"), nullptr);
    // When case is ignored, the first match in document order wins. Size stands before size, so
    // the result is 1.
    EXPECT_EQ(GetAttribute(a, "SIZE", true, true), "1");
    EXPECT_EQ(GetAttribute(a, "empty"), nullptr);
    EXPECT_EQ(GetAttribute(a, "empty", false), "");

    int number = 7;
    EXPECT_EQ(GetAttributeAs<int>(a, "size"), 2);
    EXPECT_EQ(GetAttributeAs<int>(a, "none"), 0);
    EXPECT_TRUE(TryGetAttributeAs(a, "size", number));
    EXPECT_EQ(number, 2);
    // x is no number, so the call fails and also resets number from 2 to 0. An earlier value does
    // not survive as a default.
    EXPECT_FALSE(TryGetAttributeAs(a, "word", number));
    EXPECT_EQ(number, 0);
    Text text;
    EXPECT_FALSE(TryGetAttributeAs(a, "empty", text, false));
}

TEST(XmlNodesTest, WalksChildrenBeforeGrandchildren) {
    const auto doc =
        FromString("<a><b n=\"1\"><c n=\"2\"/><b n=\"3\"/></b>text<c n=\"4\"><b n=\"5\"/></c></a>");
    const pugi::xml_node a = doc->document_element();
    const auto walk = [&](auto... arguments) {
        std::string visited;
        const auto visit = [&](const pugi::xml_node& node) { visited += node.attribute("n").as_string("t"); };
        ForEachChilds(a, arguments..., visit, true);
        ForEachChilds(a, arguments..., visit);
        return visited;
    };
    // Goes level by level: b1, the text node (shown as t) and c4, then c2 and b3 below b1, then b5
    // below c4. Without the last argument, the walk ends after the first level.
    EXPECT_EQ(walk(),
              "1t4235"
              "1t4");
    EXPECT_EQ(walk("b"),
              "135"
              "1");

    EXPECT_STREQ(FindChild(a, "c").attribute("n").value(), "4");
    // The deep search also takes the upper level first. It finds c4 before c2, although c2 comes
    // earlier in the text.
    EXPECT_STREQ(FindChild(a, "c", true).attribute("n").value(), "4");
    pugi::xml_node found;
    const auto isThree = [](const pugi::xml_node& node) { return node.attribute("n").as_int() == 3; };
    EXPECT_FALSE(TryFindChild(a, isThree, found));
    EXPECT_TRUE(TryFindChild(a, isThree, found, true));
    EXPECT_STREQ(found.name(), "b");
    EXPECT_FALSE(TryFindChild(a, "d", found, true));

    // The callback may remove the node that it gets. Nodes that are added during the walk are skipped, but
    // not their children.
    std::string visited;
    EXPECT_TRUE(ForEachChilds(
        a,
        [&](const pugi::xml_node& node) {
            visited += node.name();
            pugi::xml_node parent = node.parent();
            parent.append_child("new").append_child("inner");
            parent.remove_child(node);
            // True ends the walk. The three children of a are each replaced by a new element.
            // These are passed over, but the first inner below them is visited and completes
            // bcinner.
            return visited == "bcinner";
        },
        true));
}

TEST(XmlNodesTest, GivesTexts) {
    const auto doc = FromString("<a> 1 <b>2</b><!--c--></a>");
    EXPECT_EQ(GetTextValue(doc->document_element()), " 1 ");
    EXPECT_EQ(GetTextValue(*doc), nullptr);
    EXPECT_EQ(GetXmlNodeText(doc->document_element()), " 1 2");
    EXPECT_EQ(GetXmlNodeTextAs<int>(doc->document_element().child("b")), 2);
}

TEST(XmlNodesTest, BuildsElementsFromKeys) {
    const auto doc = FromString("<a><x>old</x></a>");
    const auto write = [&] { return ToXmlString(doc->document_element(), {.Indent = false}); };
    const Properties keys = Properties::ParseText("x = 1\ny.z = 2\n.w = 3\ny.x.z = 4");
    // Without the prefix y. the keys are z and x.z. The existing x is used again and keeps its
    // text, because no key names x itself.
    AppendChilds(doc->document_element(), keys.SubProperties("y."));
    EXPECT_EQ(write(), "<a><x>old<z>4</z></x><z>2</z></a>");
    Properties names;
    names.Put("x", "1");
    names.Put("y.z", "2");
    AppendChilds(doc->document_element(), names);
    // With false, existing elements are not used again, so a second x and a second y are appended.
    AppendChilds(doc->document_element(), names, false);
    EXPECT_EQ(write(), "<a><x>1</x><z>2</z><y><z>2</z></y><x>1</x><y><z>2</z></y></a>");

    // A key may be a text and a group. Both share one element.
    names = {};
    names.Put("x.y", "1");
    names.Put("x", "2");
    names.Put("x.z", "3");
    const auto other = FromString("<a/>");
    AppendChilds(other->document_element(), names);
    EXPECT_EQ(ToXmlString(other->document_element(), {.Indent = false}), "<a><x>2<y>1</y><z>3</z></x></a>");
}

// All keys have the same hundred groups, which must be built only once.
TEST(XmlNodesTest, BuildsDeepGroupsOnce) {
    std::string groups;
    for (int i = 0; i < 100; ++i) groups += "g.";
    Properties keys;
    for (int i = 0; i < 100; ++i) keys.Put(groups + "k" + std::to_string(i), "");
    const auto doc = FromString("<a/>");
    AppendChilds(doc->document_element(), keys);
    EXPECT_EQ(std::distance(doc->document_element().begin(), doc->document_element().end()), 1);
    EXPECT_NE(FindChild(doc->document_element(), "k99", true).parent().child("k0"), pugi::xml_node());

    // This makes 300 nested groups, which is refused with an exception, while the 100 groups above
    // are accepted.
    keys.Put(groups + groups + groups + "x", "");
    EXPECT_THROW(AppendChilds(doc->document_element(), keys), XmlException);
}
