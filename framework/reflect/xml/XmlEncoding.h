#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Varnis::XmlUtil {

// The bytes of a file as UTF-8. Their encoding is recognised by the first bytes, or else named by the XML
// declaration. Known are UTF-8, UTF-16 and UTF-32, and the common encodings of Chinese, Japanese, Korean,
// western European and Russian texts. `converted` holds the text unless the bytes are UTF-8 already.
//
// `fault` tells why the text ends too early. It stays empty if the text is complete.
std::string_view ToUtf8(std::span<const std::uint8_t> bytes, std::string& converted, std::string& fault);

}  // namespace Varnis::XmlUtil
