#include "framework/io/stream/FixedEdian.h"

#include <algorithm>
#include <vector>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

namespace {

std::span<const std::uint8_t> AsBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

Text ToText(std::span<const std::uint8_t> bytes) {
    return ReplaceInvalidUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::span<const std::uint8_t> BytesOf(const Ref<ByteArray>& array) {
    return array ? array->AsSpan() : std::span<std::uint8_t>();
}

// The text as UTF-8. Raises IOException for more than `most` bytes.
std::string RequireShort(const Text& value, std::size_t most) {
    std::string text = ReplaceInvalidUtf8(value);
    if (text.size() > most)
        throw IOException("PutUTF overflow : " + value.Str() + "\nSize=" + std::to_string(text.size()));
    return text;
}

// The next `count` bytes of an array, not copied.
std::span<const std::uint8_t> Take(std::span<const std::uint8_t> data, std::size_t& pos, std::size_t count) {
    if (pos > data.size() || count > data.size() - pos) throw IndexOutOfRangeException();
    pos += count;
    return data.subspan(pos - count, count);
}

}  // namespace

template <std::endian Order>
void FixedEdian<Order>::Get(Input data, std::size_t& pos, Output value) {
    std::copy_n(Take(data, pos, value.size()).data(), value.size(), value.data());
}

template <std::endian Order>
void FixedEdian<Order>::Put(Output data, std::size_t& pos, Input value) {
    // If the value is too long, the part that fits is still written.
    const std::size_t room = data.size() - std::min(pos, data.size());
    if (room > 0) std::copy_n(value.data(), std::min(room, value.size()), data.data() + pos);
    if (value.size() > room) throw IndexOutOfRangeException();
    pos += value.size();
}

template <std::endian Order>
Ref<ByteArray> FixedEdian<Order>::GetBytes(Input data, std::size_t& pos) {
    const std::int32_t length = GetS32(data, pos);
    return length < 0 ? nullptr : ArrayOf(Take(data, pos, static_cast<std::size_t>(length)));
}
template <std::endian Order>
Ref<ByteArray> FixedEdian<Order>::GetBytes(Stream& data) {
    const std::int32_t length = GetS32(data);
    return length < 0 ? nullptr : ArrayOf(IOUtil::ReadExpect(data, length));
}

template <std::endian Order>
void FixedEdian<Order>::PutBytes(Output data, std::size_t& pos, const Ref<ByteArray>& value) {
    PutS32(data, pos, static_cast<std::int32_t>(BytesOf(value).size()));
    Put(data, pos, BytesOf(value));
}
template <std::endian Order>
void FixedEdian<Order>::PutBytes(Stream& data, const Ref<ByteArray>& value) {
    PutS32(data, static_cast<std::int32_t>(BytesOf(value).size()));
    data.Write(BytesOf(value));
}

template <std::endian Order>
Text FixedEdian<Order>::GetUTF(Input data, std::size_t& pos) {
    const std::uint16_t count = GetU16(data, pos);
    return count == 0 ? Text() : ToText(Take(data, pos, count));
}
template <std::endian Order>
Text FixedEdian<Order>::GetUTF(Stream& data) {
    const std::uint16_t count = GetU16(data);
    return count == 0 ? Text() : ToText(IOUtil::ReadExpect(data, count));
}

template <std::endian Order>
void FixedEdian<Order>::PutUTF(Output data, std::size_t& pos, const Text& value) {
    const std::string text = RequireShort(value, kMost);
    PutU16(data, pos, static_cast<std::uint16_t>(text.size()));
    Put(data, pos, AsBytes(text));
}
template <std::endian Order>
void FixedEdian<Order>::PutUTF(Stream& data, const Text& value) {
    const std::string text = RequireShort(value, kMost);
    PutU16(data, static_cast<std::uint16_t>(text.size()));
    data.Write(AsBytes(text));
}

template class FixedEdian<std::endian::little>;
template class FixedEdian<std::endian::big>;

}  // namespace Varnis::IO
