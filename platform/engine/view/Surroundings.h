#pragma once

#include <memory>
#include <vector>

#include "platform/engine/assets/Colour.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// Light, sky and fog of all scenes. Changes show in the next drawing. Our own shaders use the sun, the sky,
// the light around and the fog. The other values only keep what the settings of a scene say.
struct Surroundings {
    // An amount of light in red, green and blue: 1 shows a surface in its own colour.
    using Light = Vector3;

    // ---- Sun and sky

    // Behind a viewer who looks along +Z, to the left.
    static constexpr Vector3 FrontLight{-0.50f, 0.78f, -0.42f};
    Vector3 Sun = FrontLight;  // direction to the sun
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
    float FogStart = 0;  // metres; in the mode Linear, the fog grows from here to FogEnd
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

    // Values for shaders that a material does not have itself. A switch is on when it is not 0.
    Material Values;
};

}  // namespace Engine
