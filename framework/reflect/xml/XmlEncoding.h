#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Varnis::XmlUtil {

// The bytes of a file as UTF-8. They are in the encoding that their first ones show, or else in the one that
// the declaration names: UTF-8, UTF-16 and UTF-32, and what Chinese, Japanese, Korean, western European and
// Russian machines write. `converted` holds the text unless the bytes are UTF-8 already.
//
// `fault` says why the text ends too early, and stays empty when it is whole.
std::string_view ToUtf8(std::span<const std::uint8_t> bytes, std::string& converted, std::string& fault);

}  // namespace Varnis::XmlUtil
