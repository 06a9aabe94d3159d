#include "platform/fonts/Font.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/fonts/Characters.h"
#include "platform/fonts/Face.h"

namespace Fonts {
namespace {

constexpr char32_t Apostrophe = U'’';
constexpr char32_t Dash = U'—';
constexpr char32_t TwoDashes = U'⸺';

// Punctuation that Chinese and English share. In Chinese it is as wide as a character, and stands in the
// middle of the line's height.
bool IsSharedMark(char32_t character) {
    return (character >= U'‘' && character <= U'”') || character == Dash || character == U'…' ||
           character == U'·';
}

bool IsChinese(char32_t character) {
    return character >= 0x2E80 && character <= 0x9FFF;
}

// Characters that show nothing. Controls for direction and joining are among them, so that the text of
// another player cannot turn a line round. So are skin colours and the frame around a digit, which pictures
// in a text do not use.
bool IsForMachines(char32_t character) {
    const auto isIn = [character](char32_t first, char32_t last) {
        return character >= first && character <= last;
    };
    return character < U' ' || isIn(0x7F, 0x9F) || character == 0xAD || isIn(0x200B, 0x200F) ||
           isIn(0x2028, 0x202E) || isIn(0x2060, 0x206F) || character == 0x20E3 || isIn(0xFE00, 0xFE0F) ||
           character == 0xFEFF || isIn(0x1F3FB, 0x1F3FF) || isIn(0xE0000, 0xE0FFF);
}

bool IsLatinLetter(char32_t character) {
    return (character | 0x20) >= U'a' && (character | 0x20) <= U'z';
}

// Whether a mark is an apostrophe inside of a word, as in "it’s".
bool IsInWord(char32_t mark, const Letter* before, std::string_view rest) {
    return mark == Apostrophe && before != nullptr && IsLatinLetter(before->Character) && !rest.empty() &&
           IsLatinLetter(static_cast<unsigned char>(rest.front()));
}

bool HasChinese(std::string_view text) {
    while (!text.empty()) {
        const Character character = FirstCharacter(text);
        if (IsChinese(character.Code)) return true;
        text.remove_prefix(character.Bytes);
    }
    return false;
}

}  // namespace

Font::Font(FontFile file) : licence_(std::move(file.Licence)), pages_(0x110000 / PageSize) {
    if (file.Faces.empty() || file.Faces.size() >= Glyph::NoFace)
        throw std::invalid_argument("A font needs at least one face");
    for (FaceFile& face : file.Faces) faces_.push_back(std::make_unique<Face>(std::move(face)));
    ascent_ = faces_.front()->Ascent();
    descent_ = faces_.front()->Descent();
    wideFace_ = LookUp(U'一').Glyph.Face;
}

Font::~Font() = default;

FontFile Font::File() const {
    FontFile file{{}, licence_};
    for (const auto& face : faces_) file.Faces.push_back(face->File());
    return file;
}

Font::Entry Font::LookUpIn(std::size_t face, char32_t character) const {
    const std::uint16_t index = faces_[face]->IndexOf(character);
    return {{static_cast<std::uint16_t>(face), index}, faces_[face]->Advance(index)};
}

Font::Entry Font::LookUp(char32_t character) const {
    if (character == U'\t') character = U' ';
    if (IsForMachines(character)) return {};
    for (std::size_t face = 0; face < faces_.size(); ++face) {
        Entry entry = LookUpIn(face, character);
        if (entry.Glyph.Index == 0) continue;
        if (character == U' ' || character == 0xA0 || character == 0x3000) entry.Glyph = {};
        return entry;
    }
    // The box that stands for a character that no face has.
    return LookUpIn(wideFace_, 0);
}

const Font::Entry& Font::Find(char32_t character) {
    std::unique_ptr<Page>& page = pages_[character / PageSize];
    if (page == nullptr) {
        page = std::make_unique<Page>();
        const char32_t first = character - character % PageSize;
        for (std::size_t index = 0; index < PageSize; ++index)
            (*page)[index] = LookUp(first + static_cast<char32_t>(index));
    }
    return (*page)[character % PageSize];
}

void Font::Measure(std::string_view text, float size, std::vector<Letter>& letters) {
    const std::size_t begin = letters.size();
    const bool hasChinese = HasChinese(text);
    while (!text.empty()) {
        const Character character = FirstCharacter(text);
        text.remove_prefix(character.Bytes);
        Letter letter{character.Code, {}, 0, character.Units};
        Letter* before = letters.size() > begin ? &letters.back() : nullptr;
        if (hasChinese && IsSharedMark(character.Code) && !IsInWord(character.Code, before, text)) {
            SetWide(letter, size);
            if (before != nullptr) JoinDashes(*before, letter, size);
        } else {
            const Entry& entry = Find(character.Code);
            letter.Glyph = entry.Glyph;
            letter.Advance = entry.Advance * size;
        }
        if (before != nullptr && letter.Glyph.Shows() && before->Glyph.Face == letter.Glyph.Face)
            before->Advance +=
                faces_[letter.Glyph.Face]->Kerning(before->Glyph.Index, letter.Glyph.Index) * size;
        letters.push_back(letter);
    }
}

void Font::SetWide(Letter& letter, float size) const {
    const Entry entry = LookUpIn(wideFace_, letter.Character);
    letter.Glyph = entry.Glyph;
    letter.Advance = entry.Advance * size;
}

// Two dashes in Chinese are one line without a gap. The first letter draws it, the second is empty.
void Font::JoinDashes(Letter& first, Letter& second, float size) const {
    if (first.Character != Dash || second.Character != Dash || !first.Glyph.Shows()) return;
    const Entry both = LookUpIn(wideFace_, TwoDashes);
    if (both.Glyph.Index == 0) return;
    first.Glyph = both.Glyph;
    second.Glyph = {};
    first.Advance = second.Advance = both.Advance * size / 2;
}

void Font::Draw(Glyph glyph, float size, float edge, float shift, GlyphPicture& picture) const {
    if (!(size > 0 && size <= LargestSize && edge >= 0 && edge <= LargestSize))
        throw std::invalid_argument("No glyph can be drawn in this size");
    if (glyph.Face >= faces_.size()) throw std::invalid_argument("The font has no such glyph");
    faces_[glyph.Face]->Draw(glyph.Index, size, edge, shift, picture);
}

}  // namespace Fonts
