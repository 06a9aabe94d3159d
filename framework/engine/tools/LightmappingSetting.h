#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/scene/Component.h"
#include "platform/engine/view/Renderers.h"
#include "platform/engine/view/Surroundings.h"

namespace Kavra::Client::Engine::Lightingmap {

using ::Engine::Surroundings;

// Where a renderer finds its light in the light maps.
struct LightmappingInfo {
    std::int32_t lightmapIndex = -1;
    ::Engine::Vector4 offsetScale{1, 1, 0, 0};  // the scale, then the offset
    float scaleInLightmap = 1;                  // only for tools that make the light maps
    ::Engine::Handle<::Engine::MeshRenderer> target;

    void Describe(::Engine::Fields& fields);
};

struct LightmappingTexture {
    std::vector<std::shared_ptr<::Engine::Texture>> m_texture;
    std::vector<std::shared_ptr<::Engine::Texture>>
        m_shadow;  // the shadows in the same light maps, in the same order

    void Describe(::Engine::Fields& fields);
};

// Brings the light of a scene: when this is created, it changes the Surroundings, and gives each renderer in
// m_Affect its place in the light maps. If m_Affect is empty, nothing happens until DynamicBake is called.
class LightmappingSetting final : public ::Engine::Component {
public:
    using Component::Component;

    bool m_ForEachAffect = true;  // whether renderers get their places
    bool m_RunInEditor = false;
    bool m_UseRealtime = false;  // as places for live light
    bool m_UseBaked = true;      // as places for baked light
    std::vector<LightmappingInfo> m_Affect;
    LightmappingTexture m_Lightmap;
    enum Surroundings::LightMapMode m_Mode = Surroundings::LightMapMode::Plain;

    std::shared_ptr<::Engine::Material> m_Box;  // the sky
    ::Engine::Colour m_Color;                   // the colour of shadows
    Surroundings::Light m_SkyColor;
    Surroundings::Light m_EquatorColor;
    Surroundings::Light m_GroundColor;
    Surroundings::Light m_ambientLight;
    Surroundings::Around m_ambientMode = Surroundings::Around::Sky;

    bool m_Fog = false;  // false leaves the fog as it is
    ::Engine::Colour m_FogColor;
    enum Surroundings::FogMode m_FogMode = Surroundings::FogMode::Linear;
    float fogStart = 0;
    float fogEnd = 0;
    float fogDensity = 0;

    void DynamicBake();

    void Describe(::Engine::Fields& fields) override;

private:
    void OnCreated() override;
};

}  // namespace Kavra::Client::Engine::Lightingmap
