/*
 * Builds a WorkBook from an XML document in two passes. The first walks three levels of elements
 * (sheets, rows, cells) and copies names, numbers and texts. The second sets the pointers from
 * each part to its owner, which is possible only when the vectors have stopped growing. Afterwards
 * nothing may be added to Sheets that could move them, or those pointers dangle.
 */
#include "framework/data/tables/csv/WorkBook.h"

#include <charconv>
#include <string_view>

namespace Varnis {

namespace {

template <class Read>
void ForEachElement(const pugi::xml_node& parent, const Read& read) {
    for (const pugi::xml_node& child : parent) {
        if (child.type() != pugi::node_element)
            throw FormatException("Only elements can stand in <" + std::string(parent.name()) + ">.");
        read(child);
    }
}

int NumberOf(const pugi::xml_node& element, const char* name) {
    const std::string_view text = element.attribute(name).value();
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole attribute must be a number that fits an int. An empty or missing one, "12a" and "
    // 12" all throw.
    if (error != std::errc() || end != text.data() + text.size())
        throw FormatException("<" + std::string(element.name()) + "> needs a number as \"" + name + "\".");
    return number;
}

}  // namespace

std::unique_ptr<WorkBook> WorkBook::LoadFromXML(const XmlDocument& doc) {
    const pugi::xml_node root = doc->document_element();
    auto book = std::make_unique<WorkBook>();
    book->Name = root.attribute("name").value();
    ForEachElement(root, [&](const pugi::xml_node& sheetElement) {
        // The reference stays valid while the rows are read, because the next sheet is added only
        // after this callback has returned.
        Sheet& sheet =
            book->Sheets.emplace_back(Sheet{.Name = sheetElement.attribute("name").value(), .Rows = {}});
        ForEachElement(sheetElement, [&](const pugi::xml_node& rowElement) {
            Row& row = sheet.Rows.emplace_back(Row{.RowIndex = NumberOf(rowElement, "r"), .Cells = {}});
            ForEachElement(rowElement, [&](const pugi::xml_node& cell) {
                row.Cells.push_back({.RowIndex = NumberOf(cell, "r"),
                                     .ColumnIndex = NumberOf(cell, "c"),
                                     .Text = XmlUtil::GetXmlNodeText(cell)});
            });
        });
    });
    // Until now, sheets and rows have moved in memory.
    for (Sheet& sheet : book->Sheets) {
        sheet.OwnWorkBook = book.get();
        for (Row& row : sheet.Rows) {
            row.OwnSheet = &sheet;
            for (Cell& cell : row.Cells) cell.OwnSheet = &sheet;
        }
    }
    // Returning moves only the unique_ptr. The book keeps its address, so OwnWorkBook stays right.
    return book;
}

}  // namespace Varnis
