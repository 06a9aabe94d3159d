/*
 * Renders an SVG file into a texture and measures where its named groups lie. The text goes
 * through CutToys to librsvg, gets its colours from a stylesheet made of the palette, and is drawn
 * on a cairo surface whose pixels are then converted for the texture. For the parts, each group is
 * drawn again, alone, on a surface of the same size, and the pixels it covers give its place.
 * Failures on the way all go through one check that refuses the file.
 */
#include "tools/art/drawings/Drawing.h"

#include <algorithm>
#include <cmath>
#include <librsvg/rsvg.h>

#include "framework/core/util/TextEncoding.h"
#include "tools/art/Place.h"
#include "tools/art/drawings/Toys.h"

namespace Art {

namespace {

// Lets a unique_ptr release an object of a C library with that library's own function, also when
// an exception leaves the constructor early.
template <auto End>
struct EndWith {
    void operator()(auto* one) const { End(one); }
};

// Each colour gives two classes, one for surfaces and one for lines. The stop-color makes the
// first work for the stops of gradients too, which toys rely on.
std::string StyleOf(const Palette& palette) {
    std::string style;
    for (const auto& [name, colour] : palette.All()) {
        const std::string value = "rgb(" + std::to_string(colour.R) + "," + std::to_string(colour.G) + "," +
                                  std::to_string(colour.B) + ")";
        style += "." + name + "{fill:" + value + ";stop-color:" + value + "}." + name +
                 "-line{fill:none;stroke:" + value + "}\n";
    }
    return style;
}

// All ids of groups, in the order of the text.
std::vector<std::string> GroupsIn(const std::string& text) {
    // This is a plain search in the text, so it finds only groups that have the id as their first
    // attribute, in double quotes.
    constexpr std::string_view begin = "<g id=\"";
    std::vector<std::string> groups;
    for (std::size_t at = text.find(begin); at != std::string::npos; at = text.find(begin, at)) {
        at += begin.size();
        groups.push_back(text.substr(at, text.find('"', at) - at));
    }
    return groups;
}

// Surfaces have colours that are multiplied by their alpha, and rows from the top; textures have neither.
std::vector<std::byte> PixelsOf(cairo_surface_t* surface, int width, int height) {
    // Cairo may hold back drawing until a flush, so the bytes are read after it.
    cairo_surface_flush(surface);
    const unsigned char* const bytes = cairo_image_surface_get_data(surface);
    // A row can take more bytes than its pixels need, so rows are found by the stride and not by
    // the width.
    const int stride = cairo_image_surface_get_stride(surface);
    std::vector<std::byte> pixels;
    pixels.reserve(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    for (int y = height; y-- > 0;)
        for (int x = 0; x < width; ++x) {
            // Cairo stores a pixel as one 32-bit number in the byte order of the machine. With the
            // low byte first, that is blue, green, red, alpha, hence the order 2, 1, 0 below.
            const unsigned char* const pixel = bytes + y * stride + x * 4;
            const int alpha = pixel[3];
            // Undoes the multiplication: a part of 64 at alpha 128 becomes 64 * 255 / 128 = 127.
            // Clear pixels become black, which also avoids a division by zero.
            for (const int part : {2, 1, 0})
                pixels.push_back(
                    static_cast<std::byte>(alpha > 0 ? std::min(pixel[part] * 255 / alpha, 255) : 0));
            pixels.push_back(static_cast<std::byte>(alpha));
        }
    return pixels;
}

// Left, bottom, width and height in pixels of all that is not transparent.
Engine::Vector4 CoveredIn(cairo_surface_t* surface, int width, int height) {
    cairo_surface_flush(surface);
    const unsigned char* const bytes = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    // `right` and `bottom` are one past the last covered pixel. So `right` is still 0 at the end
    // only if nothing was covered.
    int left = width, top = height, right = 0, bottom = 0;
    for (int y = 0; y < height; ++y) {
        const unsigned char* const row = bytes + y * stride;
        for (int x = 0; x < width; ++x) {
            if (row[x * 4 + 3] == 0) continue;
            left = std::min(left, x), right = std::max(right, x + 1);
            top = std::min(top, y), bottom = y + 1;
        }
    }
    if (right == 0) return {};
    // Rows are counted from the top here, but the result counts from the bottom. In a height of
    // 100, covered rows 20 to 69 give a bottom of 100 - 70 = 30 and a height of 50.
    return {static_cast<float>(left), static_cast<float>(height - bottom), static_cast<float>(right - left),
            static_cast<float>(bottom - top)};
}

// Clear pixels take the colour of a neighbour, since filtering mixes it in at edges.
void SpreadColours(Engine::Texture& picture) {
    const auto before = Engine::Texture::Create(picture.Width(), picture.Height());
    before->SetPixels(0, 0, picture, 0, 0, picture.Width(), picture.Height());
    // Takes the first visible pixel among those around, row by row, without mixing. Pixels further
    // away from anything visible become black.
    const auto neighbourOf = [&](int x, int y) {
        for (int row = std::max(y - 1, 0); row <= std::min(y + 1, picture.Height() - 1); ++row)
            for (int column = std::max(x - 1, 0); column <= std::min(x + 1, picture.Width() - 1); ++column)
                if (const Engine::Colour other = before->Pixel(column, row); other.A > 0) return other;
        return Engine::Colour{0, 0, 0, 0};
    };
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) {
            if (before->Pixel(x, y).A > 0) continue;
            Engine::Colour colour = neighbourOf(x, y);
            // The alpha stays 0, so the picture looks the same as before.
            colour.A = 0;
            picture.SetPixel(x, y, colour);
        }
}

}  // namespace

Drawing::Drawing(const std::filesystem::path& file, const Palette& palette, double scale,
                 const std::string& only, int around) {
    // Both texts are kept: `text` is drawn, but the names of parts come from `source`, so groups
    // that CutToys makes for toys with an id do not become parts.
    const std::string source = Varnis::CUtils::ReadAllText(file),
                      text = CutToys(source, palette, {file.string(), 1});
    GError* error = nullptr;
    // Serves the calls that fill `error` and also the test of the box, which leaves it null. The
    // message is copied before g_clear_error frees it, and freed before Refuse leaves the
    // constructor.
    const auto check = [&](bool isFine) {
        if (isFine) return;
        const std::string reason = error ? error->message : "this is no drawing";
        g_clear_error(&error);
        Refuse({file.string(), 1}, reason);
    };
    const std::unique_ptr<RsvgHandle, EndWith<g_object_unref>> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error));
    check(drawing != nullptr);
    const std::string style = StyleOf(palette);
    check(rsvg_handle_set_stylesheet(drawing.get(), reinterpret_cast<const guint8*>(style.data()),
                                     style.size(), &error));
    gboolean hasBox = false;
    RsvgRectangle box{};
    rsvg_handle_get_intrinsic_dimensions(drawing.get(), nullptr, nullptr, nullptr, nullptr, &hasBox, &box);
    // The limit is in units of the drawing: if the largest side were 4096 pixels, a scale of 2
    // would allow 2048 units.
    const double largest = Engine::Texture::LargestSide / scale;
    check(hasBox && box.width > 0 && box.height > 0 && box.width <= largest && box.height <= largest);

    // A width of 10.2 units at scale 2 needs 21 pixels, and 27 with 3 more around it.
    const int width = static_cast<int>(std::ceil(box.width * scale)) + 2 * around;
    const int height = static_cast<int>(std::ceil(box.height * scale)) + 2 * around;
    using Surface = std::unique_ptr<cairo_surface_t, EndWith<cairo_surface_destroy>>;
    // Draws one group, or everything for null.
    const auto draw = [&](const char* group) {
        Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
        const std::unique_ptr<cairo_t, EndWith<cairo_destroy>> pen(cairo_create(surface.get()));
        const auto edge = static_cast<double>(around);
        // The drawing keeps its exact size, not the rounded one, and moves in by `around` pixels
        // so that the margin shows what lies beyond its edge.
        const RsvgRectangle all{edge, edge, box.width * scale, box.height * scale};
        // A single group is drawn where it lies in the whole drawing, which is why its pixels tell
        // its place.
        check(rsvg_handle_render_layer(drawing.get(), pen.get(), group, &all, &error));
        return surface;
    };
    // librsvg wants an id with a leading "#". The temporary string lives until the call is over.
    const Surface picture = draw(only.empty() ? nullptr : ("#" + only).c_str());
    Picture = Engine::Texture::Create(width, height, Engine::PixelFormat::Rgba8,
                                      PixelsOf(picture.get(), width, height));
    Picture->SetName(file.stem().string());
    SpreadColours(*Picture);
    if (!only.empty()) return;
    for (const std::string& name : GroupsIn(source)) {
        const Engine::Vector4 covered = CoveredIn(draw(("#" + name).c_str()).get(), width, height);
        const Engine::Vector2 whole(static_cast<float>(width), static_cast<float>(height));
        // A group that covers 50 by 20 pixels of a 200 by 100 picture at scale 2 has a place 0.25
        // wide and 0.2 high, and a size of 25 by 10 units. An empty group gets zeros.
        Parts.push_back({name,
                         {covered.X / whole.X, covered.Y / whole.Y, covered.Z / whole.X, covered.W / whole.Y},
                         Engine::Vector2(covered.Z, covered.W) / static_cast<float>(scale)});
    }
}

}  // namespace Art
