/*
 * Turns files, bytes and Base64 into valid UTF-8 text and text into Base64; both readers end in
 * DecodeUTF8, which drops a byte order mark and then repairs the rest.
 */
#include "framework/core/util/TextEncoding.h"

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Base64.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::CUtils {

std::string DecodeUTF8(std::span<const std::uint8_t> bytes) {
    std::string_view text = AsText(bytes);
    if (text.size() > UTF8_BOM.size() && text.starts_with(UTF8_BOM)) text.remove_prefix(UTF8_BOM.size());
    return ReplaceInvalidUtf8(text);
}

std::string ReadAllText(const std::filesystem::path& path) {
    return DecodeUTF8(IO::ReadAllBytes(path));
}

// Repairs before encoding, so what the Base64 holds is valid UTF-8.
std::string ToBase64(std::string_view text) {
    return Base64::Encode(BytesOf(ReplaceInvalidUtf8(text)));
}

std::string FromBase64(std::string_view text) {
    return DecodeUTF8(Base64::Decode(text));
}

}  // namespace Varnis::CUtils
