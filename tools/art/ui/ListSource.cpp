/*
 * Fills the ListPlan of a child from the lines that only lists have, among them the rows that are
 * there from the beginning. ReadField takes one line at a time and returns false for a name it
 * does not know, which leaves that line to the caller.
 */
#include "tools/art/ui/ListSource.h"

#include <algorithm>

namespace Art {

using namespace Kui;

bool ListSource::ReadField(const Line& line, NodePlan& node) {
    const std::string& name = line.Name;
    // The node needs its ListPlan before the first line is read, since front() of an empty List is
    // undefined.
    ListPlan& list = node.List.front();
    if (name == "Row")
        list.Row = values_.ComponentOf(line);
    else if (name == "Layout")
        ReadLayout(line, list);
    else if (name == "Gap")
        list.Gap = values_.PairOrOne(line);
    else if (name == "Margin")
        list.Margin = values_.SidesOf(line);
    else if (name == "Choice")
        list.Choice = values_.Choose<Choice>(line, {"one", "several", "none"});
    else if (name == "Stretches")
        list.Stretches = values_.IsYes(line);
    else if (name == "Scrolls")
        list.Scrolls = values_.IsYes(line);
    else if (name == "Rows")
        ReadRows(line, node, list);
    else
        return false;
    return true;
}

void ListSource::ReadLayout(const Line& line, ListPlan& list) const {
    Words words(line.Value, values_.At(line));
    list.Layout = values_.Choose<ListLayout>(line, words.Next("a layout"), {"column", "row", "grid"});
    // The number is clamped before the cast, so it fits 16 bits: 0 gives 1 column, 5000 gives
    // 1000, and a fraction is dropped.
    if (list.Layout == ListLayout::Grid && !words.IsAtEnd())
        list.Columns = static_cast<std::uint16_t>(std::clamp(words.NextNumber("columns"), 1.0f, 1000.0f));
    words.End();
}

void ListSource::ReadRows(const Line& lines, const NodePlan& node, ListPlan& list) {
    for (const Line& line : lines.Parts) {
        if (line.Name.empty() || std::ranges::find(list.Rows, line.Name, &RowPlan::Name) != list.Rows.end())
            Refuse(values_.At(line), "each row has a name of its own");
        RowPlan row{.Name = line.Name, .Text = {}, .Icon = {}};
        for (const Line& field : line.Parts) {
            if (field.Name == "Text")
                row.Text = LineValues::TextOf(field);
            else if (field.Name == "Picture")
                row.Icon = values_.PictureOf(field);
            else if (field.Name != "English")
                Refuse(values_.At(field), "a row has no " + Quoted(field.Name));
        }
        // This waits for all fields of the row, so Text and English may come in either order. The
        // key is made of both names, such as "list/sign", which is why row names must differ
        // within a list.
        english_.Read(line, row.Text, node.Name + "/" + row.Name);
        list.Rows.push_back(std::move(row));
    }
}

}  // namespace Art
