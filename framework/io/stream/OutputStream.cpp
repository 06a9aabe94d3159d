#include "framework/io/stream/OutputStream.h"

#include <array>
#include <limits>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/base/Symbols.h"
#include "framework/io/stream/Utf16Bytes.h"

namespace Varnis::IO {

namespace {

// Counts of units and sizes of structures stay below this.
constexpr std::size_t kShortEnd = std::numeric_limits<std::int16_t>::max();

}  // namespace

OutputStream::OutputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory) {
    SetFactory(std::move(factory));
    SetStream(std::move(stream));
}

void OutputStream::SetStream(Ref<Stream> stream) {
    memory_ = dynamic_cast<MemoryStream*>(stream.Get());
    UseMemory(memory_);
    StreamBased::SetStream(std::move(stream));
}

void OutputStream::PutDEC(const Decimal& value) {
    PutU32(value.Flags());
    PutU32(value.Hi());
    PutU32(value.Lo());
    PutU32(value.Mid());
}

void OutputStream::PutUTF(const Text& text) {
    if (text.IsNull()) return PutS16(-1);
    const std::size_t count = Utf16Bytes::CountUnits(text);
    if (count >= kShortEnd)
        throw IOException("PutUTF overflow : " + text.Str() + "\nSize=" + std::to_string(count));
    PutS16(static_cast<std::int16_t>(count));
    const std::size_t size = 2 * count;
    if (memory_ != nullptr) {
        Utf16Bytes::Encode(text, memory_->WriteInPlace(size).data());
        return;
    }
    std::array<std::uint8_t, STACK_SIZE> few;
    std::vector<std::uint8_t> many(size > few.size() ? size : 0);
    const std::span units(many.empty() ? few.data() : many.data(), size);
    Utf16Bytes::Encode(text, units.data());
    GetStream()->Write(units);
}

void OutputStream::PutBytes(const Ref<ByteArray>& bytes) {
    if (!bytes) return PutS32(-1);
    PutBytes(bytes->AsSpan());
}

void OutputStream::PutBytes(std::span<const std::uint8_t> bytes) {
    if (std::cmp_greater(bytes.size(), BYTES_LIMIT))
        throw IOException("Bytes overflow : " + std::to_string(bytes.size()));
    PutS32(static_cast<std::int32_t>(bytes.size()));
    PutRawBytes(bytes);
}

void OutputStream::WriteStruct(std::span<const std::uint8_t> layout, const std::type_info& type) {
    if (layout.size() >= kShortEnd)
        throw IOException("PutStruct overflow : " + FullNameOf(type) +
                          " len=" + std::to_string(layout.size()));
    PutS16(static_cast<std::int16_t>(layout.size()));
    PutRawBytes(layout);
}

}  // namespace Varnis::IO
