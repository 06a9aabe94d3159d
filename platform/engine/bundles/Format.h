#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <string>

namespace Engine::BundleFormat {

// A bundle begins with the mark. Its last byte is the version: raise it when the form changes, or the fields
// of an asset or component that bundles of players hold. All that follows is one zlib stream:
//
//     the name of the bundle
//     assets of other bundles that it uses: the bundle, the kind and the name of each
//     the names of the components in it
//     its assets, each after those that it uses: kind, name, fields
//     the numbers of the assets for which one can ask
//
// Numbers have 32 bits, the lowest byte first. A list begins with their count, a text with that of its bytes.
// The fields follow each other as Describe tells them, without their names.
//
// A tree of objects is a block of bytes, as only the main thread can make it: the objects, parents first, and
// behind each its components with the count of the bytes of their fields.
constexpr std::array<std::byte, 4> Mark = {std::byte{'A'}, std::byte{'R'}, std::byte{'T'}, std::byte{2}};
static_assert(std::endian::native == std::endian::little, "Blocks travel as they lie in memory");

// References to assets: 0 is null, then come those of this bundle, and from here on those of others.
constexpr std::uint32_t FirstOther = 0x80000000;

// Objects and fields stand at most so deep inside each other.
constexpr int DepthLimit = 256;

// An asset of another bundle.
struct OtherAsset {
    std::string Bundle;
    std::string Kind;
    std::string Name;
};

}  // namespace Engine::BundleFormat
