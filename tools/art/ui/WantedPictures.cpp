#include "tools/art/ui/WantedPictures.h"

#include <algorithm>
#include <cmath>

#include "framework/data/lua/LuaState.h"
#include "framework/uikit/text/Paragraph.h"
#include "tools/art/SourceFile.h"

namespace Art {

using Varnis::LuaReference;
using Varnis::Ref;
using Varnis::Value;

namespace {

// A table is a script that returns rows by their ids. "_key_" has the names of the columns.
class DesignTable {
public:
    DesignTable(const std::filesystem::path& file, const Place& place) : place_(place) {
        if (!std::filesystem::exists(file)) Refuse(place, "there is no table " + file.string());
        table_ = TableIn(lua_->RunFile(file.string()));
        if (table_) columns_ = TableIn(lua_->Get(*table_, Value(std::string("_key_"))));
        if (!columns_) Refuse(place, file.string() + " is no design table");
    }

    std::set<std::string> TextsIn(std::string_view column) {
        const Value index = IndexOf(column);
        std::set<std::string> texts;
        for (const auto& [id, row] : lua_->Pairs(*table_)) {
            const Ref<LuaReference> cells = TableIn(row);
            if (!cells || cells->Address() == columns_->Address()) continue;
            if (std::string text = TextIn(lua_->Get(*cells, index)); !text.empty())
                texts.insert(std::move(text));
        }
        return texts;
    }

private:
    static Ref<LuaReference> TableIn(const Value& value) {
        const Ref<LuaReference> reference =
            value.Is<Ref<LuaReference>>() ? value.As<Ref<LuaReference>>() : nullptr;
        return reference && reference->IsTable() ? reference : nullptr;
    }
    static std::string TextIn(const Value& value) {
        return value.Is<std::string>() ? value.As<std::string>() : std::string();
    }

    Value IndexOf(std::string_view column) {
        for (const auto& [index, name] : lua_->Pairs(*columns_))
            if (TextIn(name) == column) return index;
        Refuse(place_, "this table has no column \"" + std::string(column) + "\"");
    }

    const Place place_;
    const std::shared_ptr<Varnis::LuaState> lua_ =
        std::make_shared<Varnis::LuaState>(Varnis::LuaState::Settings{});
    Ref<LuaReference> table_;
    Ref<LuaReference> columns_;
};

}  // namespace

std::map<std::string, std::set<std::string>> ReadWantedPictures(const std::filesystem::path& list,
                                                                const std::filesystem::path& tables) {
    std::map<std::string, std::set<std::string>> wanted;
    for (const Varnis::TextNode& package : ReadSource(list))
        for (const Varnis::TextNode& line : package.Parts) {
            DesignTable table(tables / (line.Name + ".lua"), {list.string(), line.Line});
            for (const std::string_view column : WordsOf(line.Value))
                wanted[package.Name].merge(table.TextsIn(column));
        }
    return wanted;
}

std::shared_ptr<Engine::Texture> DrawPlaceholder(Fonts::Font& font, const Palette& palette,
                                                 const std::string& name, int side) {
    const auto picture = Engine::Texture::Create(side, side);
    const Engine::Colour paper = palette["Stone"], ink = palette["Ink"];
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) picture->SetPixel(x, y, paper);

    const float margin = static_cast<float>(side) / 16, room = static_cast<float>(side) - 2 * margin;
    const auto style = std::make_shared<Kui::TextStyle>();
    style->Size = room / 4;
    const Kui::Paragraph::Piece piece{name, style};
    Kui::Paragraph text;
    text.Lay(Kui::FontList(font), std::span(&piece, 1),
             {Kui::Vector2(room), Kui::Fit::Wrap, Kui::Align::Middle, Kui::Align::Middle});
    Fonts::GlyphPicture glyph;
    for (const Kui::Paragraph::PlacedLetter& letter : text.Letters()) {
        font.Draw(letter.Glyph, style->Size * text.Shrink(), 0, 0, glyph);
        const int left = static_cast<int>(std::lround(letter.Place.X + margin)) + glyph.X;
        const int top = static_cast<int>(std::lround(letter.Place.Y + margin)) + glyph.Y;
        for (int y = 0; y < glyph.Height; ++y)
            for (int x = 0; x < glyph.Width; ++x) {
                const int column = left + x, row = side - 1 - (top + y);
                const int coverage = glyph.Coverage[static_cast<std::size_t>(y * glyph.Width + x)];
                if (column < 0 || row < 0 || column >= side || row >= side || coverage < 128) continue;
                picture->SetPixel(column, row, ink);
            }
    }
    return picture;
}

}  // namespace Art
