#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "tools/art/SourceFile.h"
#include "tools/art/ui/UiSources.h"

namespace Art {

// What the lines of one source in art/ui say. A value that makes no sense is refused with its line.
class LineValues {
public:
    using Line = Varnis::TextNode;

    LineValues(const UiSources& sources, std::string package, std::string file)
        : sources_(sources), package_(std::move(package)), file_(std::move(file)) {}

    const UiSources& Sources() const noexcept { return sources_; }
    const std::string& Package() const noexcept { return package_; }
    Place At(const Line& line) const { return {file_, line.Line}; }
    Place FirstLine() const { return {file_, 1}; }
    // Null when there is none.
    static const Line* Find(const std::vector<Line>& lines, std::string_view name);

    bool IsYes(const Line& line) const;
    float Number(const Line& line) const;
    float NumberFrom(const Line& line, int least, int most) const;
    Kui::Vector2 Pair(const Line& line) const;
    // A single number stands for both.
    Kui::Vector2 PairOrOne(const Line& line) const;
    // One number for all sides, or one each for left, top, right and bottom.
    Kui::Sides SidesOf(const Line& line) const;
    // A colour of the palette, and its alpha when that is told.
    Kui::Colour Colour(const Line& line) const;
    Kui::Colour ColourOf(Words& words) const;
    // "\\n" begins another line.
    static std::string TextOf(const Line& line);

    // `names` are those of all values of Choice, in their order.
    template <class Choice>
    Choice Choose(const Line& line, std::string_view word,
                  std::initializer_list<std::string_view> names) const {
        return static_cast<Choice>(IndexOf(line, word, names));
    }
    template <class Choice>
    Choice Choose(const Line& line, std::initializer_list<std::string_view> names) const {
        return Choose<Choice>(line, line.Value, names);
    }
    Kui::NodeKind KindOf(const Line& line) const;
    static std::string NameOf(Kui::NodeKind kind);

    // The addresses of items that stand in this package or in a common one.
    std::string ComponentOf(const Line& line) const;
    std::string PictureOf(const Line& line) const { return PictureOf(At(line), line.Value); }
    std::string PictureOf(const Place& place, std::string_view name) const;
    std::string StyleOf(const Line& line) const;

private:
    int IndexOf(const Line& line, std::string_view word, std::initializer_list<std::string_view> names) const;

    const UiSources& sources_;
    const std::string package_;
    const std::string file_;
};

// A name in quotes, for messages.
std::string Quoted(std::string_view name);

}  // namespace Art
