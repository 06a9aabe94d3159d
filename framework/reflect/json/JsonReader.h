#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Text.h"

namespace Varnis {

// Goes through a text of JsonParser from front to back. A search skips everything that it does not look for.
// If it finds nothing, it raises an EOFException, whose inner exception tells the place.
class JsonReader {
public:
    // The characters with which a value begins.
    static constexpr std::string_view REGION_BEGIN = "{\"[";
    // The characters with which a key begins, or which tell that no key follows.
    static constexpr std::string_view REGION_END = "}\"]";
    // The characters that can follow a member of an object or a map, and those that can follow an element of
    // an array or a list.
    static constexpr std::string_view NEXT_MEMBER = "},";
    static constexpr std::string_view NEXT_ELEMENT = "],";
    // The characters that can end the length of a text.
    static constexpr std::string_view TEXT_CHARS = "+\"";

    // `input` must outlive the reader and all views that it returns.
    explicit JsonReader(std::string_view input) : input_(input) {}

    // Each of these ends behind the character that it has found.
    void MoveToChar(char character) { ReadToChar(character); }
    char MoveToAny(std::string_view set);
    std::string_view ReadToChar(char character);
    std::string_view ReadToAny(std::string_view set, char& found);

    // False at the end of an object, a map, an array or a list.
    bool TryReadFieldKey(std::string_view& key);
    // The content of the next quotes.
    std::string_view ReadFieldValue();
    // True after the last member or element, false if another one follows.
    bool TryEndRegion(std::string_view set) { return MoveToAny(set) != ','; }

    // ReadText and ReadPayload begin behind the opening quote and end behind the closing one. Both look at
    // the length in front of a text, so the text may contain quotes.
    //
    // The text without its length. Null if there is no length.
    Text ReadText();
    // The content of the quotes as it is written there, with the length of a text.
    std::string_view ReadPayload();

    // The position in bytes, for Dump.
    std::size_t Position() const { return pos_; }
    // The text from `begin` up to the current position.
    std::string_view Dump(std::size_t begin) const { return input_.substr(begin, pos_ - begin); }
    // Up to 128 characters before and behind the current position, and both with a mark between them.
    std::string_view DumpLeft() const;
    std::string_view DumpRight() const;
    std::string DumpText() const;

    // An error that tells the position and the text around it, for the caller to throw.
    FormatException DumpError() const;

private:
    std::string_view Rest() const { return input_.substr(pos_); }
    std::string_view Read(std::size_t count);
    [[noreturn]] void ThrowEnd() const;

    std::string_view input_;
    std::size_t pos_ = 0;
};

inline char JsonReader::MoveToAny(std::string_view set) {
    for (std::size_t at = pos_; at < input_.size(); ++at) {
        if (set.find(input_[at]) == std::string_view::npos) continue;
        pos_ = at + 1;
        return input_[at];
    }
    ThrowEnd();
}

inline std::string_view JsonReader::ReadToChar(char character) {
    const std::size_t end = input_.find(character, pos_);
    if (end == std::string_view::npos) ThrowEnd();
    const std::string_view text = input_.substr(pos_, end - pos_);
    pos_ = end + 1;
    return text;
}

}  // namespace Varnis
