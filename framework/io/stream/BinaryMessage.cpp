#include "framework/io/stream/BinaryMessage.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

namespace {

std::span<const std::uint8_t> Part(std::span<const std::uint8_t> bytes, std::int64_t offset,
                                   std::int64_t count) {
    const auto size = static_cast<std::int64_t>(bytes.size());
    if (offset < 0 || count < 0 || offset > size - count)
        throw ArgumentException("The bytes of a message lie outside their buffer.");
    return bytes.subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(count));
}

}  // namespace

BinaryMessage BinaryMessage::FromSegment(std::int32_t route, Ref<ByteArray> array) {
    const std::int32_t count = array != nullptr ? array->Count() : 0;
    return {route, std::move(array), 0, count};
}

BinaryMessage BinaryMessage::FromSegment(std::int32_t route, Ref<ByteArray> array, std::int32_t offset,
                                         std::int32_t count) {
    Part(array->AsSpan(), offset, count);
    return {route, std::move(array), offset, count};
}

BinaryMessage BinaryMessage::FromBuffer(std::int32_t route, const MemoryStream& buffer) {
    return CopyFrom(route, buffer.Data());
}

BinaryMessage BinaryMessage::FromBuffer(std::int32_t route, const MemoryStream& buffer, std::int64_t offset,
                                        std::int64_t length) {
    return CopyFrom(route, Part(buffer.Data(), offset, length));
}

BinaryMessage BinaryMessage::CopyFrom(std::int32_t route, std::span<const std::uint8_t> data) {
    return FromSegment(route, ArrayOf(data));
}

std::span<const std::uint8_t> BinaryMessage::DataSegment() const noexcept {
    if (IsNull()) return {};
    return std::as_const(*array_).AsSpan().subspan(static_cast<std::size_t>(offset_),
                                                   static_cast<std::size_t>(count_));
}

Ref<ByteArray> BinaryMessage::ToArray() const {
    return IsNull() || count_ == array_->Count() ? array_ : CopyFrom(route_, DataSegment()).array_;
}

void BinaryMessage::WriteExternal(IOutputStream& output) const {
    output.PutS32(route_);
    if (IsNull()) return output.PutBytes(nullptr);
    output.PutBytes(DataSegment());
}

void BinaryMessage::ReadExternal(IInputStream& input) {
    const std::int32_t route = input.GetS32();
    *this = FromSegment(route, input.GetBytes());
}

void IOutputStream::EncodeBinaryMessage(const BinaryMessage& message) {
    PutRawBytes(message.DataSegment());
}

BinaryMessage IInputStream::DecodeBinaryMessage(std::int32_t route, std::int64_t offset, std::int64_t count) {
    // The bytes come through the stream, not from its buffer: the buffer is longer than the stream, and still
    // holds bytes of earlier messages there.
    if (offset < 0 || count < 0 || offset > Length() - count)
        throw ArgumentException("The bytes of a message lie outside their stream.");
    auto bytes = MakeRef<ByteArray>(static_cast<int>(count));
    const std::int64_t position = Position();
    SetPosition(offset);
    GetRawBytes(bytes->AsSpan());
    SetPosition(position);
    return BinaryMessage::FromSegment(route, std::move(bytes));
}

}  // namespace Varnis::IO
