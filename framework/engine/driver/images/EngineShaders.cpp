/*
 * Builds the material of a picture: with a mask it takes the shader for two textures and binds the
 * mask as a second one, otherwise the plain shader, and both get the same scale and colour.
 */
#include "framework/engine/driver/images/EngineShaders.h"

namespace Varnis::Engine3D::Impl::EngineShaders {

std::shared_ptr<Engine::Material> CreateMaterialMIVU(IEngineImageInterface& image) {
    using Engine::Material;
    const auto mask = image.TextureMask();
    const auto material =
        std::make_shared<Material>(std::string(mask ? QXMIVU_ImageM3Z_Shader : QXMIVU_Image_Shader));
    if (mask) material->SetTexture("_MaskTex", mask);
    material->SetVector(Material::MainScale, {1, 1, 0, 0});
    material->SetVector(Material::MainColour, {1, 1, 1, 1});
    material->SetTexture(Material::MainTexture, image.Texture());
    return material;
}

}  // namespace Varnis::Engine3D::Impl::EngineShaders
