#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <string>

namespace Engine::BundleFormat {

// A bundle begins with the mark. The last byte of the mark is the version: raise it when the format changes,
// or the fields of an asset or component of which players have bundles. Everything after the mark is one zlib
// stream:
//
//     the name of the bundle
//     assets of other bundles that it uses: the bundle, the kind and the name of each
//     the names of the components in it
//     its assets, each after those that it uses: kind, name, fields
//     the numbers of the assets for which one can ask
//
// Numbers have 32 bits, the lowest byte first. A list begins with its count, a text with the count of its
// bytes. Fields are written one after the other, in the order of Describe and without names.
//
// A tree of objects is a block of bytes, since only the main thread can make objects: the objects, parents
// first, and behind each its components, with the count of bytes in their fields.
constexpr std::array<std::byte, 4> Mark = {std::byte{'A'}, std::byte{'R'}, std::byte{'T'}, std::byte{2}};
static_assert(std::endian::native == std::endian::little, "Blocks travel as they lie in memory");

// In references to assets, 0 is null, numbers below this are assets of the same bundle, and all others are
// assets of other bundles.
constexpr std::uint32_t FirstOther = 0x80000000;

// The largest depth of objects and fields inside each other.
constexpr int DepthLimit = 256;

// An asset of another bundle.
struct OtherAsset {
    std::string Bundle;
    std::string Kind;
    std::string Name;
};

}  // namespace Engine::BundleFormat
