#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/reflect/xml/XmlDocument.h"

namespace Varnis {

// A workbook that was saved as XML: an element for each sheet, in it one for each row, in it one for each
// cell. The sheets have names, rows and cells their numbers, "r" and "c"; what the elements are called does
// not matter.
struct WorkBook {
    struct Sheet;

    struct Cell {
        const Sheet* OwnSheet = nullptr;
        int RowIndex = 0;
        int ColumnIndex = 0;
        std::string Text;
    };
    struct Row {
        const Sheet* OwnSheet = nullptr;
        int RowIndex = 0;
        std::vector<Cell> Cells;
    };
    struct Sheet {
        const WorkBook* OwnWorkBook = nullptr;
        std::string Name;
        std::vector<Row> Rows;
    };

    WorkBook() = default;
    WorkBook(const WorkBook&) = delete;
    WorkBook& operator=(const WorkBook&) = delete;

    std::string Name;
    std::vector<Sheet> Sheets;

    // Sheets, rows and cells keep the order of the document. Anything between the elements that is no
    // element, or a missing number, raises a FormatException.
    static std::unique_ptr<WorkBook> LoadFromXML(const XmlDocument& doc);
};

}  // namespace Varnis
