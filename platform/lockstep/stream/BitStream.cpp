#include "platform/lockstep/stream/BitStream.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace Lockstep {

BitStream::BitStream(std::span<const std::uint8_t> bytes) noexcept
    : direction_(Direction::Read), read_(bytes) {}

BitStream BitStream::ForMeasuring() noexcept {
    BitStream stream;
    stream.direction_ = Direction::Measure;
    return stream;
}

void BitStream::Clear() noexcept {
    std::fill_n(written_.begin(), Written().size(), std::uint8_t{0});
    position_ = 0;
}

void BitStream::SerializeBits(std::uint64_t& value, int count) {
    const std::uint64_t mask = count == 64 ? ~std::uint64_t{0} : (std::uint64_t{1} << count) - 1;
    const std::size_t place = position_ / 8;
    const int offset = static_cast<int>(position_ % 8);
    if (direction_ == Direction::Read) {
        if (static_cast<std::size_t>(count) > BitsLeft()) throw std::out_of_range("the stream ends here");
        // The bits may reach into a ninth byte.
        std::uint8_t bytes[9] = {};
        std::memcpy(bytes, read_.data() + place, std::min(sizeof bytes, read_.size() - place));
        std::uint64_t word;
        std::memcpy(&word, bytes, sizeof word);
        value = (word >> offset | (offset ? std::uint64_t{bytes[8]} << (64 - offset) : 0)) & mask;
    } else if (direction_ == Direction::Write) {
        if (place + 9 > written_.size()) written_.resize(std::max<std::size_t>(64, written_.size() * 2));
        std::uint64_t word;
        std::memcpy(&word, written_.data() + place, sizeof word);
        word |= (value & mask) << offset;
        std::memcpy(written_.data() + place, &word, sizeof word);
        if (offset) written_[place + 8] = static_cast<std::uint8_t>((value & mask) >> (64 - offset));
    }
    position_ += count;
}

void BitStream::Serialize(bool& value) {
    std::uint64_t bits = value;
    SerializeBits(bits, 1);
    value = bits != 0;
}

void BitStream::Serialize(std::uint8_t& value) {
    std::uint64_t bits = value;
    SerializeBits(bits, 8);
    value = static_cast<std::uint8_t>(bits);
}

void BitStream::Serialize(std::int16_t& value) {
    std::uint64_t bits = static_cast<std::uint16_t>(value);
    SerializeBits(bits, 16);
    value = static_cast<std::int16_t>(bits);
}

void BitStream::Serialize(std::uint32_t& value) {
    std::uint64_t bits = value;
    SerializeBits(bits, 32);
    value = static_cast<std::uint32_t>(bits);
}

void BitStream::Serialize(std::int32_t& value) {
    std::uint64_t bits = static_cast<std::uint32_t>(value);
    SerializeBits(bits, 32);
    value = static_cast<std::int32_t>(bits);
}

void BitStream::Serialize(std::uint64_t& value) {
    SerializeBits(value, 64);
}

void BitStream::Serialize(std::int64_t& value) {
    std::uint64_t bits = static_cast<std::uint64_t>(value);
    SerializeBits(bits, 64);
    value = static_cast<std::int64_t>(bits);
}

void BitStream::Serialize(std::optional<std::string>& text) {
    bool missing = !text;
    Serialize(missing);
    if (missing) {
        text.reset();
        return;
    }
    if (!text) text.emplace();
    std::uint64_t length = text->size();
    if (length > 65535) throw std::length_error("a text of more than 65535 bytes");
    SerializeBits(length, 16);
    SerializeBytes(*text, length);
}

void BitStream::Serialize(std::span<std::uint64_t> words) {
    for (std::uint64_t& word : words) Serialize(word);
}

void BitStream::Serialize(std::vector<std::uint8_t>& bytes) {
    auto count = static_cast<std::uint32_t>(bytes.size());
    Serialize(count);
    SerializeBytes(bytes, count);
}

template <class T>
void BitStream::SerializeBytes(T& bytes, std::size_t count) {
    if (IsReading()) {
        if (count > BitsLeft() / 8) throw std::out_of_range("the stream ends here");
        bytes.resize(count);
    }
    for (std::size_t place = 0; place < count; place += sizeof(std::uint64_t)) {
        const std::size_t size = std::min(sizeof(std::uint64_t), count - place);
        std::uint64_t word = 0;
        std::memcpy(&word, bytes.data() + place, size);
        SerializeBits(word, static_cast<int>(size * 8));
        std::memcpy(bytes.data() + place, &word, size);
    }
}

}  // namespace Lockstep
