#include "framework/core/util/TextEncoding.h"

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::CUtils {

std::string DecodeUTF8(std::span<const std::uint8_t> bytes) {
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (text.size() > UTF8_BOM.size() && text.starts_with(UTF8_BOM)) text.remove_prefix(UTF8_BOM.size());
    return ReplaceInvalidUtf8(text);
}

std::string ReadAllText(const std::filesystem::path& path) {
    return DecodeUTF8(IO::ReadAllBytes(path));
}

std::string ToBase64(std::string_view text) {
    const std::string bytes = ReplaceInvalidUtf8(text);
    return Base64::Encode(std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
}

std::string FromBase64(std::string_view text) {
    return DecodeUTF8(Base64::Decode(text));
}

}  // namespace Varnis::CUtils
