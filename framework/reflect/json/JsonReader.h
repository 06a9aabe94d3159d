#pragma once

#include <cstddef>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/core/base/Text.h"

namespace Varnis {

// Goes through a type-tagged JSON text from front to back. Each search passes over everything that it is not
// looking for. One that finds nothing raises an EOFException, whose inner exception tells the place.
class JsonReader {
public:
    // Where a value begins.
    static constexpr std::string_view REGION_BEGIN = "{\"[";
    // Where a key begins, or where there is none any more.
    static constexpr std::string_view REGION_END = "}\"]";
    // What stands behind a member of an object or a map, and behind an element of an array or a list.
    static constexpr std::string_view NEXT_MEMBER = "},";
    static constexpr std::string_view NEXT_ELEMENT = "],";
    // The end of a text's length.
    static constexpr std::string_view TEXT_CHARS = "+\"";

    // The text has to outlive the reader and all that it gives.
    explicit JsonReader(std::string_view input) : input_(input) {}

    // Each ends behind the character that it looks for.
    void MoveToChar(char character) { ReadToChar(character); }
    char MoveToAny(std::string_view set);
    std::string_view ReadToChar(char character);
    std::string_view ReadToAny(std::string_view set, char& found);

    // False at the end of an object, a map, an array or a list.
    bool TryReadFieldKey(std::string_view& key);
    // What the next quotes hold.
    std::string_view ReadFieldValue();
    // True behind the last member or element, false when another one follows.
    bool TryEndRegion(std::string_view set) { return MoveToAny(set) != ','; }

    // These begin behind the opening quote and end behind the closing one.
    //
    // A text is cut by its length, so it may hold quotes. Null when it tells no length.
    Text ReadText();
    // What the quotes hold, as it stands there. Honours the length of a text, too.
    std::string_view ReadPayload();

    // In bytes, for Dump.
    std::size_t Position() const { return pos_; }
    // What stands between there and here.
    std::string_view Dump(std::size_t begin) const { return input_.substr(begin, pos_ - begin); }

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
