/*
 * Turns a part of a picture, given in pixels, into the four corner vertices of a rectangle in a
 * VertexBuffer. Corners pairs each target place with the texture coordinates from U and V; the two
 * Quard functions then append these vertices or overwrite existing ones.
 */
#include "framework/gui/display/VertexUtils.h"

#include <array>

namespace Varnis::GUI::Display::VertexUtils {

namespace {

// A picture 100 pixels wide in a texture of 128 has a MaxU of 0.78125, so x = 50 gives 0.390625.
// The width is the divisor and must not be 0.
float U(const Image& src, float x) {
    return x * src.MaxU() / static_cast<float>(src.Width());
}

float V(const Image& src, float y) {
    return y * src.MaxV() / static_cast<float>(src.Height());
}

// The order is top left, top right, bottom right, bottom left. AddImageQuard numbers its indices
// by it, and SetImageQuard must keep it for indices that already exist.
std::array<VertexPoint, 4> Corners(const Image& src, std::uint32_t rgba, float sx, float sy, float w, float h,
                                   float dx, float dy) {
    const float left = U(src, sx), right = U(src, sx + w), top = V(src, sy), bottom = V(src, sy + h);
    return {{{dx, dy, rgba, left, top},
             {dx + w, dy, rgba, right, top},
             {dx + w, dy + h, rgba, right, bottom},
             {dx, dy + h, rgba, left, bottom}}};
}

}  // namespace

void SetTexCoords(VertexBuffer& buffer, int index, const Image& src, float sx, float sy) {
    buffer.SetTexCoords(index, U(src, sx), V(src, sy));
}

void AddImageQuard(VertexBuffer& buffer, const Image& src, std::uint32_t rgba, float sx1, float sy1, float sw,
                   float sh, Trans, float dx1, float dy1) {
    // Taken before the corners are appended: in a buffer with 8 vertices the new ones are 8 to 11.
    const int first = buffer.Count();
    for (const VertexPoint& corner : Corners(src, rgba, sx1, sy1, sw, sh, dx1, dy1)) buffer.Append(corner);
    buffer.AddIndicesQuard(first, first + 1, first + 2, first + 3);
}

void SetImageQuard(VertexBuffer& buffer, int index, const Image& src, std::uint32_t rgba, float sx1,
                   float sy1, float sw, float sh, Trans, float dx1, float dy1) {
    for (const VertexPoint& corner : Corners(src, rgba, sx1, sy1, sw, sh, dx1, dy1))
        buffer.SetVertex(index++, corner);
}

}  // namespace Varnis::GUI::Display::VertexUtils
