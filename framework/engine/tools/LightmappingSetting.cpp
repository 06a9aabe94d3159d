#include "framework/engine/tools/LightmappingSetting.h"

#include <algorithm>

#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Fields.h"

namespace Kavra::Client::Engine::Lightingmap {

using ::Engine::Application;

void LightmappingSetting::OnCreated() {
    if (!m_Affect.empty()) DynamicBake();
}

void LightmappingSetting::DynamicBake() {
    if (!m_RunInEditor && Application::Current().Platform() == ::Engine::Platform::WindowsEditor) return;
    Surroundings& surroundings = Application::Current().Surroundings();
    surroundings.Sky = m_Box;
    surroundings.ShadowColour = m_Color;
    surroundings.AroundAbove = m_SkyColor;
    surroundings.AroundBeside = m_EquatorColor;
    surroundings.AroundBelow = m_GroundColor;
    surroundings.AroundFlat = m_ambientLight;
    surroundings.AroundMode = m_ambientMode;
    if (m_Fog) {
        surroundings.HasFog = true;
        surroundings.FogMode = m_FogMode;
        surroundings.FogColour = m_FogColor;
        surroundings.FogStart = fogStart;
        surroundings.FogEnd = fogEnd;
        surroundings.FogDensity = fogDensity;
    }
    for (const LightmappingInfo& info : m_Affect) {
        if (!m_ForEachAffect || !info.target) continue;
        const ::Engine::Renderer::LightMapPlace place{info.lightmapIndex, info.offsetScale};
        if (m_UseRealtime) info.target->LiveLight = place;
        if (m_UseBaked) info.target->BakedLight = place;
    }
    surroundings.LightMaps.clear();
    for (const auto& light : m_Lightmap.m_texture) surroundings.LightMaps.push_back({light, nullptr});
    const std::size_t shadows = std::min(m_Lightmap.m_shadow.size(), surroundings.LightMaps.size());
    for (std::size_t i = 0; i < shadows; ++i) surroundings.LightMaps[i].Shadow = m_Lightmap.m_shadow[i];
    surroundings.LightMapMode = m_Mode;
}

void LightmappingInfo::Describe(::Engine::Fields& fields) {
    fields("index", lightmapIndex);
    fields("scaleOffset", offsetScale);
    fields("scaleInLightmap", scaleInLightmap);
    fields("target", target);
}

void LightmappingTexture::Describe(::Engine::Fields& fields) {
    fields("light", m_texture);
    fields("shadow", m_shadow);
}

void LightmappingSetting::Describe(::Engine::Fields& fields) {
    fields("placesRenderers", m_ForEachAffect);
    fields("runsInEditor", m_RunInEditor);
    fields("usesLive", m_UseRealtime);
    fields("usesBaked", m_UseBaked);
    fields("renderers", m_Affect);
    fields("lightMaps", m_Lightmap);
    fields("mode", m_Mode);
    fields("sky", m_Box);
    fields("shadowColour", m_Color);
    fields("above", m_SkyColor);
    fields("beside", m_EquatorColor);
    fields("below", m_GroundColor);
    fields("flat", m_ambientLight);
    fields("aroundMode", m_ambientMode);
    fields("fog", m_Fog);
    fields("fogColour", m_FogColor);
    fields("fogMode", m_FogMode);
    fields("fogStart", fogStart);
    fields("fogEnd", fogEnd);
    fields("fogDensity", fogDensity);
}

}  // namespace Kavra::Client::Engine::Lightingmap
