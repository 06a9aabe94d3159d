/*
 * Turns the text of one child into a NodePlan. Read finds the kind first, then gives each field to
 * ReadField, which checks that the kind may have it and offers it to the list and page readers
 * before it looks at the common names. What depends on several fields, such as the Keep of a
 * group, the English text and a size taken from the picture, is settled after the last field, so
 * fields may stand in any order. A group is looked up among the children that the component
 * already holds.
 */
#include "tools/art/ui/ChildSource.h"

#include <algorithm>

namespace Art {

using namespace Kui;

NodePlan ChildSource::Read(const Line& line) {
    NodePlan node;
    node.Name = line.Name;
    // Has to come before the fields, as CheckKind and ReadAlign go by the kind.
    node.Kind = values_.KindOf(line);
    // The fields of a list are written into this entry, so it has to be there before the first one
    // is read.
    if (node.Kind == NodeKind::List) node.List.emplace_back();
    for (const Line& field : line.Parts) {
        // Looks only at earlier lines, so the second of two equal fields is refused, at its own
        // place. Pages and Shows may come several times.
        const auto isSame = [&](const Line& other) {
            return other.Name == field.Name && other.Line < field.Line;
        };
        if (field.Name != "Pages" && field.Name != "Shows" && std::ranges::any_of(line.Parts, isSame))
            Refuse(values_.At(field), Quoted(field.Name) + " is there twice");
        ReadField(field, node);
    }
    // One Keep of its own is enough to shut out both directions of the group: a child with "Keep:
    // right" takes nothing for Down from it.
    if (node.Group >= 0 && !LineValues::Find(line.Parts, "Keep")) {
        const NodePlan& group = component_.Children[node.Group];
        node.Across = group.Across;
        node.Down = group.Down;
    }
    // Comes after the fields, as it needs the finished text, which may stand below its English.
    english_.Read(line, node.Text, node.Name);
    if (node.Kind == NodeKind::List && (node.Size == Vector2() || node.List[0].Row.empty()))
        Refuse(values_.At(line), "a list needs a Size and a Row");
    // A size of 0 0 counts as not given. Lists have been refused above in that case.
    if (node.Size == Vector2() && !node.Icon.empty() && !IsComponent(node.Kind))
        node.Size = values_.Sources().PictureAt(node.Icon).Size;
    return node;
}

void ChildSource::ReadField(const Line& line, NodePlan& node) {
    const std::string& name = line.Name;
    CheckKind(line, node);
    // The changes inside an "On" field are held to the same kinds as the fields of the child
    // itself.
    if (name.starts_with("On "))
        for (const Line& change : line.Parts) CheckKind(change, node);
    // The order matters: lists and pages take the fields that they know, and only what both leave
    // reaches the names below, where an unknown one is refused.
    if (node.Kind == NodeKind::List && lists_.ReadField(line, node)) return;
    if (pages_.ReadField(line, node)) return;
    // Anchor and Pivot fill the same point and differ only in IsAnchored, so the later line wins.
    // Text and Prompt can share node.Text, as no kind has both. Longest is clamped to fit 16 bits:
    // 70000 becomes 65535. English is let through without effect here, because Read hands it on.
    if (name == "At")
        node.Position = values_.Pair(line);
    else if (name == "Size")
        node.Size = values_.Pair(line);
    else if (name == "Anchor" || name == "Pivot")
        node.Pivot = values_.Pair(line), node.IsAnchored = name == "Anchor";
    else if (name == "Scale")
        node.Scale = values_.PairOrOne(line);
    else if (name == "Turn")
        node.Rotation = values_.Number(line);
    else if (name == "Alpha")
        node.Alpha = values_.Number(line);
    else if (name == "Tint")
        node.Tint = values_.Colour(line);
    else if (name == "Grey")
        node.IsGrey = values_.IsYes(line);
    else if (name == "Hidden")
        node.IsHidden = values_.IsYes(line);
    else if (name == "Touchable")
        node.IsTouchable = values_.IsYes(line);
    else if (name == "Group")
        ReadGroup(line, node);
    else if (name == "Keep")
        ReadKeep(line, node);
    else if (name == "Back")
        node.AnswersBack = values_.IsYes(line);
    else if (name == "Item")
        ReadItem(line, node);
    else if (name == "Text" || name == "Prompt")
        node.Text = LineValues::TextOf(line);
    else if (name == "Longest")
        node.LongestText = static_cast<std::uint16_t>(std::clamp(values_.Number(line), 0.0f, 65535.0f));
    else if (name == "Password")
        node.IsPassword = values_.IsYes(line);
    else if (name == "Markup")
        node.Markup = values_.Choose<Markup>(line, {"all", "colours", "none"});
    else if (name == "Style")
        node.Style = values_.StyleOf(line);
    else if (name == "Picture")
        node.Icon = values_.PictureOf(line);
    else if (name == "Align")
        ReadAlign(line, node);
    else if (name == "Fit")
        node.Fit = values_.Choose<Fit>(line, {"shrink", "wrap", "grow", "lengthen", "scroll", "cut"});
    else if (name == "Fill")
        node.Fill = values_.Choose<Fill>(line, {"whole", "cover", "stretch"});
    else if (name == "Sweep")
        node.Sweep = values_.Choose<Sweep>(line, {"none", "round", "right", "left", "down", "up"});
    else if (name == "Colour")
        node.Colour = values_.Colour(line);
    else if (name == "Line")
        ReadLine(line, node);
    else if (name == "Corners")
        node.Corners = static_cast<std::uint8_t>(values_.NumberFrom(line, 3, 64));
    else if (name == "Blur")
        node.Blur = values_.NumberFrom(line, 0, 1);
    else if (name == "Range")
        node.Range = values_.Pair(line);
    else if (name == "Value")
        node.Value = values_.Number(line);
    else if (name != "English")
        Refuse(values_.At(line), "a child has no " + Quoted(name));
}

// Refuses fields that children of this kind do not have.
void ChildSource::CheckKind(const Line& line, const NodePlan& node) const {
    // A name that is not in this table passes for every kind. A new field that only some kinds
    // have needs an entry here as well as a branch in ReadField.
    static const std::map<std::string_view, std::vector<NodeKind>> kinds = {
        {"Item",
         {NodeKind::Component, NodeKind::Label, NodeKind::Button, NodeKind::Progress, NodeKind::Slider,
          NodeKind::ComboBox}},
        {"Text", {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Text}},
        {"English", {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Text, NodeKind::Input}},
        {"Style", {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Text, NodeKind::Input}},
        {"Picture",
         {NodeKind::Label, NodeKind::Button, NodeKind::ComboBox, NodeKind::Image, NodeKind::Loader}},
        {"Selects", {NodeKind::Button, NodeKind::List}},
        {"Align", {NodeKind::Text, NodeKind::Input, NodeKind::List}},
        {"Fit", {NodeKind::Text, NodeKind::Input}},
        {"Markup", {NodeKind::Text}},
        {"Prompt", {NodeKind::Input}},
        {"Longest", {NodeKind::Input}},
        {"Password", {NodeKind::Input}},
        {"Back", {NodeKind::Button}},
        {"Shows", {NodeKind::Component, NodeKind::Label, NodeKind::Button, NodeKind::ComboBox}},
        {"Fill", {NodeKind::Loader}},
        {"Sweep", {NodeKind::Loader}},
        {"Colour", {NodeKind::Graph}},
        {"Line", {NodeKind::Graph}},
        {"Corners", {NodeKind::Graph}},
        {"Range", {NodeKind::Progress, NodeKind::Slider}},
        {"Value", {NodeKind::Progress, NodeKind::Slider}}};
    const auto found = kinds.find(line.Name);
    if (found != kinds.end() && std::ranges::find(found->second, node.Kind) == found->second.end())
        Refuse(values_.At(line), "a child of this kind has no " + Quoted(line.Name));
}

void ChildSource::ReadItem(const Line& line, NodePlan& node) const {
    node.Item = values_.ComponentOf(line);
    // The component that is named has to be of the child's own kind: a button cannot be made of a
    // slider.
    const NodeKind kind = values_.Sources().ComponentAt(node.Item).Kind;
    if (kind != node.Kind) Refuse(values_.At(line), Quoted(line.Value) + " is a " + LineValues::NameOf(kind));
}

void ChildSource::ReadGroup(const Line& line, NodePlan& node) const {
    const auto& above = component_.Children;
    // Only children above are in the list, so a group that stands further down, or the child
    // itself, is not found. The first child with the name decides, and it has to be a group.
    const auto group = std::ranges::find(above, line.Value, &NodePlan::Name);
    if (group == above.end() || group->Kind != NodeKind::Group)
        Refuse(values_.At(line), "no group " + Quoted(line.Value) + " stands above this");
    node.Group = static_cast<std::int16_t>(group - above.begin());
}

void ChildSource::ReadKeep(const Line& line, NodePlan& node) const {
    // The sides are gathered first, so that "left right" and "right left" both give Keep::Both.
    bool left = false, right = false, top = false, bottom = false;
    for (const std::string_view side : WordsOf(line.Value)) {
        const int which =
            values_.Choose<int>(line, side, {"left", "right", "top", "bottom", "across", "down"});
        left |= which == 0, right |= which == 1, top |= which == 2, bottom |= which == 3;
        if (which == 4) node.Across = Keep::Middle;
        if (which == 5) node.Down = Keep::Middle;
    }
    // "right bottom" gives Last in both directions. "left" or "top" alone changes nothing, so the
    // value that the node began with stays.
    if (right) node.Across = left ? Keep::Both : Keep::Last;
    if (bottom) node.Down = top ? Keep::Both : Keep::Last;
}

void ChildSource::ReadLine(const Line& line, NodePlan& node) const {
    Words words(line.Value, values_.At(line));
    // Each call takes the next words, so the colour has to be read before the width: "Sky 4" is a
    // line in Sky, 4 wide.
    node.LineColour = values_.ColourOf(words);
    node.LineWidth = words.NextNumber("the width of the line");
    words.End();
}

void ChildSource::ReadAlign(const Line& line, NodePlan& node) const {
    for (const std::string_view word : WordsOf(line.Value)) {
        const int which =
            values_.Choose<int>(line, word, {"left", "middle", "right", "top", "centre", "bottom"});
        // The first three words are for across, the others for down, and the rest of the division
        // by 3 gives the place: "bottom" is 5 and becomes 2, as "right" does. Align has to keep
        // its values in this order. With "middle top", 1 goes to across and 0 to down.
        const bool isAcross = which < 3;
        const auto align = static_cast<Align>(which % 3);
        if (node.Kind == NodeKind::List)
            (isAcross ? node.List.front().Across : node.List.front().Down) = align;
        else
            (isAcross ? node.TextAcross : node.TextDown) = align;
    }
}

}  // namespace Art
