#pragma once

#include <cstdint>

namespace Varnis::IO {

// What TextOutputStream and TextInputStream share; Interface is IOutputStream or IInputStream. Writer and
// reader of a text must agree on the separators.
template <class Interface>
class TextBased : public Interface {
public:
    // Stands behind every value,
    char16_t Separator = u',';
    // and this one between the length of a text and its characters.
    char16_t SizeSeparator = u',';

    // Numbers that the caller keeps here. They say nothing about the text.
    std::int64_t Position() const override { return position_; }
    void SetPosition(std::int64_t position) override { position_ = position; }
    std::int64_t Length() const override { return length_; }
    void SetLength(std::int64_t length) { length_ = length; }

private:
    std::int64_t position_ = 0;
    std::int64_t length_ = 0;
};

}  // namespace Varnis::IO
