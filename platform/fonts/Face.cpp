/*
 * Reads a font face with FreeType and paints single glyphs as coverage, one byte for each pixel.
 * Measures come straight from the unscaled face, multiplied by unit_. Draw loads an outline,
 * scales it to 64ths of a pixel, closes small holes, thickens it with the brush and lets Fill
 * paint it. All of this works in the one glyph slot of the face, so two calls of Draw on a face
 * must not overlap.
 */
#include "platform/fonts/Face.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <stdexcept>
#include <utility>

#include FT_ADVANCES_H
#include FT_OUTLINE_H

namespace Fonts {
namespace {

// FreeType draws in 64ths of a pixel.
constexpr float Fine = 64;
// A glyph that reaches further than this from its place, in multiples of its size, is broken.
constexpr float Reach = 4;

void Check(FT_Error error, const char* what) {
    if (error != 0) throw std::invalid_argument(std::string(what) + ", error " + std::to_string(error));
}

// Removes a contour; those behind it move up.
void Remove(FT_Outline& outline, int contour) {
    // FreeType stores the index of the last point of each contour. Removing the middle one of {3,
    // 7, 12} takes out points 4 to 7 and leaves {3, 8}.
    const int begin = contour == 0 ? 0 : outline.contours[contour - 1] + 1;
    const int end = outline.contours[contour] + 1;
    std::copy(outline.points + end, outline.points + outline.n_points, outline.points + begin);
    std::copy(outline.tags + end, outline.tags + outline.n_points, outline.tags + begin);
    for (int next = contour + 1; next < outline.n_contours; ++next)
        outline.contours[next - 1] = static_cast<short>(outline.contours[next] - (end - begin));
    outline.n_points = static_cast<short>(outline.n_points - (end - begin));
    --outline.n_contours;
}

// A thick edge leaves only specks of small holes, as in "o", which look like dirt. Fills the holes of which
// less than half the radius of the brush would be left.
void CloseHoles(FT_Outline& outline, float radius) {
    const FT_Orientation solid = FT_Outline_Get_Orientation(&outline);
    // Goes backwards, because Remove moves the later contours, which have been looked at by then.
    for (int contour = outline.n_contours - 1; contour >= 0; --contour) {
        const int begin = contour == 0 ? 0 : outline.contours[contour - 1] + 1;
        short last = static_cast<short>(outline.contours[contour] - begin);
        // A view of one contour on the same points, with its last index counted from its own
        // begin.
        FT_Outline part{1, static_cast<short>(last + 1), outline.points + begin, outline.tags + begin, &last,
                        0};
        FT_BBox box;
        FT_Outline_Get_CBox(&part, &box);
        const auto width = static_cast<float>(std::min(box.xMax - box.xMin, box.yMax - box.yMin));
        // The brush takes its radius from both sides. With a radius of 64, a hole 150 wide would
        // keep 22, less than 32, so it is filled. Contours that turn like the whole outline are
        // not holes and stay.
        if (width < 2.5f * radius && FT_Outline_Get_Orientation(&part) != solid) Remove(outline, contour);
    }
}

void Fill(FT_Library library, FT_Outline& outline, GlyphPicture& picture) {
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // Rounds outwards to whole pixels, below zero too: from -10 to 130 becomes -1 to 3, a width of
    // 4.
    const auto left = static_cast<int>(box.xMin >> 6);
    const auto bottom = static_cast<int>(box.yMin >> 6);
    const auto right = static_cast<int>((box.xMax + 63) >> 6);
    const auto top = static_cast<int>((box.yMax + 63) >> 6);
    picture.X = left;
    // FreeType counts upwards and the picture downwards, so its top row lies at -top from the base
    // line.
    picture.Y = -top;
    picture.Width = right - left;
    picture.Height = top - bottom;
    picture.Coverage.assign(
        static_cast<std::size_t>(picture.Width) * static_cast<std::size_t>(picture.Height), 0);
    if (picture.Coverage.empty()) return;

    // The bitmap begins at 0, so the lower left corner of the box has to move there.
    FT_Outline_Translate(&outline, -left * 64, -bottom * 64);
    FT_Bitmap bitmap{};
    bitmap.width = static_cast<unsigned>(picture.Width);
    bitmap.rows = static_cast<unsigned>(picture.Height);
    bitmap.pitch = picture.Width;
    bitmap.buffer = picture.Coverage.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(library, &outline, &bitmap);
}

}  // namespace

Face::Face(FaceFile file) : file_(std::move(file)) {
    // Written as a negation so that NaN is refused as well.
    if (!(file_.Growth >= 0 && file_.Growth < 0.25f))
        throw std::invalid_argument("No face can grow like this");
    FT_Library library = nullptr;
    Check(FT_Init_FreeType(&library), "FreeType cannot be used");
    library_.reset(library);
    FT_Face face = nullptr;
    // FreeType does not copy the bytes but reads them as long as the face lives. file_ is declared
    // before library_ and face_ and so outlives both.
    Check(FT_New_Memory_Face(library, file_.Bytes.data(), static_cast<FT_Long>(file_.Bytes.size()), 0, &face),
          "The face cannot be read");
    face_.reset(face);
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0)
        throw std::invalid_argument("The face has no outlines");
    Check(FT_Select_Charmap(face, FT_ENCODING_UNICODE), "The face does not know its characters");
    unit_ = 1 / static_cast<float>(face->units_per_EM);
    hasKerning_ = FT_HAS_KERNING(face);
}

std::uint16_t Face::IndexOf(char32_t character) const {
    const FT_UInt index = FT_Get_Char_Index(face_.get(), character);
    // Indices are kept in 16 bits; a higher one counts as missing rather than being cut to a
    // different glyph.
    return index > 0xFFFF ? 0 : static_cast<std::uint16_t>(index);
}

float Face::Advance(std::uint16_t index) const {
    FT_Fixed advance = 0;
    if (FT_Get_Advance(face_.get(), index, FT_LOAD_NO_SCALE, &advance) != 0) return 0;
    return static_cast<float>(advance) * unit_;
}

float Face::Kerning(std::uint16_t left, std::uint16_t right) const {
    FT_Vector kerning{};
    if (!hasKerning_ || FT_Get_Kerning(face_.get(), left, right, FT_KERNING_UNSCALED, &kerning) != 0)
        return 0;
    return static_cast<float>(kerning.x) * unit_;
}

// Scales the points itself: FreeType rounds sizes, which would place letters differently from how they were
// measured. False for a glyph without a usable outline.
bool Face::LoadOutline(std::uint16_t index, float size, float shift) const {
    // Unscaled loading gives whole font units, and each load replaces the points that the last
    // call changed.
    if (FT_Load_Glyph(face_.get(), index, FT_LOAD_NO_SCALE) != 0) return false;
    const FT_GlyphSlot slot = face_->glyph;
    if (slot->format != FT_GLYPH_FORMAT_OUTLINE) return false;
    const float scale = size * unit_;
    for (FT_Vector& point :
         std::span(slot->outline.points, static_cast<std::size_t>(slot->outline.n_points))) {
        const float x = static_cast<float>(point.x) * scale;
        const float y = static_cast<float>(point.y) * scale;
        // Refuses the glyph even if earlier points are already scaled; Draw then leaves the
        // picture empty.
        if (std::abs(x) > Reach * size || std::abs(y) > Reach * size) return false;
        point.x = std::lround((x + shift) * Fine);
        point.y = std::lround(y * Fine);
    }
    return true;
}

void Face::Draw(std::uint16_t index, float size, float edge, float shift, GlyphPicture& picture) const {
    picture.Width = picture.Height = 0;
    picture.Coverage.clear();
    if (!LoadOutline(index, size, shift)) return;
    FT_Outline& outline = face_->glyph->outline;
    // In 64ths of a pixel: a growth of 0.02 at size 50 and an edge of 1 make 2 pixels, so 128.
    const float radius = (file_.Growth * size + edge) * Fine;
    // Has to come before the brush, as it judges the holes by their width before growing. Growth
    // of the face alone closes none.
    if (edge > 0) CloseHoles(outline, radius);
    Fill(library_.get(), radius > 0 ? brush_.Grow(outline, radius) : outline, picture);
}

}  // namespace Fonts
