#include "framework/io/side/JavaOutputStream.h"

#include <limits>
#include <string>
#include <utility>

#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

JavaOutputStream::JavaOutputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory)
    : OutputStream(nullptr, std::move(factory)) {
    SetStream(std::move(stream));
}

void JavaOutputStream::SetStream(Ref<Stream> stream) {
    OutputStream::SetStream(std::move(stream));
    // Without this, numbers would be written directly to memory, past the operations that are not supported
    // here.
    UseMemory(nullptr);
}

void JavaOutputStream::PutUTFView(std::string_view text) {
    const std::string characters = ReplaceInvalidUtf8(text);
    if (characters.size() >= std::numeric_limits<std::uint16_t>::max())
        throw IOException("PutUTF overflow : " + std::string(text) +
                          "\nSize=" + std::to_string(characters.size()));
    PutU16(static_cast<std::uint16_t>(characters.size()));
    PutRawBytes(BytesOf(characters));
}

void JavaOutputStream::PutDEC(const Decimal&) {
    throw NotSupportedException();
}
void JavaOutputStream::WriteVS32(std::int32_t) {
    throw NotSupportedException();
}
void JavaOutputStream::WriteVU32(std::uint32_t) {
    throw NotSupportedException();
}
void JavaOutputStream::WriteVS64(std::int64_t) {
    throw NotSupportedException();
}
void JavaOutputStream::WriteVU64(std::uint64_t) {
    throw NotSupportedException();
}
void JavaOutputStream::WriteStruct(std::span<const std::uint8_t>, const std::type_info&) {
    throw NotSupportedException();
}

}  // namespace Varnis::IO
