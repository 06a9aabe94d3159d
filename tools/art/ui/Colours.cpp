/*
 * Makes the versions of something that exists in several colours, by putting one colour word in
 * place of another in names, texts, lines and palettes. VersionsOf turns the words of a Colours
 * line into a list, and each entry is then applied through InColour or NameOf.
 */
#include "tools/art/ui/Colours.h"

#include <algorithm>

#include "framework/core/util/TextOrder.h"
#include "tools/art/SourceFile.h"

namespace Art {

namespace {

// `from` must not be empty. The search goes on behind the inserted text, so a `to` that contains
// `from` is not replaced again.
void ReplaceAll(std::string& text, const std::string& from, const std::string& to) {
    for (std::size_t at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

bool IsAboutColours(const Varnis::TextNode& line) {
    return line.Name == "Colours";
}

}  // namespace

std::string ColourVersion::InColour(std::string text) const {
    if (From == To) return text;
    ReplaceAll(text, From, To);
    ReplaceAll(text, Varnis::ToLower(From), Varnis::ToLower(To));
    return text;
}

std::string ColourVersion::NameOf(const std::string& path) const {
    std::string name = InColour(path);
    // A name without the colour changes in its last character only: with Number 2, icon_bg0
    // becomes icon_bg2. A last "0" leaves room for numbers up to 9.
    if (name == path && Number > 0) name.back() = static_cast<char>(name.back() + Number);
    return name;
}

std::vector<Varnis::TextNode> ColourVersion::InColour(std::vector<Varnis::TextNode> lines) const {
    std::erase_if(lines, IsAboutColours);
    for (Varnis::TextNode& line : lines) {
        line.Name = InColour(std::move(line.Name));
        line.Value = InColour(std::move(line.Value));
        line.Parts = InColour(std::move(line.Parts));
    }
    return lines;
}

Palette ColourVersion::InColour(const Palette& palette) const {
    Palette changed = palette;
    // Colours are looked up in `palette` and not in the changed copy, so no shade sees an earlier
    // replacement. From Sky to Leaf, LightSky gets the colour of LightLeaf; a shade that To lacks
    // stays as it was.
    for (const std::string shade : {"", "Light", "Dark"})
        if (const Engine::Colour* const colour = palette.Find(shade + To)) changed.Set(shade + From, *colour);
    return changed;
}

std::vector<ColourVersion> VersionsOf(std::string_view colours) {
    const std::vector<std::string_view> names = WordsOf(colours);
    if (names.empty()) return {{}};
    std::vector<ColourVersion> versions;
    // "Sky Leaf Coral" gives Sky to Sky with 0, Sky to Leaf with 1 and Sky to Coral with 2. The
    // first has equal names, so InColour returns its text unchanged.
    for (const std::string_view name : names)
        versions.push_back({std::string(names[0]), std::string(name), static_cast<int>(versions.size())});
    return versions;
}

std::vector<ColourVersion> VersionsOf(const std::vector<Varnis::TextNode>& lines) {
    const auto found = std::ranges::find_if(lines, IsAboutColours);
    return VersionsOf(found != lines.end() ? std::string_view(found->Value) : std::string_view());
}

}  // namespace Art
