#include "tools/art/ui/Pictures.h"

#include <algorithm>
#include <bit>
#include <cairo.h>
#include <cmath>
#include <librsvg/rsvg.h>
#include <memory>
#include <pugixml.hpp>

#include "platform/engine/assets/Texture.h"
#include "tools/art/SourceFile.h"

namespace Art {

using Kui::Sides;

namespace {

// Empty pixels between pictures, since a texture that is stretched mixes neighbours.
constexpr int Gap = 2;

struct Unref {
    void operator()(RsvgHandle* handle) const { g_object_unref(handle); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
    void operator()(cairo_t* cairo) const { cairo_destroy(cairo); }
};

// Cairo has colours multiplied by alpha, in the order of the machine.
void CopyPixels(cairo_surface_t* surface, Drawing& drawing) {
    cairo_surface_flush(surface);
    const unsigned char* const data = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    drawing.Pixels.resize(std::size_t(4) * drawing.Width * drawing.Height);
    std::uint8_t* out = drawing.Pixels.data();
    for (int y = 0; y < drawing.Height; ++y)
        for (int x = 0; x < drawing.Width; ++x, out += 4) {
            std::uint32_t pixel = 0;
            std::memcpy(&pixel, data + std::size_t(y) * stride + std::size_t(x) * 4, 4);
            const std::uint32_t alpha = pixel >> 24;
            const auto part = [&](int shift) {
                const std::uint32_t value = pixel >> shift & 255;
                return static_cast<std::uint8_t>(
                    alpha == 0 ? 0 : std::min((value * 255 + alpha / 2) / alpha, 255u));
            };
            out[0] = part(16), out[1] = part(8), out[2] = part(0), out[3] = static_cast<std::uint8_t>(alpha);
        }
}

// Clear pixels take the colour of a neighbour, which shows where a texture is mixed at an edge.
void SpreadColours(Drawing& drawing) {
    const auto at = [&](int x, int y) { return &drawing.Pixels[(std::size_t(y) * drawing.Width + x) * 4]; };
    const std::vector<std::uint8_t> before = drawing.Pixels;
    for (int y = 0; y < drawing.Height; ++y)
        for (int x = 0; x < drawing.Width; ++x) {
            if (at(x, y)[3] != 0) continue;
            for (const auto& [dx, dy] :
                 {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, 1}, {1, -1}, {-1, 1}}) {
                const int nx = x + dx, ny = y + dy;
                if (nx < 0 || ny < 0 || nx >= drawing.Width || ny >= drawing.Height) continue;
                const std::uint8_t* const other = &before[(std::size_t(ny) * drawing.Width + nx) * 4];
                if (other[3] == 0) continue;
                std::copy_n(other, 3, at(x, y));
                break;
            }
        }
}

}  // namespace

Kui::PicturePlan ReadPictureHead(const std::filesystem::path& file, const std::string& path) {
    const Place place{file.string(), 1};
    pugi::xml_document document;
    if (const auto result = document.load_file(file.c_str()); !result) Refuse(place, result.description());
    const pugi::xml_node root = document.document_element();
    Kui::PicturePlan plan;
    plan.Path = path;
    plan.Size = {root.attribute("width").as_float(), root.attribute("height").as_float()};
    const auto read = [&](const char* name, Sides& sides) {
        Words words(root.attribute(name).value(), place);
        if (words.IsAtEnd()) return;
        sides.Left = sides.Top = sides.Right = sides.Bottom = words.NextNumber(name);
        if (words.IsAtEnd()) return;
        sides.Top = words.NextNumber(name);
        sides.Right = words.NextNumber(name);
        sides.Bottom = words.NextNumber(name);
        words.End();
    };
    read("data-corners", plan.Corners);
    read("data-outside", plan.Outside);
    plan.Size = plan.Size - plan.Outside.Sum();
    if (!(plan.Size.X > 0 && plan.Size.Y > 0))
        Refuse(place, "a drawing needs a width and a height, in units");
    return plan;
}

void PictureSheets::Add(const std::filesystem::path& file, const Kui::PicturePlan& head) {
    const Place place{file.string(), 1};
    GError* error = nullptr;
    const std::unique_ptr<RsvgHandle, Unref> handle(rsvg_handle_new_from_file(file.c_str(), &error));
    if (!handle) {
        const std::string reason = error->message;
        g_error_free(error);
        Refuse(place, reason);
    }
    Entry entry{head, {}};
    const Kui::Vector2 size = head.Size + head.Outside.Sum();
    const double width = size.X, height = size.Y;
    Drawing& drawing = entry.Picture;
    drawing.Width = static_cast<int>(std::ceil(width * PixelsPerUnit));
    drawing.Height = static_cast<int>(std::ceil(height * PixelsPerUnit));
    if (drawing.Width > Side - 2 * Gap || drawing.Height > Side - 2 * Gap - Kui::WhitePixels)
        Refuse(place,
               "a drawing is at most " + std::to_string(Side / PixelsPerUnit - 8) + " units long and high");
    const std::unique_ptr<cairo_surface_t, Unref> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, drawing.Width, drawing.Height));
    const std::unique_ptr<cairo_t, Unref> cairo(cairo_create(surface.get()));
    const RsvgRectangle whole{0, 0, width * PixelsPerUnit, height * PixelsPerUnit};
    if (!rsvg_handle_render_document(handle.get(), cairo.get(), &whole, nullptr))
        Refuse(place, "this cannot be drawn");
    CopyPixels(surface.get(), drawing);
    SpreadColours(drawing);
    entry.Plan.Width = static_cast<std::uint16_t>(drawing.Width);
    entry.Plan.Height = static_cast<std::uint16_t>(drawing.Height);
    entries_.push_back(std::move(entry));
}

void PictureSheets::Pack(Kui::PackagePlan& plan) {
    std::ranges::stable_sort(entries_, std::ranges::greater(),
                             [](const Entry& entry) { return entry.Picture.Height; });
    // Rows from left to right; a new sheet when one is full.
    int x = Side, y = 0, rowHeight = 0, used = 0;
    const auto beginSheet = [&] {
        sheets_.push_back({Side, 0, {}});
        x = Gap;
        y = Gap + Kui::WhitePixels;
        rowHeight = used = 0;
    };
    beginSheet();
    for (Entry& entry : entries_) {
        if (x + entry.Picture.Width + Gap > Side) x = Gap, y += rowHeight + Gap, rowHeight = 0;
        if (y + entry.Picture.Height + Gap > Side) beginSheet();
        entry.Plan.Sheet = static_cast<std::uint8_t>(sheets_.size() - 1);
        entry.Plan.X = static_cast<std::uint16_t>(x);
        entry.Plan.Y = static_cast<std::uint16_t>(y);
        x += entry.Picture.Width + Gap;
        rowHeight = std::max(rowHeight, entry.Picture.Height);
        sheets_.back().Height = std::max(sheets_.back().Height, y + entry.Picture.Height + Gap);
    }
    for (Drawing& sheet : sheets_) {
        sheet.Height = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::max(sheet.Height, 16))));
        sheet.Pixels.resize(std::size_t(4) * sheet.Width * sheet.Height);
        for (int row = 0; row < Kui::WhitePixels; ++row)
            std::fill_n(&sheet.Pixels[std::size_t(4) * sheet.Width * row], 4 * Kui::WhitePixels,
                        std::uint8_t{255});
        plan.Sheets.push_back(
            {static_cast<std::uint16_t>(sheet.Width), static_cast<std::uint16_t>(sheet.Height)});
    }
    for (const Entry& entry : entries_) {
        Drawing& sheet = sheets_[entry.Plan.Sheet];
        for (int row = 0; row < entry.Picture.Height; ++row)
            std::copy_n(&entry.Picture.Pixels[std::size_t(4) * entry.Picture.Width * row],
                        4 * entry.Picture.Width,
                        &sheet.Pixels[(std::size_t(entry.Plan.Y + row) * sheet.Width + entry.Plan.X) * 4]);
        plan.Pictures.push_back(entry.Plan);
    }
}

std::vector<std::vector<std::uint8_t>> PictureSheets::ToPng() const {
    std::vector<std::vector<std::uint8_t>> files;
    for (const Drawing& sheet : sheets_) {
        // Textures have their rows from the bottom up.
        std::vector<std::byte> bytes;
        bytes.reserve(sheet.Pixels.size());
        for (int row = sheet.Height - 1; row >= 0; --row) {
            const auto begin = std::as_bytes(std::span(sheet.Pixels))
                                   .subspan(std::size_t(4) * sheet.Width * row, std::size_t(4) * sheet.Width);
            bytes.insert(bytes.end(), begin.begin(), begin.end());
        }
        files.push_back(
            Engine::Texture::Create(sheet.Width, sheet.Height, Engine::PixelFormat::Rgba8, std::move(bytes))
                ->ToPng());
    }
    return files;
}

}  // namespace Art
