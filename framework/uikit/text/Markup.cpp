/*
 * Splits a text into parts: stretches of text, pictures and values of variables, each with the
 * colour that holds there. ReadMarkup hands a text that may have tags to a Reader, which works in
 * two passes: FindTags collects the tags and pairs the two ends of each colour, then Read adds the
 * parts in order. What is no valid tag stays in the text. Parts hold views, so the text and the
 * variables have to outlive them. ShowMarkupColour affects texts that are read afterwards.
 */
#include "framework/uikit/text/Markup.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "framework/uikit/text/MarkupColours.h"

namespace Kui {

namespace {

// In bytes. Longer tags are not read, so each costs little, however many of them begin.
constexpr std::size_t LongestTag = 512;
// In units. A picture cannot be larger on either side.
constexpr float LargestPicture = 4096;

struct ShownColour {
    Colour Written;
    Colour Shown;
};
// Never destroyed, so that it can still be used while the program ends.
std::vector<ShownColour>& ShownColours() {
    static auto& colours = *new std::vector<ShownColour>;
    return colours;
}

// Reads a text piece by piece, from its front.
class Scanner {
public:
    explicit Scanner(std::string_view text) : rest_(text) {}

    bool Take(std::string_view word) {
        if (!rest_.starts_with(word)) return false;
        rest_.remove_prefix(word.size());
        return true;
    }
    bool TakeBlanks() {
        const std::size_t end = std::min(rest_.find_first_not_of(" \t"), rest_.size());
        rest_.remove_prefix(end);
        return end > 0;
    }
    // Takes "=", with blanks on either side.
    bool TakeEquals() {
        TakeBlanks();
        const bool isThere = Take("=");
        TakeBlanks();
        return isThere;
    }
    // Returns all before the character `end`, and takes that character, too. Empty if it is missing.
    std::optional<std::string_view> TakeUntil(char end) {
        const std::size_t length = rest_.find(end);
        if (length == std::string_view::npos) return std::nullopt;
        const std::string_view taken = rest_.substr(0, length);
        rest_.remove_prefix(length + 1);
        return taken;
    }
    std::string_view Rest() const { return rest_; }

private:
    std::string_view rest_;
};

std::string_view Trimmed(std::string_view text) {
    const std::size_t first = std::min(text.find_first_not_of(" \t"), text.size());
    text.remove_prefix(first);
    // For blank text, npos + 1 wraps to 0, so the result is empty.
    return text.substr(0, text.find_last_not_of(" \t") + 1);
}

std::optional<Colour> ReadColour(std::string_view text) {
    std::uint32_t rgb = 0;
    const char* const end = text.data() + text.size();
    // Wants "#" and six hexadecimal digits. from_chars has to reach the end, so "#12G456" is
    // refused.
    if (text.size() != 7 || text[0] != '#' ||
        std::from_chars(text.data() + 1, end, rgb, 16) != std::from_chars_result{end, std::errc()})
        return std::nullopt;
    const Colour written = Colour::Of(rgb);
    // Looked up once, while the text is read: a colour shown in place of another is not replaced
    // again, and existing parts keep theirs.
    const auto other = std::ranges::find(ShownColours(), written, &ShownColour::Written);
    return other != ShownColours().end() ? other->Shown : written;
}

std::optional<float> ReadLength(std::string_view text) {
    float length = 0;
    const char* const end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, length);
    // from_chars reads "nan", too; the negated comparison refuses it. "12px" is refused because
    // characters are left over.
    if (result.ec != std::errc() || result.ptr != end || !(length >= 0 && length <= LargestPicture))
        return std::nullopt;
    return length;
}

// A tag between two stretches of text.
struct Tag {
    enum class Kind { ColourBegins, ColourEnds, Picture, Variable } What = Kind::Picture;
    std::size_t Begin = 0;
    std::size_t End = 0;
    Kui::Colour Colour = {};
    TextPart Part = {};
    bool IsPaired = true;  // false if a colour has only one of its two tags
};

class Reader {
public:
    Reader(std::string_view text, Markup markup, const TextVariables& variables)
        : text_(text), markup_(markup), variables_(variables) {}

    void Read(std::vector<TextPart>& parts) {
        FindTags();
        std::size_t done = 0;
        const auto add = [&](TextPart part) {
            // The innermost colour wins; its end brings back the one around it.
            if (!colours_.empty()) part.Colour = colours_.back();
            parts.push_back(part);
        };
        const auto addText = [&](std::size_t end) {
            if (end > done) add({.Text = text_.substr(done, end - done)});
        };
        for (const Tag& tag : tags_) {
            // The value of done stays before an unpaired tag, so the tag's characters show as part
            // of the next stretch of text.
            if (!tag.IsPaired) continue;
            addText(tag.Begin);
            done = tag.End;
            if (tag.What == Tag::Kind::ColourBegins)
                colours_.push_back(tag.Colour);
            else if (tag.What == Tag::Kind::ColourEnds)
                colours_.pop_back();
            else
                add(tag.Part);
        }
        addText(text_.size());
    }

private:
    void FindTags() {
        // Places in tags_ of the colours still open, innermost last. Indices stay right while
        // tags_ grows, unlike pointers.
        std::vector<std::size_t> open;
        for (std::size_t at = text_.find_first_of("[<{"); at != std::string_view::npos;
             at = text_.find_first_of("[<{", at)) {
            std::optional<Tag> tag = ReadTag(text_.substr(at, LongestTag));
            if (!tag) {
                // Passes over one character only, since a tag can begin within what failed, as in
                // "[[color=#FF0000]".
                ++at;
                continue;
            }
            tag->Begin = at;
            // ReadTag counts End from the tag's start. For a tag of 8 characters at 5, End becomes
            // 13, and the search goes on there.
            at = tag->End += at;
            if (tag->What == Tag::Kind::ColourBegins) {
                tag->IsPaired = false;
                open.push_back(tags_.size());
            } else if (tag->What == Tag::Kind::ColourEnds) {
                tag->IsPaired = !open.empty();
                // An end closes the colour that was opened last, so colours nest.
                if (!open.empty()) tags_[open.back()].IsPaired = true, open.pop_back();
            }
            tags_.push_back(*tag);
        }
    }

    std::optional<Tag> ReadTag(std::string_view text) const {
        Scanner scanner(text);
        std::optional<Tag> tag;
        if (scanner.Take("["))
            tag = ReadColourTag(scanner);
        else if (markup_ != Markup::All)
            return std::nullopt;
        else if (scanner.Take("<"))
            tag = ReadPicture(scanner);
        else if (scanner.Take("{"))
            tag = ReadVariable(scanner);
        if (tag) tag->End = text.size() - scanner.Rest().size();
        if (tag && tag->What == Tag::Kind::Picture) tag->Part.Text = text.substr(0, tag->End);
        return tag;
    }

    static std::optional<Tag> ReadColourTag(Scanner& scanner) {
        if (scanner.Take("/color]")) return Tag{.What = Tag::Kind::ColourEnds};
        if (!scanner.Take("color") || !scanner.TakeEquals()) return std::nullopt;
        const auto value = scanner.TakeUntil(']');
        const auto colour = value ? ReadColour(Trimmed(*value)) : std::nullopt;
        if (!colour) return std::nullopt;
        return Tag{.What = Tag::Kind::ColourBegins, .Colour = *colour};
    }

    static std::optional<Tag> ReadPicture(Scanner& scanner) {
        if (!scanner.Take("img")) return std::nullopt;
        Tag tag{.What = Tag::Kind::Picture};
        // A blank must stand before each attribute. A blank before the closing characters also
        // gets in here and leaves by the break. So does an unknown attribute, which then fails the
        // test after the loop.
        while (scanner.TakeBlanks()) {
            std::string_view* const address = scanner.Take("src") ? &tag.Part.Picture : nullptr;
            float* const length = address                  ? nullptr
                                  : scanner.Take("width")  ? &tag.Part.Size.X
                                  : scanner.Take("height") ? &tag.Part.Size.Y
                                                           : nullptr;
            if (!address && !length) break;
            if (!scanner.TakeEquals()) return std::nullopt;
            // The value ends at the same kind of quote, so the other kind may stand inside it.
            // Without quotes the tag is refused.
            const char quote = scanner.Take("'") ? '\'' : scanner.Take("\"") ? '"' : 0;
            const auto value = quote ? scanner.TakeUntil(quote) : std::nullopt;
            if (!value) return std::nullopt;
            if (address) *address = *value;
            if (!length) continue;
            const auto number = ReadLength(Trimmed(*value));
            if (!number) return std::nullopt;
            *length = *number;
        }
        // Pictures come from packages only.
        if (!scanner.Take("/>") || !tag.Part.Picture.starts_with("ui://")) return std::nullopt;
        return tag;
    }

    std::optional<Tag> ReadVariable(Scanner& scanner) const {
        const auto inside = scanner.TakeUntil('}');
        const std::size_t equals = inside ? inside->find('=') : std::string_view::npos;
        // In "{a{b=1}" the first brace is refused, so that the search finds "{b=1}" next.
        // AsWritten relies on this.
        if (equals == std::string_view::npos || inside->find('{') != std::string_view::npos)
            return std::nullopt;
        const std::string_view name = Trimmed(inside->substr(0, equals));
        const auto set = variables_.find(name);
        // A variable's value goes into the part as it is; markup in it is not read. If the
        // variable is not set, the text after the first "=" stands in.
        return Tag{.What = Tag::Kind::Variable,
                   .Part = {.Text = set != variables_.end() ? std::string_view(set->second)
                                                            : Trimmed(inside->substr(equals + 1))}};
    }

    const std::string_view text_;
    const Markup markup_;
    const TextVariables& variables_;
    std::vector<Tag> tags_;
    std::vector<Colour> colours_;
};

}  // namespace

void ShowMarkupColour(const Colour& written, const Colour& shown) {
    // Leaves at most one entry for each written colour, so that ReadColour finds the latest.
    std::erase_if(ShownColours(), [&](const ShownColour& colour) { return colour.Written == written; });
    ShownColours().push_back({written, shown});
}

void ReadMarkup(std::string_view text, Markup markup, const TextVariables& variables,
                std::vector<TextPart>& parts) {
    // The parts can stay empty, as for a text of just a colour's two tags. An empty text gives one
    // empty part.
    parts.clear();
    // Most texts have no markup, and lists set many of them in a frame.
    if (markup == Markup::None || text.find_first_of("[<{") == std::string_view::npos)
        parts.push_back({.Text = text});
    else
        Reader(text, markup, variables).Read(parts);
}

// Every kind of markup needs one of these characters.
std::string AsWritten(std::string_view typed) {
    std::string text;
    for (const char sign : typed) {
        // "[" becomes "{=[}", a variable without a name whose default is "[". "=" needs this, too:
        // "{a=b}" becomes "{a{==}b}", of which only the inner braces are read, so it shows as
        // "{a=b}" again. Only Markup::All reads variables, and no variable may have an empty name,
        // or its value would show instead.
        if (sign == '[' || sign == '<' || sign == '=')
            text.append("{=").append(1, sign).append("}");
        else
            text += sign;
    }
    return text;
}

}  // namespace Kui
