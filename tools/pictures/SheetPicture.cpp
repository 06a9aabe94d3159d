#include <algorithm>
#include <vector>

#include "tools/art/drawings/Drawing.h"
#include "tools/art/ui/Pictures.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

namespace {

using Engine::Texture;

constexpr int Gap = 12, SheetWidth = 1536;
constexpr double Large = 1, Small = 0.375;

struct Cell {
    std::shared_ptr<Texture> Picture, Little;
    int Width() const { return Picture->Width() + Little->Width() + 2 * Gap; }
};

std::vector<Cell> CellsOf(const std::filesystem::path& file, const Art::Palette& palette) {
    std::vector<std::string> groups = Art::ReadPictureHead(file, file.stem().string()).Groups;
    if (groups.empty()) groups.emplace_back();
    std::vector<Cell> cells;
    for (const std::string& group : groups)
        cells.push_back({Art::Drawing(file, palette, Large, group).Picture,
                         Art::Drawing(file, palette, Small, group).Picture});
    return cells;
}

// Over what is there already.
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

}  // namespace

void DrawSheet(std::span<const std::string_view> drawings, const std::filesystem::path& file) {
    const Art::Palette palette("art/palette.txt");
    std::vector<std::vector<Cell>> rows(1);
    int width = 0;
    for (const std::string_view drawing : drawings)
        for (Cell& cell : CellsOf(drawing, palette)) {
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

    // On the two grounds that most of them stand on: Cream and Sky.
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
                Lay(*sheet, *cell.Little, x + cell.Picture->Width() + Gap / 2, bottom);
                x += cell.Width();
            }
        }
    }
    Studio::Save(*sheet, file);
}

}  // namespace Pictures
