#include "framework/core/util/Guid.h"

#include <array>
#include <cstdint>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Hex.h"

namespace Varnis::CUtils {

std::string NewGuid() {
    std::array<std::uint8_t, 16> bytes;
    if (getentropy(bytes.data(), bytes.size()) != 0)
        throw NotSupportedException("This machine has no random numbers.");
    // These bits mark a GUID that was made of random numbers.
    bytes[6] = static_cast<std::uint8_t>((bytes[6] & 0x0F) | 0x40);
    bytes[8] = static_cast<std::uint8_t>((bytes[8] & 0x3F) | 0x80);
    std::string text = BinToHex(bytes);
    for (const std::size_t place : {8, 13, 18, 23}) text.insert(place, 1, '-');
    return text;
}

}  // namespace Varnis::CUtils
