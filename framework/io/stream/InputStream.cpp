#include "framework/io/stream/InputStream.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>
#include <vector>

#include "framework/io/stream/Utf16Bytes.h"

namespace Varnis::IO {

InputStream::InputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory) {
    SetFactory(std::move(factory));
    SetStream(std::move(stream));
}

void InputStream::SetStream(Ref<Stream> stream) {
    UseMemory(dynamic_cast<MemoryStream*>(stream.Get()));
    StreamBased::SetStream(std::move(stream));
}

Decimal InputStream::GetDEC() {
    const std::uint32_t flags = GetU32();
    const std::uint32_t hi = GetU32();
    const std::uint32_t lo = GetU32();
    const std::uint32_t mid = GetU32();
    return Decimal::FromWords(lo, mid, hi, flags);
}

Text InputStream::GetUTF() {
    const std::int16_t count = GetS16();
    if (count < 0) return nullptr;
    const std::size_t size = 2 * static_cast<std::size_t>(count);
    if (const std::uint8_t* units = Window().Read(size)) return Utf16Bytes::Decode({units, size});
    std::array<std::uint8_t, STACK_SIZE> few;
    if (size > few.size()) return Utf16Bytes::Decode(IOUtil::ReadExpect(*GetStream(), size));
    const std::span units = std::span(few).first(size);
    GetRawBytes(units);
    return Utf16Bytes::Decode(units);
}

Ref<ByteArray> InputStream::GetBytes() {
    const std::int32_t length = GetS32();
    if (length > BYTES_LIMIT) throw IOException("Bytes overflow : " + std::to_string(length));
    if (length < 0) return nullptr;
    const auto copy = [length](const std::uint8_t* bytes) {
        auto result = MakeRef<ByteArray>(length);
        std::copy_n(bytes, length, result->AsSpan().data());
        return result;
    };
    if (const std::uint8_t* bytes = Window().Read(static_cast<std::size_t>(length))) return copy(bytes);
    return copy(IOUtil::ReadExpect(*GetStream(), length).data());
}

void InputStream::ReadStruct(std::span<std::uint8_t> block) {
    auto rest = static_cast<std::size_t>(std::max<std::int16_t>(GetS16(), 0));
    const std::size_t known = std::min(rest, block.size());
    GetRawBytes(block.first(known));
    for (rest -= known; rest > 0; --rest) GetU8();
}

}  // namespace Varnis::IO
