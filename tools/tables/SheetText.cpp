#include "tools/tables/SheetText.h"

#include <algorithm>

#include "framework/core/base/DepthLimit.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Utf16.h"
#include "framework/data/tables/LuaTemplateLoader.h"
#include "framework/data/tables/LuaValues.h"

namespace Tools::Tables {

using namespace Varnis;

namespace {

constexpr int LongestCell = 28;

// The limit is needed, since a table may contain itself, or another one again and again.
constexpr std::size_t LongestText = 1 << 20;

// Adds a cell on one line, with the numbers and texts that the game would read.
void AddText(std::string& text, const Value& cell, int depth) {
    const auto table = ObjectOf<ILuaTable>(cell);
    if (table == nullptr) {
        const Text content = LuaValueToObject<Text>(cell);
        for (const char c : content.View()) {
            const bool isControl = (c >= 0 && c < ' ') || c == 127;
            text += !isControl ? std::string(1, c) : c == '\n' ? "\\n" : "\\" + std::to_string(c);
        }
    } else if (depth == DepthLimit || text.size() > LongestText) {
        text += "…";
    } else {
        text += '{';
        const std::size_t begin = text.size();
        int next = 1;
        table->ForEach([&](const Value& key, const Value& value) {
            if (text.size() > begin) text += ", ";
            if (key == Value(static_cast<double>(next))) {
                ++next;
            } else {
                AddText(text, key, depth + 1);
                text += " = ";
            }
            AddText(text, value, depth + 1);
        });
        text += '}';
    }
}

std::string TextOf(const Value& cell) {
    std::string text;
    AddText(text, cell, 0);
    return text;
}

// Chinese, Japanese and Korean characters and most symbols are two columns wide.
int WidthOf(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> wide[] = {
        {0x1100, 0x115F}, {0x2E80, 0xA4CF}, {0xAC00, 0xD7A3},   {0xF900, 0xFAFF},  {0xFE30, 0xFE6F},
        {0xFF00, 0xFF60}, {0xFFE0, 0xFFE6}, {0x1F300, 0x1FAFF}, {0x20000, 0x3FFFD}};
    return std::ranges::any_of(
               wide, [&](const auto& range) { return character >= range.first && character <= range.second; })
               ? 2
               : 1;
}

// A text that is cut if it gets too long.
struct Cell {
    std::string Text;
    int Width = 0;

    Cell() = default;
    explicit Cell(std::string_view text) {
        while (!text.empty()) {
            const Utf8Character character = FirstCharacter(text);
            const int width = WidthOf(character.code);
            if (Width + width > LongestCell - (character.size < text.size() ? 1 : 0)) {
                Text += "…";
                ++Width;
                return;
            }
            Text += text.substr(0, character.size);
            Width += width;
            text.remove_prefix(character.size);
        }
    }
};

}  // namespace

std::vector<Column> ColumnsOf(const ILuaTable& sheet) {
    const auto head = ObjectOf<ILuaTable>(sheet.Get(LuaTemplateLoader::KEY_TEXT));
    if (head == nullptr) throw Exception("The sheet has no header.");
    std::vector<Column> columns;
    head->ForEach([&](const Value& key, const Value& name) { columns.push_back({key, TextOf(name)}); });
    return columns;
}

void ForEachRow(const ILuaTable& sheet,
                const std::function<void(const Value& key, const ILuaTable& cells)>& visit) {
    sheet.ForEach([&](const Value& key, const Value& row) {
        if (key == Value(LuaTemplateLoader::KEY_TEXT)) return;
        const auto cells = ObjectOf<ILuaTable>(row);
        if (cells == nullptr) throw Exception(Format("The row {0} is no table.", TextOf(key)));
        visit(key, *cells);
    });
}

void PrintTable(std::ostream& output, const ILuaTable& sheet, int width) {
    const std::vector<Column> head = ColumnsOf(sheet);
    const std::size_t columns = head.size();
    std::vector<std::vector<Cell>> lines(1);
    for (const Column& column : head) lines[0].emplace_back(column.Name);
    ForEachRow(sheet, [&](const Value&, const ILuaTable& cells) {
        std::vector<Cell>& line = lines.emplace_back();
        for (const Column& column : head) line.emplace_back(TextOf(cells.Get(column.Key)));
    });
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

void PrintLines(std::ostream& output, const ILuaTable& sheet) {
    const std::vector<Column> head = ColumnsOf(sheet);
    ForEachRow(sheet, [&](const Value& rowKey, const ILuaTable& cells) {
        output << TextOf(rowKey) << '\n';
        cells.ForEach([&](const Value& key, const Value& cell) {
            const auto column = std::ranges::find(head, key, &Column::Key);
            output << "    " << (column != head.end() ? column->Name : "column " + TextOf(key)) << " = "
                   << TextOf(cell) << '\n';
        });
    });
}

}  // namespace Tools::Tables
