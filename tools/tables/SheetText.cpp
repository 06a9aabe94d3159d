#include "tools/tables/SheetText.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "framework/core/util/Utf16.h"
#include "framework/data/tables/LuaTemplateLoader.h"

namespace Tools::Tables {

using namespace Varnis;

namespace {

constexpr int LongestCell = 28;

std::string TextOf(const Value& cell) {
    const auto table = ObjectOf<ILuaTable>(cell);
    if (table == nullptr) return cell.ToString();
    std::string text;
    int next = 1;
    table->ForEach([&](const Value& key, const Value& value) {
        text += text.empty() ? "" : ", ";
        const bool isListed = key == Value(static_cast<double>(next));
        if (isListed) ++next;
        text += (isListed ? "" : key.ToString() + " = ") + TextOf(value);
    });
    return "{" + text + "}";
}

// Characters of Chinese, Japanese and Korean, and most symbols, take two columns.
int WidthOf(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> wide[] = {
        {0x1100, 0x115F}, {0x2E80, 0xA4CF}, {0xAC00, 0xD7A3},   {0xF900, 0xFAFF},  {0xFE30, 0xFE6F},
        {0xFF00, 0xFF60}, {0xFFE0, 0xFFE6}, {0x1F300, 0x1FAFF}, {0x20000, 0x3FFFD}};
    return std::ranges::any_of(
               wide, [&](const auto& range) { return character >= range.first && character <= range.second; })
               ? 2
               : 1;
}

// The text on one line, cut where it gets too long.
struct Cell {
    std::string Text;
    int Width = 0;

    Cell() = default;
    explicit Cell(std::string_view text) {
        while (!text.empty()) {
            const Utf8Character character = FirstCharacter(text);
            const bool isControl = character.code < ' ';
            const int width = WidthOf(character.code);
            if (Width + width > LongestCell - (character.size < text.size() ? 1 : 0)) {
                Text += "…";
                ++Width;
                return;
            }
            Text += isControl ? " " : text.substr(0, character.size);
            Width += width;
            text.remove_prefix(character.size);
        }
    }
};

struct Sheet {
    std::vector<std::string> Names;
    std::vector<std::pair<std::string, std::map<int, Value>>> Rows;

    explicit Sheet(const ILuaTable& table) {
        const auto numberOf = [](const Value& key) {
            return key.Is<double>() ? static_cast<int>(key.As<double>()) : 0;
        };
        std::map<int, std::string> head;
        if (const auto keys = ObjectOf<ILuaTable>(table.Get(LuaTemplateLoader::KEY_TEXT)))
            keys->ForEach(
                [&](const Value& column, const Value& name) { head[numberOf(column)] = name.ToString(); });
        for (const auto& [column, name] : head) {
            Names.resize(static_cast<std::size_t>(std::max(column, 1)));
            Names.back() = name;
        }
        table.ForEach([&](const Value& key, const Value& row) {
            if (key == Value(LuaTemplateLoader::KEY_TEXT)) return;
            auto& cells = Rows.emplace_back(key.ToString(), std::map<int, Value>()).second;
            if (const auto values = ObjectOf<ILuaTable>(row))
                values->ForEach(
                    [&](const Value& column, const Value& cell) { cells[numberOf(column)] = cell; });
        });
    }
};

}  // namespace

void PrintTable(std::ostream& output, const ILuaTable& table, int width) {
    const Sheet sheet(table);
    const std::size_t columns = sheet.Names.size();
    std::vector<std::vector<Cell>> lines(1);
    for (const std::string& name : sheet.Names) lines[0].emplace_back(name);
    for (const auto& [key, cells] : sheet.Rows) {
        std::vector<Cell>& line = lines.emplace_back(columns);
        for (const auto& [column, value] : cells)
            if (column >= 1 && column <= static_cast<int>(columns))
                line[static_cast<std::size_t>(column - 1)] = Cell(TextOf(value));
    }
    std::vector<int> widths(columns);
    for (const auto& line : lines)
        for (std::size_t i = 0; i < columns; ++i) widths[i] = std::max(widths[i], line[i].Width);

    for (std::size_t begin = 0; begin < columns;) {
        std::vector<std::size_t> shown{0};
        int used = widths[0];
        std::size_t end = std::max<std::size_t>(begin, 1);
        while (end < columns && (shown.size() == 1 || used + 2 + widths[end] <= width)) {
            used += 2 + widths[end];
            shown.push_back(end++);
        }
        if (begin > 0) output << '\n';
        for (const auto& line : lines) {
            std::string text;
            for (const std::size_t column : shown) {
                text += line[column].Text;
                text.append(static_cast<std::size_t>(widths[column] - line[column].Width + 2), ' ');
            }
            output << text.substr(0, text.find_last_not_of(' ') + 1) << '\n';
        }
        begin = end;
    }
}

void PrintLines(std::ostream& output, const ILuaTable& table) {
    const Sheet sheet(table);
    for (const auto& [key, cells] : sheet.Rows) {
        output << key << '\n';
        for (const auto& [column, value] : cells) {
            const auto index = static_cast<std::size_t>(column - 1);
            const bool hasName = index < sheet.Names.size() && !sheet.Names[index].empty();
            output << "    " << (hasName ? sheet.Names[index] : "column " + std::to_string(column)) << " = "
                   << TextOf(value) << '\n';
        }
    }
}

}  // namespace Tools::Tables
