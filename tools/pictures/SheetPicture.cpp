#include <algorithm>
#include <vector>

#include "tools/art/clothes/ClothesPictures.h"
#include "tools/art/drawings/Drawing.h"
#include "tools/art/ui/Pictures.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using Engine::Texture;

constexpr int Gap = 12, SheetWidth = 1536;
constexpr double Small = 0.375;
// The largest width in pixels. Pictures that fill a screen are made smaller, so that two fit side by side.
constexpr double LargestWidth = 540;

struct Cell {
    std::shared_ptr<Texture> Picture, Little;  // `Little` may be null
    int Width() const { return Picture->Width() + (Little ? Little->Width() + Gap : 0) + Gap; }
};

std::vector<Cell> CellsOf(const std::filesystem::path& file, const Art::Palette& palette) {
    Art::PictureHead head = Art::ReadPictureHead(file, file.stem().string());
    const double large = std::min(1.0, LargestWidth / (head.Plan.Size + head.Plan.Outside.Sum()).X);
    std::vector<std::string> groups = std::move(head.Groups);
    if (groups.empty()) groups.emplace_back();
    std::vector<Cell> cells;
    for (const std::string& group : groups)
        cells.push_back({Art::Drawing(file, palette, large, group).Picture,
                         Art::Drawing(file, palette, large * Small, group).Picture});
    return cells;
}

// Draws a picture over the sheet.
void Lay(Texture& sheet, const Texture& picture, int left, int bottom) {
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) {
            const Engine::Colour over = picture.Pixel(x, y), under = sheet.Pixel(left + x, bottom + y);
            const auto mix = [&](int above, int below) {
                return static_cast<std::uint8_t>((above * over.A + below * (255 - over.A)) / 255);
            };
            sheet.SetPixel(left + x, bottom + y,
                           {mix(over.R, under.R), mix(over.G, under.G), mix(over.B, under.B), 255});
        }
}

void Draw(std::vector<Cell> cells, const Art::Palette& palette, const std::filesystem::path& file) {
    std::vector<std::vector<Cell>> rows(1);
    int width = 0;
    for (Cell& cell : cells) {
        if (width + cell.Width() > SheetWidth && !rows.back().empty()) rows.emplace_back(), width = 0;
        width += cell.Width();
        rows.back().push_back(std::move(cell));
    }
    const auto heightOf = [](const std::vector<Cell>& row) {
        int height = 0;
        for (const Cell& cell : row) height = std::max(height, cell.Picture->Height() + Gap);
        return height;
    };
    int height = Gap;
    for (const auto& row : rows) height += heightOf(row);

    // The two grounds on which most pictures are shown: Cream and Sky.
    const auto sheet = Texture::Create(SheetWidth, 2 * height);
    for (int y = 0; y < 2 * height; ++y)
        for (int x = 0; x < SheetWidth; ++x) sheet->SetPixel(x, y, palette[y < height ? "Sky" : "Cream"]);
    for (const int top : {2 * height, height}) {
        int bottom = top;
        for (const auto& row : rows) {
            bottom -= heightOf(row);
            int x = Gap;
            for (const Cell& cell : row) {
                Lay(*sheet, *cell.Picture, x, bottom);
                if (cell.Little) Lay(*sheet, *cell.Little, x + cell.Picture->Width() + Gap / 2, bottom);
                x += cell.Width();
            }
        }
    }
    Studio::Save(*sheet, file);
}

}  // namespace

void DrawSheet(std::span<const std::string_view> drawings, const std::filesystem::path& file) {
    const Art::Palette palette("art/palette.txt");
    std::vector<Cell> all;
    for (const std::string_view drawing : drawings)
        std::ranges::move(CellsOf(drawing, palette), std::back_inserter(all));
    Draw(std::move(all), palette, file);
}

void DrawClothesIcons(const std::filesystem::path& file) {
    const Art::Palette palette("art/palette.txt");
    const Art::Wardrobe wardrobe("art/figures", palette);
    std::set<std::string> names;
    for (const Art::Wardrobe::Part& part : wardrobe.Parts()) names.insert(part.Name);
    const auto pictures = Art::DrawClothes(names, palette);
    // Ordered by slot, as players choose them.
    std::vector<Cell> all;
    for (const std::string_view slot : Art::Wardrobe::Slots)
        for (const Art::Wardrobe::Part& part : wardrobe.Parts())
            if (part.Slot == slot) all.push_back({pictures.at(part.Name), nullptr});
    Draw(std::move(all), palette, file);
}

}  // namespace Pictures
