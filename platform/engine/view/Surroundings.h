#pragma once

#include <memory>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// The light and the air in which all scenes stand. Change what you like; the next drawing takes it. Our own
// shaders show the sun, the sky, the light around and the fog. The rest is kept for those who ask for it.
struct Surroundings {
    // How much light comes from somewhere, for red, green and blue: 1 shows a surface in its own colour.
    using Light = Vector3;

    // ---- Sun and sky

    // Behind whoever looks along +Z, to his left.
    static constexpr Vector3 FrontLight{-0.50f, 0.78f, -0.42f};
    Vector3 Sun = FrontLight;  // towards it
    Light SunLight{0.66f, 0.59f, 0.38f};
    Colour SkyTop = Colour::Of(0x4FC3F7);
    Colour SkyLow = Colour::Of(0xE8F8FF);  // at the horizon
    std::shared_ptr<Material> Sky;
    Colour ShadowColour{0, 0, 0, 255};

    // ---- Light from all around

    enum class Around { Sky, Gradient, Flat };
    Around AroundMode = Around::Gradient;
    Light AroundAbove{0.37f, 0.42f, 0.66f};
    Light AroundBeside{0.40f, 0.39f, 0.56f};
    Light AroundBelow{0.42f, 0.36f, 0.46f};
    Light AroundFlat{0.40f, 0.39f, 0.56f};  // from everywhere, in the mode Flat

    // ---- Fog

    enum class FogMode { Linear, Exponential, ExponentialSquared };
    bool HasFog = true;
    Engine::Surroundings::FogMode FogMode = FogMode::ExponentialSquared;
    Colour FogColour = Colour::Of(0xE8F8FF);
    float FogStart = 0;  // the distances between which Linear grows
    float FogEnd = 300;
    float FogDensity = 1.0f / 190;

    // ---- Light that was painted into pictures

    struct LightMap {
        std::shared_ptr<Texture> Light;
        std::shared_ptr<Texture> Shadow;
    };
    enum class LightMapMode { Plain, Directional };
    std::vector<LightMap> LightMaps;
    Engine::Surroundings::LightMapMode LightMapMode = LightMapMode::Plain;

    // What shaders find here when a material does not have it. A switch is a number that is not 0.
    Material Values;
};

}  // namespace Engine
