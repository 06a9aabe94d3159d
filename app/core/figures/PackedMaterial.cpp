#include "app/core/figures/PackedMaterial.h"

#include <algorithm>
#include <cmath>

#include "platform/engine/Application.h"

namespace Quen {

using Engine::Texture;
using Engine::Vector2;

PackedMaterial::PackedMaterial(const Engine::Material& pattern,
                               std::span<const std::shared_ptr<Engine::Material>> materials)
    : material_(std::make_shared<Engine::Material>(pattern)) {
    std::vector<std::shared_ptr<Texture>> pictures;  // each of them once; null for white
    std::vector<std::size_t> numbers;
    for (const auto& material : materials) {
        const auto picture = material ? material->GetTexture(COMBINE_BASE_MAP) : nullptr;
        const auto known = std::ranges::find(pictures, picture);
        numbers.push_back(static_cast<std::size_t>(known - pictures.begin()));
        if (known == pictures.end()) pictures.push_back(picture);
    }
    if (std::ranges::none_of(pictures, [](const auto& picture) { return picture != nullptr; })) return;

    const int columns = static_cast<int>(std::ceil(std::sqrt(pictures.size())));
    const int side = COMBINE_TEXTURE_MAX / columns;
    const auto sheet = Texture::Create(COMBINE_TEXTURE_MAX, COMBINE_TEXTURE_MAX);
    std::vector<Place> places;
    for (int i = 0; const auto& picture : pictures) {
        places.push_back(Add(*sheet, picture, i % columns * side, i / columns * side, side));
        ++i;
    }
    for (const std::size_t number : numbers) places_.push_back(places[number]);
    material_->SetTexture(COMBINE_BASE_MAP, sheet);
}

PackedMaterial::Place PackedMaterial::Add(Texture& sheet, const std::shared_ptr<Texture>& picture, int x,
                                          int y, int side) {
    const Vector2 corner(static_cast<float>(x), static_cast<float>(y));
    if (!picture) {
        sheet.SetPixel(x, y, {255, 255, 255, 255});
        return {corner, Vector2(1)};
    }
    const int longest = std::max({picture->Width(), picture->Height(), side});
    const int width = std::max(1, picture->Width() * side / longest);
    const int height = std::max(1, picture->Height() * side / longest);
    std::shared_ptr<Texture> pixels = picture;
    if (longest > side || picture->IsTarget() || !picture->IsReadable() ||
        Graphics::IsPacked(picture->Format())) {
        pixels = Texture::CreateTarget(width, height);
        if (Engine::IPainter* const painter = Engine::Application::Current().Painter())
            painter->Copy(*picture, *pixels);
        pixels->ReadBack();
    }
    sheet.SetPixels(x, y, *pixels, 0, 0, width, height);
    return {corner, {static_cast<float>(width), static_cast<float>(height)}};
}

void PackedMaterial::Fit(Engine::Mesh& mesh) const {
    if (places_.empty()) return;
    // Vertices lie in the order in which triangles first use them.
    std::uint32_t next = 0;
    for (std::size_t part = 0; part < mesh.Parts.size(); ++part) {
        const auto& [corner, size] = places_.at(part);
        // Beyond the middle of the outer pixels, the neighbouring pictures would be seen.
        const auto along = [](float share, float length) {
            return std::clamp(share * length, 0.5f, length - 0.5f);
        };
        const Engine::Mesh::Part& range = mesh.Parts[part];
        for (std::uint32_t i = range.Start; i < range.Start + range.Count; ++i) {
            if (mesh.Triangles[i] != next) continue;
            Vector2& texture = mesh.Vertices[next++].Texture;
            texture = (corner + Vector2(along(texture.X, size.X), along(texture.Y, size.Y))) /
                      static_cast<float>(COMBINE_TEXTURE_MAX);
        }
    }
}

}  // namespace Quen
