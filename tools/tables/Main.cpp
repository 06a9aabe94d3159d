#include <cstdlib>
#include <iostream>
#include <string>
#include <string_view>
#include <sys/ioctl.h>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Help.h"
#include "framework/data/lua/LumoraLuaAdapter.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "tools/tables/SheetText.h"
#include "tools/tables/TreeCheck.h"

using namespace Varnis;

namespace {

constexpr std::string_view Usage =
    R"(tables print FOLDER/Item.xlsx SHEET    the rows as a table that fits the terminal
tables text FOLDER/Item.xlsx SHEET     a line for each cell, to compare versions with diff
tables check DATA_ROOT                 finds what is broken: rows, texts, and what they name
)";

int TerminalWidth() {
    winsize size{};
    if (ioctl(STDOUT_FILENO, TIOCGWINSZ, &size) == 0 && size.ws_col > 0) return size.ws_col;
    return 120;
}

void ShowSheet(const std::string& workbook, const std::string& sheet, bool asTable) {
    LumoraLuaAdapter adapter;
    LuaTemplateLoader(adapter).LoadLuaTable(
        workbook, sheet, [&](std::string_view, const Ref<ILuaTable>& table) {
            if (asTable)
                Tools::Tables::PrintTable(std::cout, *table, TerminalWidth());
            else
                Tools::Tables::PrintLines(std::cout, *table);
        });
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    Exception::SetStackDepth(0);
    Log::LoggerFactory::Silence();
    const std::string_view command = argc > 1 ? argv[1] : "";
    try {
        if (argc == 3 && command == "check") return Tools::Tables::CheckTree(argv[2]) ? 0 : 1;
        if (argc == 4 && (command == "print" || command == "text")) {
            ShowSheet(argv[2], argv[3], command == "print");
            return 0;
        }
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
    std::cerr << Usage;
    return 2;
}
