/*
 * Each function returns bytes that a test joins in file order. Number and Dict make the values,
 * Part puts a name and two lengths before its content and its children, and File wraps everything
 * in the main part. Nothing checks that the bytes make sense together, so broken files can be
 * built, too.
 */
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

// Builds the bytes of model files.
namespace ModelBytes {

// Copies the value as it lies in memory, which gives the little-endian numbers of the format on a
// little-endian machine.
inline std::string Number(std::int32_t value) {
    return {reinterpret_cast<const char*>(&value), sizeof(value)};
}
// A count, then each text after its length: {{"a", "bc"}} gives 1, 1, a, 2, bc. Keys that occur
// twice are kept.
inline std::string Dict(std::initializer_list<std::pair<std::string_view, std::string_view>> pairs = {}) {
    std::string bytes = Number(static_cast<std::int32_t>(pairs.size()));
    for (const auto& [key, value] : pairs)
        for (const std::string_view text : {key, value})
            bytes += Number(static_cast<std::int32_t>(text.size())) + std::string(text);
    return bytes;
}

inline std::string Part(std::string_view id, const std::string& content, const std::string& children = {}) {
    return std::string(id) + Number(static_cast<std::int32_t>(content.size())) +
           Number(static_cast<std::int32_t>(children.size())) + content + children;
}
inline std::string File(const std::string& children) {
    return "VOX " + Number(150) + Part("MAIN", "", children);
}

// `voxels` has four bytes for each: X, Y, Z and the colour.
inline std::string Figure(int x, int y, int z, std::string_view voxels) {
    return Part("SIZE", Number(x) + Number(y) + Number(z)) +
           Part("XYZI", Number(static_cast<std::int32_t>(voxels.size() / 4)) + std::string(voxels));
}

// One frame is written even if it is empty.
inline std::string Transform(
    int id, int child, std::initializer_list<std::pair<std::string_view, std::string_view>> frame = {}) {
    return Part("nTRN",
                Number(id) + Dict() + Number(child) + Number(-1) + Number(0) + Number(1) + Dict(frame));
}
inline std::string Group(int id, std::initializer_list<int> children) {
    std::string content = Number(id) + Dict() + Number(static_cast<std::int32_t>(children.size()));
    for (const int child : children) content += Number(child);
    return Part("nGRP", content);
}
inline std::string Shape(int id, int model) {
    return Part("nSHP", Number(id) + Dict() + Number(1) + Number(model) + Dict());
}

}  // namespace ModelBytes
