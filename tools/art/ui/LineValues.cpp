/*
 * Reads the value of a source line as a number, pair, colour, choice or address, and refuses it
 * with file and line when it does not fit. Numbers and colours are taken word by word through
 * Words, choices by their position in a list of names, and items by asking UiSources. The methods
 * change nothing in the object, so they can be called in any order.
 */
#include "tools/art/ui/LineValues.h"

#include <algorithm>

namespace Art {

using namespace Kui;

namespace {

// The order is that of NodeKind, because KindOf turns a position into a kind and NameOf turns it
// back. A new kind needs its name at the same position.
constexpr std::initializer_list<std::string_view> KindNames = {
    "component", "label", "button", "progress", "slider", "combo", "list",
    "group",     "image", "loader", "text",     "graph",  "input"};

}  // namespace

std::string Quoted(std::string_view name) {
    return "\"" + std::string(name) + "\"";
}

// The first line of that name wins. The pointer leads into `lines` and holds only as long as that
// vector is not changed.
const LineValues::Line* LineValues::Find(const std::vector<Line>& lines, std::string_view name) {
    const auto found = std::ranges::find(lines, name, &Line::Name);
    return found != lines.end() ? &*found : nullptr;
}

bool LineValues::IsYes(const Line& line) const {
    return Choose<int>(line, {"no", "yes"}) == 1;
}

float LineValues::Number(const Line& line) const {
    Words words(line.Value, At(line));
    const float number = words.NextNumber(line.Name);
    words.End();
    return number;
}

float LineValues::NumberFrom(const Line& line, int least, int most) const {
    const float number = Number(line);
    // Both limits are allowed. The condition is negated as a whole so that NaN, for which each
    // comparison is false, is refused too.
    if (!(number >= static_cast<float>(least) && number <= static_cast<float>(most)))
        Refuse(At(line),
               line.Name + " is a number from " + std::to_string(least) + " to " + std::to_string(most));
    return number;
}

Vector2 LineValues::Pair(const Line& line) const {
    Words words(line.Value, At(line));
    const float first = words.NextNumber(line.Name), second = words.NextNumber(line.Name);
    words.End();
    return {first, second};
}

Vector2 LineValues::PairOrOne(const Line& line) const {
    // "8" gives 8 and 8, while "16 8" goes to Pair, as does any other count of words.
    return WordsOf(line.Value).size() == 1 ? Vector2(Number(line)) : Pair(line);
}

Sides LineValues::SidesOf(const Line& line) const {
    Words words(line.Value, At(line));
    const float left = words.NextNumber(line.Name);
    // One number is enough; as soon as a second word follows, all four are read, in the order
    // left, top, right, bottom.
    if (words.IsAtEnd()) return {left, left, left, left};
    const float top = words.NextNumber(line.Name), right = words.NextNumber(line.Name);
    const float bottom = words.NextNumber(line.Name);
    words.End();
    return {left, top, right, bottom};
}

Kui::Colour LineValues::Colour(const Line& line) const {
    Words words(line.Value, At(line));
    Kui::Colour colour = ColourOf(words);
    if (!words.IsAtEnd()) colour.A = AlphaOf(words.NextNumber("the alpha"));
    words.End();
    return colour;
}

// Takes just one word and leaves the rest to the caller, so a colour can stand among other values.
// Colour reads an alpha behind it.
Kui::Colour LineValues::ColourOf(Words& words) const {
    const std::string_view name = words.Next("a colour");
    const Engine::Colour* const found = sources_.Palette().Find(name);
    if (!found) Refuse(words.Where(), "there is no colour " + Quoted(name));
    return *found;
}

std::string LineValues::TextOf(const Line& line) {
    std::string text = line.Value;
    // The two characters of a written "\n" become one line break, so the search goes on one place
    // further.
    for (std::size_t at = text.find("\\n"); at != std::string::npos; at = text.find("\\n", at + 1))
        text.replace(at, 2, "\n");
    return text;
}

int LineValues::IndexOf(const Line& line, std::string_view word,
                        std::initializer_list<std::string_view> names) const {
    // The position becomes the value of the enum in Choose: with "column", "row" and "grid", the
    // word "grid" gives 2. A name left out or moved would shift the values behind it.
    const auto found = std::ranges::find(names, word);
    if (found != names.end()) return static_cast<int>(found - names.begin());
    std::string all;
    for (const std::string_view name : names) all += (all.empty() ? "" : ", ") + std::string(name);
    Refuse(At(line), Quoted(word) + " is none of these: " + all);
}

NodeKind LineValues::KindOf(const Line& line) const {
    return Choose<NodeKind>(line, KindNames);
}

std::string LineValues::NameOf(NodeKind kind) {
    return std::string(KindNames.begin()[static_cast<int>(kind)]);
}

// ---- Items

std::string LineValues::ComponentOf(const Line& line) const {
    // An empty address means that neither this package nor a common one has the item.
    std::string address = sources_.AddressOfComponent(package_, line.Value);
    if (address.empty()) Refuse(At(line), "there is no component " + Quoted(line.Value));
    return address;
}

std::string LineValues::PictureOf(const Place& place, std::string_view name) const {
    std::string address = sources_.AddressOfPicture(package_, name);
    if (address.empty()) Refuse(place, "there is no picture " + Quoted(name));
    return address;
}

std::string LineValues::StyleOf(const Line& line) const {
    if (!sources_.HasStyle(line.Value)) Refuse(At(line), "there is no text style " + Quoted(line.Value));
    return line.Value;
}

}  // namespace Art
