#include "tools/art/ui/Pictures.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <pugixml.hpp>

#include "tools/art/SourceFile.h"
#include "tools/art/drawings/Drawing.h"

namespace Art {

using Kui::Sides;

namespace {

// No texture of a package is larger.
constexpr int LargestSide = 2048;
// Empty pixels between pictures, since a texture that is stretched mixes neighbours.
constexpr int Gap = 2;
// A sheet is in memory as a whole while any of its pictures shows. So small pictures share small ones, and
// those of more pixels have sheets of their own.
constexpr int SharedSide = 512;
constexpr int LargestShared = 220 * 220;

// Goods, cups, ranks and other things are squares of at most so many units. Larger pictures, and those of
// another shape, may go on beyond their edge.
constexpr float LargestThing = 192;

// Whether something is drawn more than half a unit beyond the edge.
bool IsCutOff(const std::filesystem::path& file, const Palette& palette, const std::string& group) {
    const auto picture = Drawing(file, palette, PictureSheets::PixelsPerUnit, group, 2).Picture;
    const int right = picture->Width() - 1, top = picture->Height() - 1;
    for (int x = 0; x <= right; ++x)
        for (int y = 0; y <= top; y += x == 0 || x == right ? 1 : top)
            if (picture->Pixel(x, y).A > 0) return true;
    return false;
}

bool IsOpaque(const Engine::Texture& picture) {
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x)
            if (picture.Pixel(x, y).A < 255) return false;
    return true;
}

}  // namespace

PictureHead ReadPictureHead(const std::filesystem::path& file, const std::string& path) {
    const Place place{file.string(), 1};
    pugi::xml_document document;
    if (const auto result = document.load_file(file.c_str()); !result) Refuse(place, result.description());
    const pugi::xml_node root = document.document_element();
    Kui::PicturePlan plan;
    plan.Path = path;
    plan.Address = root.attribute("data-address").value();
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
    std::vector<std::string> groups;
    if (root.attribute("data-pictures"))
        for (const pugi::xml_node group : root.children("g"))
            if (const pugi::xml_attribute id = group.attribute("id")) groups.emplace_back(id.value());
    return {std::move(plan), root.attribute("data-colours").value(), std::move(groups)};
}

void PictureSheets::Add(const std::filesystem::path& file, const Kui::PicturePlan& head,
                        const ColourVersion& version, const std::string& group) {
    const Place place{file.string(), 1};
    if (!version.To.empty() && !palette_.Find(version.To))
        Refuse(place, "there is no colour \"" + version.To + "\"");
    const auto picture = Drawing(file, version.To == version.From ? palette_ : version.InColour(palette_),
                                 PixelsPerUnit, group)
                             .Picture;
    const Kui::Vector2 size = (head.Size + head.Outside.Sum()) * PixelsPerUnit;
    if (std::abs(size.X - static_cast<float>(picture->Width())) > 1 ||
        std::abs(size.Y - static_cast<float>(picture->Height())) > 1)
        Refuse(place, "width and height are those of the viewBox");
    if (picture->Width() > LargestSide - 2 * Gap ||
        picture->Height() > LargestSide - 2 * Gap - Kui::WhitePixels)
        Refuse(place, "this is larger than a sheet of pictures");
    if (version.To == version.From && size.X == size.Y && size.X <= LargestThing * PixelsPerUnit &&
        IsCutOff(file, palette_, group))
        Refuse(place,
               (group.empty() ? "this" : "\"" + group + "\"") + " is cut off at the edge of its picture");
    entries_.push_back({head, picture});
}

std::vector<std::shared_ptr<Engine::Texture>> PictureSheets::Pack(Kui::PackagePlan& plan) {
    const auto isLarge = [](const Entry& entry) {
        const int width = entry.Picture->Width(), height = entry.Picture->Height();
        return width * height > LargestShared || std::max(width, height) > SharedSide / 2;
    };
    std::ranges::stable_sort(entries_, std::ranges::greater(),
                             [](const Entry& entry) { return entry.Picture->Height(); });
    std::ranges::stable_partition(entries_, std::not_fn(isLarge));
    // Rows from left to right; a new sheet when one is full.
    int x = 0, y = 0, rowHeight = 0;
    const auto beginSheet = [&](int width) {
        if (plan.Sheets.size() > std::numeric_limits<decltype(Kui::PicturePlan::Sheet)>::max())
            throw Varnis::FormatException("A package has too many large pictures");
        plan.Sheets.push_back({static_cast<std::uint16_t>(width), 16});
        x = Gap;
        y = Gap + Kui::WhitePixels;
        rowHeight = 0;
    };
    beginSheet(SharedSide);
    for (Entry& entry : entries_) {
        const int width = entry.Picture->Width(), height = entry.Picture->Height();
        if (x + width + Gap > SharedSide) x = Gap, y += rowHeight + Gap, rowHeight = 0;
        if (isLarge(entry))
            beginSheet(width + 2 * Gap);
        else if (y + height + Gap > SharedSide)
            beginSheet(SharedSide);
        entry.Plan.Sheet = static_cast<std::uint8_t>(plan.Sheets.size() - 1);
        entry.Plan.X = static_cast<std::uint16_t>(x);
        entry.Plan.Y = static_cast<std::uint16_t>(y);
        entry.Plan.Width = static_cast<std::uint16_t>(width);
        entry.Plan.Height = static_cast<std::uint16_t>(height);
        entry.Plan.IsOpaque = IsOpaque(*entry.Picture);
        plan.Pictures.push_back(entry.Plan);
        x += width + Gap;
        rowHeight = std::max(rowHeight, height);
        std::uint16_t& bottom = plan.Sheets.back().Height;
        bottom = std::max(bottom, static_cast<std::uint16_t>(y + height + Gap));
    }

    std::vector<std::shared_ptr<Engine::Texture>> sheets;
    for (const auto& [width, height] : plan.Sheets) {
        sheets.push_back(Engine::Texture::Create(width, height));
        for (int row = 1; row <= Kui::WhitePixels; ++row)
            for (int column = 0; column < Kui::WhitePixels; ++column)
                sheets.back()->SetPixel(column, height - row, {255, 255, 255, 255});
    }
    // Plans count from the top, textures from the bottom.
    for (const auto& [place, picture] : entries_) {
        Engine::Texture& sheet = *sheets[place.Sheet];
        const int bottom = sheet.Height() - place.Y - place.Height;
        // The outermost pixels stand around the picture once more, since a texture that is stretched mixes
        // them with what lies beside.
        for (const auto& [x, y] : {std::pair(-1, 0), {1, 0}, {0, -1}, {0, 1}})
            sheet.SetPixels(place.X + x, bottom + y, *picture, 0, 0, place.Width, place.Height);
        sheet.SetPixels(place.X, bottom, *picture, 0, 0, place.Width, place.Height);
    }
    return sheets;
}

}  // namespace Art
