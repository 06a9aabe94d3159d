#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/stream/ByteArray.h"

namespace Varnis::IO {

class IInputStream;
class IOutputStream;

// The body of a message as bytes, and the id of its type (its route), or 0. A message without bytes (IsNull)
// is different from one with an empty body. Copies share the bytes, so nobody may change them.
class BinaryMessage {
public:
    // Neither route nor bytes.
    BinaryMessage() = default;

    static BinaryMessage FromRoute(std::int32_t route) { return {route, nullptr, 0, 0}; }
    // Over the given array, which is not copied.
    static BinaryMessage FromSegment(std::int32_t route, Ref<ByteArray> array);
    static BinaryMessage FromSegment(std::int32_t route, Ref<ByteArray> array, std::int32_t offset,
                                     std::int32_t count);
    // A copy of a stream's bytes, or of `length` ones from `offset`.
    static BinaryMessage FromBuffer(std::int32_t route, const MemoryStream& buffer);
    static BinaryMessage FromBuffer(std::int32_t route, const MemoryStream& buffer, std::int64_t offset,
                                    std::int64_t length);
    static BinaryMessage CopyFrom(std::int32_t route, std::span<const std::uint8_t> data);

    std::int32_t Route() const noexcept { return route_; }
    bool HasRoute() const noexcept { return route_ != 0; }
    bool IsNoRoute() const noexcept { return route_ == 0; }

    bool HasData() const noexcept { return array_ != nullptr; }
    bool IsNull() const noexcept { return array_ == nullptr; }

    std::span<const std::uint8_t> DataSegment() const noexcept;
    // The array that contains the bytes.
    const Ref<ByteArray>& Buffer() const noexcept { return array_; }
    std::int32_t BufferOffset() const noexcept { return offset_; }
    std::int32_t BufferLength() const noexcept { return count_; }
    // An array of exactly these bytes: Buffer if it holds nothing else, otherwise a copy.
    Ref<ByteArray> ToArray() const;

    // S32 route, then the bytes as PutBytes writes them.
    void WriteExternal(IOutputStream& output) const;
    void ReadExternal(IInputStream& input);

    std::string ToString() const { return "Route=" + std::to_string(route_); }

private:
    BinaryMessage(std::int32_t route, Ref<ByteArray> array, std::int32_t offset, std::int32_t count)
        : route_(route), offset_(offset), count_(count), array_(std::move(array)) {}

    std::int32_t route_ = 0;
    std::int32_t offset_ = 0;
    std::int32_t count_ = 0;
    Ref<ByteArray> array_;
};

}  // namespace Varnis::IO
