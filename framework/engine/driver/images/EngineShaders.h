#pragma once

#include <memory>
#include <string_view>

#include "framework/engine/driver/images/EngineImage.h"
#include "platform/engine/assets/Material.h"

// The shaders of the 2D runtime.
namespace Varnis::Engine3D::Impl::EngineShaders {

inline constexpr std::string_view QXMIVU_Image_Shader = "QXMIVU/Image";
// Takes the alpha from a second texture.
inline constexpr std::string_view QXMIVU_ImageM3Z_Shader = "QXMIVU/ImageM3Z";
inline constexpr std::string_view QXMIVU_TextGray_Shader = "QXMIVU/TextGray";

// A material that draws the picture with its present textures.
std::shared_ptr<Engine::Material> CreateMaterialMIVU(IEngineImageInterface& image);

}  // namespace Varnis::Engine3D::Impl::EngineShaders
