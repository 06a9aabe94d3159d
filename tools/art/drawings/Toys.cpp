/*
 * Rewrites the text of a drawing so that each shape with a "toy" attribute becomes a group of
 * layered copies of itself. CutToys parses the text, checks each colour against the palette and
 * numbers the shapes; Cut then builds the group and removes the shape. The result names its
 * colours by class, so it needs a stylesheet with the same names.
 */
#include "tools/art/drawings/Toys.h"

#include <pugixml.hpp>
#include <sstream>
#include <vector>

#include "tools/art/SourceFile.h"

namespace Art {

namespace {

constexpr std::string_view Attribute = "toy";
constexpr std::string_view UsualEdge = "8";
constexpr const char* UsualOutline = "5";

// Overwrites an attribute that is there already, since copies of a shape bring their own.
void Set(pugi::xml_node node, const char* name, const std::string& value) {
    if (!node.attribute(name)) node.append_attribute(name);
    node.attribute(name) = value.c_str();
}

// Replaces a shape by a toy. From back to front: the dark edge, the painted face, which is the same shape
// moved up, and the outline.
void Cut(pugi::xml_node shape, const std::string& number, const char* outline) {
    // `words` are views into `says`, so it has to outlive them.
    const std::string says = shape.attribute(Attribute.data()).value();
    const std::vector<std::string_view> words = WordsOf(says);
    const std::string colour(words.empty() ? "" : words[0]), edge(words.size() > 1 ? words[1] : UsualEdge);
    // Done before any copy is made, so that no copy is marked as a toy.
    shape.remove_attribute(Attribute.data());

    // The group goes where the shape was, which keeps the order of drawing.
    pugi::xml_node toy = shape.parent().insert_child_before("g", shape);
    // The id moves to the group. Otherwise all copies would share it, and it would no longer stand
    // for the whole toy.
    if (const pugi::xml_attribute id = shape.attribute("id")) {
        Set(toy, "id", id.value());
        shape.remove_attribute("id");
    }
    pugi::xml_node paint = toy.append_child("linearGradient");
    Set(paint, "id", "paint" + number);
    Set(paint, "x2", "0");
    Set(paint, "y2", "1");
    Set(paint.append_child("stop"), "class", "Light" + colour);
    pugi::xml_node lower = paint.append_child("stop");
    Set(lower, "offset", ".6");
    Set(lower, "class", colour);
    // The clip is the shape in its old place. It cuts off what the raised face would show above,
    // while the dark copy stays visible below.
    pugi::xml_node whole = toy.append_child("clipPath");
    Set(whole, "id", "whole" + number);
    whole.append_copy(shape);

    Set(toy.append_copy(shape), "class", "Dark" + colour);
    pugi::xml_node face = toy.append_child("g");
    Set(face, "clip-path", "url(#whole" + number + ")");
    // The move needs a group of its own inside the clipped one, or the clip would move along. "Sun
    // 5" moves the face up by 5 units.
    face = face.append_child("g");
    Set(face, "transform", "translate(0 -" + edge + ")");
    Set(face.append_copy(shape), "fill", "url(#paint" + number + ")");
    pugi::xml_node line = toy.append_copy(shape);
    Set(line, "class", "Ink-line");
    Set(line, "stroke-width", outline);
    Set(line, "stroke-linejoin", "round");
    shape.parent().remove_child(shape);
}

}  // namespace

std::string CutToys(std::string_view drawing, const Palette& palette, const Place& place) {
    pugi::xml_document document;
    if (drawing.find(" toy=\"") == std::string_view::npos ||
        !document.load_buffer(drawing.data(), drawing.size()))
        return std::string(drawing);
    const char* const outline = document.document_element().attribute("data-outline").as_string(UsualOutline);
    int number = 0;
    // The set of shapes is complete before the loop starts, so Cut may change the document
    // meanwhile.
    for (const pugi::xpath_node& shape : document.select_nodes("//*[@toy]")) {
        const std::string says = shape.node().attribute(Attribute.data()).value();
        // The dark shade stands for all three: "Sun 5" looks for "DarkSun".
        if (!palette.Find("Dark" + says.substr(0, says.find(' '))))
            Refuse(place, "a toy needs a colour with three shades, not \"" + says + "\"");
        // The number keeps the ids of gradients and clips apart, as in "paint1" and "paint2".
        Cut(shape.node(), std::to_string(++number), outline);
    }
    std::ostringstream text;
    document.save(text, "", pugi::format_raw);
    return text.str();
}

}  // namespace Art
