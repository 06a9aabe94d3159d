#include "framework/io/side/JavaInputStream.h"

#include <utility>

#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

JavaInputStream::JavaInputStream(Ref<Stream> stream, Ref<const IExternalizableFactory> factory)
    : InputStream(nullptr, std::move(factory)) {
    SetStream(std::move(stream));
}

void JavaInputStream::SetStream(Ref<Stream> stream) {
    InputStream::SetStream(std::move(stream));
    // Without this, numbers would be read directly from memory, past the operations that are not supported
    // here.
    UseMemory(nullptr);
}

Text JavaInputStream::GetUTF() {
    return ReplaceInvalidUtf8(AsText(IOUtil::ReadExpect(*GetStream(), GetU16())));
}

Decimal JavaInputStream::GetDEC() {
    throw NotSupportedException();
}
std::int32_t JavaInputStream::ReadVS32() {
    throw NotSupportedException();
}
std::uint32_t JavaInputStream::ReadVU32() {
    throw NotSupportedException();
}
std::int64_t JavaInputStream::ReadVS64() {
    throw NotSupportedException();
}
std::uint64_t JavaInputStream::ReadVU64() {
    throw NotSupportedException();
}
void JavaInputStream::ReadStruct(std::span<std::uint8_t>) {
    throw NotSupportedException();
}

}  // namespace Varnis::IO
