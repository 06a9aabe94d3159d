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

// Counts of UTF-16 units and sizes of structures must be below this.
constexpr std::size_t kShortEnd = std::numeric_limits<std::int16_t>::max();

// Writes the count of UTF-16 units and the units. Returns how many bytes they take.
std::size_t PutText(std::string_view text, std::uint8_t* place) {
    const std::size_t count = Utf16Bytes::Encode(text, place + 2);
    StoreNumber(place, static_cast<std::int16_t>(count));
    return 2 + 2 * count;
}

}  // namespace

OutputStream::OutputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory) {
    SetFactory(std::move(factory));
    SetStream(std::move(stream));
}

void OutputStream::SetStream(Ref<Stream> stream) {
    UseMemory(dynamic_cast<MemoryStream*>(stream.Get()));
    StreamBased::SetStream(std::move(stream));
}

void OutputStream::PutDEC(const Decimal& value) {
    PutU32(value.Flags());
    PutU32(value.Hi());
    PutU32(value.Lo());
    PutU32(value.Mid());
}

void OutputStream::PutUTFView(std::string_view text) {
    // A text has no more UTF-16 units than bytes. If there is room for that many, they need not be counted
    // first.
    const std::size_t most = 2 + 2 * text.size();
    if (text.size() < kShortEnd) {
        if (std::uint8_t* place = Window().Room(most)) {
            Window().Write(PutText(text, place));
            return;
        }
        std::array<std::uint8_t, STACK_SIZE> few;
        if (most < few.size()) return PutRawBytes(std::span(few).first(PutText(text, few.data())));
    }
    const std::size_t count = Utf16Bytes::CountUnits(text);
    if (count >= kShortEnd)
        throw IOException("PutUTF overflow : " + std::string(text) + "\nSize=" + std::to_string(count));
    std::vector<std::uint8_t> many(2 + 2 * count);
    PutText(text, many.data());
    PutRawBytes(many);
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
