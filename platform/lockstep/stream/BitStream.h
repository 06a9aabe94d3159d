#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/numbers/Fixed.h"

namespace Lockstep {

// Values packed bit after bit, without any alignment. One routine serves both directions: each Serialize
// writes the value, or replaces it with what it reads.
class BitStream {
public:
    enum class Direction { Write, Read, Measure };

    // Makes a stream that writes.
    BitStream() noexcept = default;
    // Reads `bytes`, which have to outlive the stream. Beyond their end, reading raises std::out_of_range.
    explicit BitStream(std::span<const std::uint8_t> bytes) noexcept;
    // Makes a stream that writes nothing, and only counts the bits.
    static BitStream ForMeasuring() noexcept;

    bool IsReading() const noexcept { return direction_ == Direction::Read; }
    bool IsWriting() const noexcept { return direction_ == Direction::Write; }

    void Serialize(bool& value);
    void Serialize(std::uint8_t& value);
    void Serialize(std::int16_t& value);
    void Serialize(std::int32_t& value);
    void Serialize(std::uint32_t& value);
    void Serialize(std::int64_t& value);
    void Serialize(std::uint64_t& value);
    void Serialize(Fixed& value) { Serialize(value.Raw); }
    template <class T>
    void Serialize(AssetRef<T>& reference) {
        Serialize(reference.Id.Value);
    }
    // Takes the low `count` bits, up to 64.
    void SerializeBits(std::uint64_t& value, int count);
    // Raises std::length_error for more than 65535 bytes.
    void Serialize(std::optional<std::string>& text);
    // Serializes the words without their number, which the reader has to know.
    void Serialize(std::span<std::uint64_t> words);
    // Serializes the bytes with their number before them. Reading raises std::out_of_range when fewer are
    // left.
    void Serialize(std::vector<std::uint8_t>& bytes);

    // What was written. The last byte is filled up with zeros.
    std::span<const std::uint8_t> Written() const noexcept { return {written_.data(), (position_ + 7) / 8}; }
    std::vector<std::uint8_t> ToBytes() const { return {Written().begin(), Written().end()}; }
    // Forgets what was written and keeps the memory.
    void Clear() noexcept;
    std::size_t Position() const noexcept { return position_; }
    std::size_t BitsLeft() const noexcept { return read_.size() * 8 - position_; }

private:
    // Serializes the bytes of a text or a vector. Reading resizes it to `count` bytes.
    template <class T>
    void SerializeBytes(T& bytes, std::size_t count);

    Direction direction_ = Direction::Write;
    std::size_t position_ = 0;           // in bits
    std::vector<std::uint8_t> written_;  // zeros beyond the position
    std::span<const std::uint8_t> read_;
};

}  // namespace Lockstep
