#pragma once

#include <cstdint>

namespace Varnis::IO {

// The common part of TextOutputStream and TextInputStream; Interface is IOutputStream or IInputStream. Writer
// and reader of a text must have the same separators.
template <class Interface>
class TextBased : public Interface {
public:
    // Stands behind every value.
    char16_t Separator = u',';
    // Stands between the length of a text and its characters.
    char16_t SizeSeparator = u',';

    // Numbers that only the caller sets and reads. They say nothing about the text.
    std::int64_t Position() const override { return position_; }
    void SetPosition(std::int64_t position) override { position_ = position; }
    std::int64_t Length() const override { return length_; }
    void SetLength(std::int64_t length) { length_ = length; }

private:
    std::int64_t position_ = 0;
    std::int64_t length_ = 0;
};

}  // namespace Varnis::IO
