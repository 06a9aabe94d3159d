/*
 * Turns the text that describes a font into a FontFile. The reader walks the nodes of the text,
 * gathers the fields of each face, has CutFaceDown shrink its file and appends the result, so
 * faces keep the order of the text. Notices collect in the font on the way, and the licence text
 * joins them at the end. Errors raised inside a node pass through At, which puts the place in
 * front.
 */
#include "tools/art/fonts/FontSource.h"

#include <charconv>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/core/util/TextNode.h"
#include "tools/art/fonts/FaceCutter.h"

namespace Art {
namespace {

using Varnis::TextNode;

// The whole text has to be the number: empty text, a value out of range and leftover characters
// raise. With base 16, "0x20" raises too, since reading stops at the x.
template <class Number, class... Format>
Number ReadNumber(std::string_view text, Format... format) {
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, format...);
    if (error != std::errc() || end != text.data() + text.size())
        throw Varnis::FormatException("this is no number: \"" + std::string(text) + "\"");
    return number;
}

// Reads ranges of characters, in hexadecimal digits: "20-17F 2122".
std::vector<std::pair<char32_t, char32_t>> ReadRanges(std::string_view text) {
    std::vector<std::pair<char32_t, char32_t>> ranges;
    while (!text.empty()) {
        const std::string_view range = text.substr(0, text.find(' '));
        // The last range has no space behind it, so the step is limited to what is left. Two
        // spaces in a row give an empty range, which ReadNumber rejects.
        text.remove_prefix(std::min(range.size() + 1, text.size()));
        // Without a dash this is the length of the range, and one character is both first and
        // last. "20-17F" has its dash at 2 and gives 0x20 to 0x17F.
        const std::size_t dash = std::min(range.find('-'), range.size());
        const auto first = ReadNumber<std::uint32_t>(range.substr(0, dash), 16);
        const auto last =
            dash == range.size() ? first : ReadNumber<std::uint32_t>(range.substr(dash + 1), 16);
        if (last < first || last > 0x10FFFF)
            throw Varnis::FormatException("these are no characters: \"" + std::string(range) + "\"");
        ranges.emplace_back(first, last);
    }
    return ranges;
}

class SourceReader {
public:
    explicit SourceReader(const std::filesystem::path& path) : path_(path) {}

    // Moves the font out at the end, so a reader serves for one call.
    Fonts::FontFile Read() {
        for (const TextNode& node : Varnis::ReadNodes(path_.string(), Varnis::CUtils::ReadAllText(path_))) {
            At(node, [&] {
                if (node.Name == "licence") {
                    licence_ = Varnis::CUtils::ReadAllText(path_.parent_path() / node.Value);
                } else if (node.Name == "faces") {
                    for (const TextNode& face : node.Parts) At(face, [&] { ReadFace(face); });
                } else {
                    throw Varnis::FormatException("a font has no \"" + node.Name + "\"");
                }
            });
        }
        // This also catches a text whose faces are all optional and missing.
        if (font_.Faces.empty() || licence_.empty())
            throw Varnis::FormatException(path_.string() + ": a font needs faces and a licence");
        // Added last, so that it follows the notices of the faces wherever the text names it.
        font_.Licence += "\n" + licence_;
        return std::move(font_);
    }

private:
    void ReadFace(const TextNode& face) {
        std::string package, file, name;
        std::vector<std::pair<char32_t, char32_t>> characters;
        float growth = 0;
        bool isOptional = false;
        // All fields are read before the file is looked for, so their order is free and a wrong
        // field raises even in a face that is then skipped.
        for (const TextNode& field : face.Parts) {
            At(field, [&] {
                if (field.Name == "package") {
                    package = field.Value;
                } else if (field.Name == "file") {
                    file = field.Value;
                } else if (field.Name == "name") {
                    name = field.Value;
                } else if (field.Name == "growth") {
                    growth = ReadNumber<float>(field.Value);
                } else if (field.Name == "characters") {
                    characters = ReadRanges(field.Value);
                } else if (field.Name == "optional") {
                    // Any other value counts as no.
                    isOptional = field.Value == "yes";
                } else {
                    throw Varnis::FormatException("a face has no \"" + field.Name + "\"");
                }
            });
        }
        if (!std::filesystem::exists(file) && isOptional) return;
        if (!std::filesystem::exists(file))
            throw Varnis::FormatException("there is no file \"" + file + "\"; install the package " +
                                          package);
        CutFace cut = CutFaceDown(file, name, characters);
        font_.Faces.push_back({std::move(cut.Bytes), growth});
        font_.Licence += name + ": " + cut.Copyright + "\n";
    }

    // Adds file and line to what goes wrong, once.
    template <class Action>
    void At(const TextNode& node, Action action) {
        try {
            action();
        } catch (const Varnis::Exception& error) {
            // Calls of At nest: a wrong field passes through those for the field, its face and
            // "faces". The innermost one adds its line, and the others pass the error on
            // unchanged.
            if (std::exchange(hasPlace_, true)) throw;
            throw Varnis::FormatException(path_.string() + ":" + std::to_string(node.Line) + ": " +
                                          error.what());
        }
    }

    // Only a reference, so the path has to outlive the reader.
    const std::filesystem::path& path_;
    Fonts::FontFile font_;
    std::string licence_;
    bool hasPlace_ = false;
};

}  // namespace

Fonts::FontFile ReadFontSource(const std::filesystem::path& path) {
    return SourceReader(path).Read();
}

}  // namespace Art
