#include "platform/fonts/Lines.h"

#include <algorithm>
#include <string_view>

#include "platform/fonts/Characters.h"

namespace Fonts {
namespace {

// What a character means for the places where a line may end.
enum class Kind {
    Blank,
    LineEnd,
    // No line ends between two of these.
    Word,
    // Marks that stay with the word behind or before them.
    WordOpening,
    WordClosing,
    // Chinese, pictures: a line may end on either side.
    Wide,
    WideOpening,
    WideClosing,
    // No line ends beside it.
    Glue,
    // Part of the character before it.
    Part,
};

constexpr std::u32string_view WordOpenings = U"([{$£¥“‘«";
constexpr std::u32string_view WordClosings = U")]}!,.:;?%’”»°";
constexpr std::u32string_view WideOpenings = U"（［｛｟〈《「『【〔〖〘〚〝＄￡￥";
constexpr std::u32string_view WideClosings =
    U"）］｝｠〉》」』】〕〗〙〛〞〟、。，．：；！？％‰℃…‥—·・ー～〜々〻ゝゞヽヾ"
    U"ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ";
constexpr std::u32string_view Glues = U"\"'\u00A0\u202F\u2060\u200D";

bool Has(std::u32string_view characters, char32_t character) {
    return characters.find(character) != std::u32string_view::npos;
}

Kind KindOfMark(char32_t character) {
    if (Has(WordClosings, character)) return Kind::WordClosing;
    if (Has(WordOpenings, character)) return Kind::WordOpening;
    if (Has(Glues, character)) return Kind::Glue;
    if (Has(WideClosings, character)) return Kind::WideClosing;
    if (Has(WideOpenings, character)) return Kind::WideOpening;
    return Kind::Word;
}

bool IsLetterOrDigit(char32_t character) {
    return (character >= U'a' && character <= U'z') || (character >= U'A' && character <= U'Z') ||
           (character >= U'0' && character <= U'9');
}

Kind KindOf(char32_t character) {
    // Almost all of English and Chinese.
    if (IsLetterOrDigit(character)) return Kind::Word;
    if (character >= 0x3400 && character <= 0x9FFF) return Kind::Wide;
    if (character == U' ' || character == U'\t' || character == 0x3000 || character == 0x200B)
        return Kind::Blank;
    if (character == U'\n' || character == 0x2028 || character == 0x2029) return Kind::LineEnd;
    if (character == U'\r') return Kind::Blank;
    if (IsPart(character)) return Kind::Part;
    // Halves of flags: two of them make one.
    if (character >= 0x1F1E6 && character <= 0x1F1FF) return Kind::Word;
    const Kind kind = KindOfMark(character);
    return kind == Kind::Word && character >= 0x2E80 ? Kind::Wide : kind;
}

bool CanEndBetween(Kind left, Kind right) {
    switch (right) {
        case Kind::Blank:
        case Kind::LineEnd:
        case Kind::WordClosing:
        case Kind::WideClosing:
        case Kind::Part:
            return false;
        default:
            break;
    }
    switch (left) {
        case Kind::Blank:
            return true;
        case Kind::WordOpening:
        case Kind::WideOpening:
        case Kind::Glue:
            return false;
        case Kind::Wide:
        case Kind::WideClosing:
            return right != Kind::Glue;
        default:
            return right == Kind::Wide || right == Kind::WideOpening;
    }
}

class Breaker {
public:
    Breaker(std::span<const Letter> letters, float width, std::vector<Line>& lines)
        : letters_(letters), width_(width), lines_(lines) {}

    void Run() {
        for (std::size_t index = 0; index < letters_.size(); ++index) Take(index);
        End(letters_.size(), shown_);
    }

private:
    void Take(std::size_t index) {
        const Letter& letter = letters_[index];
        const Kind kind = KindOf(letter.Character);
        if (index > begin_ && (CanEndBetween(before_, kind) || IsBehindHyphen(index))) {
            possible_ = index;
            shownAtPossible_ = shown_;
            reachedAtPossible_ = reached_;
        }
        if (kind != Kind::Part) before_ = kind;
        if (kind == Kind::LineEnd) {
            End(index + 1, shown_);
            reached_ = shown_ = 0;
            return;
        }
        reached_ += letter.Advance;
        // Blanks may reach over the edge, where they do not show.
        if (kind == Kind::Blank) return;
        if (reached_ > width_ && possible_ > begin_) {
            End(possible_, shownAtPossible_);
            reached_ -= reachedAtPossible_;
            shown_ -= reachedAtPossible_;
        }
        // The rest can still be one word that is wider than a line.
        if (reached_ > width_ && index > begin_ && kind != Kind::Part) {
            End(index, shown_);
            reached_ = letter.Advance;
        }
        shown_ = reached_;
    }

    // True behind the hyphen of "well-known", but not behind that of "-5".
    bool IsBehindHyphen(std::size_t index) const {
        const auto isLetter = [this](std::size_t at) {
            return KindOf(letters_[at].Character) == Kind::Word && !(letters_[at].Character < U'A');
        };
        return index >= begin_ + 2 && letters_[index - 1].Character == U'-' && isLetter(index - 2) &&
               isLetter(index);
    }

    void End(std::size_t end, float width) {
        lines_.push_back({begin_, end, width});
        begin_ = possible_ = end;
    }

    std::span<const Letter> letters_;
    float width_;
    std::vector<Line>& lines_;
    // The current line: its first letter, and its width with and without the blanks at its end.
    std::size_t begin_ = 0;
    float reached_ = 0;
    float shown_ = 0;
    Kind before_ = Kind::LineEnd;
    // The last place where the current line may end, and its widths up to there.
    std::size_t possible_ = 0;
    float shownAtPossible_ = 0;
    float reachedAtPossible_ = 0;
};

}  // namespace

void BreakLines(std::span<const Letter> letters, float width, std::vector<Line>& lines) {
    // A text must fit into its own measured width, even after rounding errors.
    constexpr float tolerance = 0.01f;
    lines.clear();
    Breaker(letters, width + tolerance, lines).Run();
}

}  // namespace Fonts
