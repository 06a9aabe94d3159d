#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/assets/Texture.h"

namespace Quen {

// One material in the place of many, with all their pictures in one:
//
//     const PackedMaterial packed(pattern, materials);
//     packed.Fit(*mesh);
//     renderer->SetMaterials({packed.Material()});
//
// Pictures that are too large for their place are made smaller. Textures no longer repeat.
class PackedMaterial {
public:
    static constexpr int COMBINE_TEXTURE_MAX = 2048;
    static constexpr std::string_view COMBINE_BASE_MAP = "_BaseMap";

    // Null materials have no picture.
    PackedMaterial(const Engine::Material& pattern,
                   std::span<const std::shared_ptr<Engine::Material>> materials);

    // A copy of the pattern.
    const std::shared_ptr<Engine::Material>& Material() const noexcept { return material_; }
    // Moves the texture coordinates of a joined mesh, which has a part for each material, to the new places
    // of the pictures. A part without a picture becomes white. If no part has a picture, nothing is changed.
    void Fit(Engine::Mesh& mesh) const;

private:
    // Where a picture is in the common one, in pixels.
    struct Place {
        Engine::Vector2 Corner;
        Engine::Vector2 Size;
    };

    static Place Add(Engine::Texture& sheet, const std::shared_ptr<Engine::Texture>& picture, int x, int y,
                     int side);

    const std::shared_ptr<Engine::Material> material_;
    std::vector<Place> places_;  // for each material; empty without pictures
};

}  // namespace Quen
