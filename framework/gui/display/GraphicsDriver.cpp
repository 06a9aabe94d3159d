/*
 * Keeps the pointer to the driver in use and holds the text work that needs no knowledge of the
 * engine. Constructing a driver publishes it, and Instance and Needed read it from there. Line
 * breaking asks FindWord whether a word follows the split and then searches backwards for a blank,
 * while measuring and empty pictures rest on functions that a derived driver supplies.
 */
#include "framework/gui/display/GraphicsDriver.h"

#include <cctype>
#include <limits>
#include <re2/re2.h>
#include <string>
#include <vector>

#include "framework/core/util/Utf16.h"

namespace Varnis::GUI::Display {

namespace {

GraphicsDriver* s_instance = nullptr;

}  // namespace

GraphicsDriver::GraphicsDriver() {
    s_instance = this;
}

GraphicsDriver::~GraphicsDriver() {
    // An older driver may be destroyed after a newer one took its place, so only the current one
    // clears the pointer.
    if (s_instance == this) s_instance = nullptr;
}

GraphicsDriver* GraphicsDriver::Instance() noexcept {
    return s_instance;
}

GraphicsDriver& GraphicsDriver::Needed() {
    if (s_instance == nullptr) throw NullReferenceException();
    return *s_instance;
}

bool GraphicsDriver::IsEmoji(std::string_view text, int i, int& len) const {
    const auto unit = static_cast<std::size_t>(i);
    const bool isPair =
        unit + 1 < LengthUtf16(text) && (ToUtf16(SubstringUtf16(text, unit, 1)).front() & 0xFC00) == 0xD800;
    len = isPair ? 2 : 1;
    return isPair;
}

std::size_t GraphicsDriver::FindWord(std::string_view text) {
    // Letters, marks, digits, and signs that join words.
    static const auto& word = *new re2::RE2("([\\pL\\p{Mn}\\p{Nd}\\p{Pc}])");
    // Most texts begin with an ASCII letter, which needs no regular expression.
    std::size_t plain = 0;
    while (plain < text.size() && static_cast<unsigned char>(text[plain]) < 0x80) {
        if (std::isalnum(static_cast<unsigned char>(text[plain])) || text[plain] == '_') return plain;
        ++plain;
    }
    // RE2 lets `found` point into the text itself, so the pointer difference below counts from the
    // start of the whole text, skipped ASCII bytes included.
    re2::StringPiece found;
    if (!re2::RE2::PartialMatch(re2::StringPiece(text.data() + plain, text.size() - plain), word, &found))
        return std::string_view::npos;
    return static_cast<std::size_t>(found.data() - text.data());
}

void GraphicsDriver::MeasureBeginnings(const Text& text, float size, FontStyle style, int borderTime,
                                       std::vector<float>& widths, float& height) {
    widths.clear();
    for (std::size_t unit = 0, length = LengthUtf16(text); unit < length; ++unit) {
        float width = 0;
        // The largest float as limit leaves only the sizes of interest. The height that remains is
        // that of the whole text; an empty text leaves it untouched.
        TestTextLineBreak(SubstringUtf16(text, 0, unit + 1), size, style, borderTime,
                          std::numeric_limits<float>::max(), width, height);
        widths.push_back(width);
    }
}

bool GraphicsDriver::TestTextSpellBreak(std::string_view regionText, int splitIndex,
                                        int& spellSplitIndex) const {
    spellSplitIndex = splitIndex;
    const std::u16string units = ToUtf16(regionText);
    if (splitIndex < 0 || static_cast<std::size_t>(splitIndex) > units.size()) throw ArgumentException();
    const auto split = static_cast<std::size_t>(splitIndex);
    if (MAX_WORDS_CHAR_COUNT < 1 ||
        FindWord(regionText.substr(ByteOfUnit(regionText, split))) == std::string_view::npos)
        return false;
    if (splitIndex == 0) throw ArgumentException();

    // A blank in the first two places does not count, because almost nothing would be left on the line.
    const std::size_t blank = std::u16string_view(units).substr(0, split + 1).find_last_of(u" \t");
    const int last = blank == std::u16string::npos || blank < 2 ? -1 : static_cast<int>(blank);
    if (last == splitIndex) return false;
    spellSplitIndex = last + 1;
    // With "hello world" split at 8, the last blank is at 5, so the next line begins at 6, and 8 -
    // 5 = 3 is within the limit.
    return splitIndex - (last < 0 ? 0 : last) <= MAX_WORDS_CHAR_COUNT;
}

Ref<Image> GraphicsDriver::CreateRGBImage(int width, int height) {
    if (width < 0 || height < 0) throw ArgumentException();
    // Widened before multiplying, so that large sizes do not overflow int. The zeroed pixels live
    // until the call returns.
    return CreateRGBImage(
        width, height,
        std::vector<std::uint32_t>(static_cast<std::size_t>(width) * static_cast<std::size_t>(height)));
}

}  // namespace Varnis::GUI::Display
