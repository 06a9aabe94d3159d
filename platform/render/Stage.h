#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/engine/Application.h"
#include "platform/render/Scenery.h"
#include "platform/render/Shaders.h"

namespace Render {

// Draws objects of the scenes: first the shadow map, then solids, outlines, the sky, blended materials, and
// solids that are transparent at the moment.
class Stage {
public:
    Stage(Engine::Application& application, Graphics::IDevice& device, Uploads& uploads,
          Materials& materials);

    struct Order {
        Graphics::Pass Pass;
        Render::Sight Sight;
        Scenery::Choice Choice;
        bool HasSky = false;
        std::optional<Graphics::Area> Clip;
    };
    void Draw(const Order& order);

    // Draws triangles or lines without any objects.
    void Draw(const Graphics::Pass& pass, const Matrix& view, const Engine::Material& material,
              const Engine::Sheet& sheet, bool isLines);

    const Render::Shaders& Shaders() const noexcept { return shaders_; }
    // Shared by everything that draws, one after the other, to save memory.
    Render::Constants& Constants() noexcept { return constants_; }

private:
    // Makes the shaders again when the application's quality has changed. Not in the constructor, since the
    // start of the game changes it before a scene shows.
    void UseQuality();
    void Play(const std::vector<Graphics::DrawCall>& calls);

    Engine::Application& application_;
    Graphics::IDevice& device_;
    Uploads& uploads_;
    Materials& materials_;
    Scenery scenery_;
    std::optional<Engine::Quality::Shadow> shadows_;  // the quality for which the shaders were made
    Render::Shaders shaders_;
    std::unique_ptr<Graphics::Target> shadowMap_;  // null until the first shadow
    std::unique_ptr<Graphics::Geometry> whole_;    // a triangle that covers the whole screen

    Render::Constants constants_;
    std::vector<Graphics::DrawCall> shadowCalls_;
    std::vector<Graphics::DrawCall> calls_;
    Stream stream_;
};

}  // namespace Render
