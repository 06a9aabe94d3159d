#pragma once

#include <string>

#include "tables/sheets/GameDataManager.h"
#include "tests/framework/core/stream/TempFolder.h"

// A data root with every sheet of the game. Sheets that a test does not fill have no rows.
class TableFolder {
public:
    TableFolder() {
        const auto write = [this](std::string_view workbook, std::string_view sheet, const auto&) {
            Write(std::string(workbook) + "/" + std::string(sheet), "'Id'", "");
        };
        const Kavra::Data::GameSheets sheets;
        ForEachSheet(sheets, write);
        ForEachClientSheet(sheets, write);
        Write("Common.xlsx/Common", "'Id', 'FieldId', 'Value2'", R"(
            [1] = {1, "defaulthair", "100001"}, [2] = {2, "defaultface", "101001"},
            [3] = {3, "DefaultBoySkin", "110001"}, [4] = {4, "DefaultGirlSkin", "100001;101001"})");
    }

    // `rows` as "[7] = {7, 'Hat'}, …"
    void Write(const std::string& sheet, const std::string& columns, const std::string& rows) {
        folder_.Write("templates/templates_lua/" + sheet + ".lua",
                      "return {_key_ = {" + columns + "}, " + rows + "}");
    }

    std::string Root() const { return folder_.Path().string(); }

private:
    const TempFolder folder_;
};
