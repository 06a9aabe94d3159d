#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/engine/Application.h"
#include "platform/render/Scenery.h"
#include "platform/render/Shaders.h"

namespace Render {

// Draws objects of the scenes: first what the sun sees of them, then solids, outlines, the sky, what one can
// see through, and solids that are faint at the moment.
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

    // Triangles or lines by themselves.
    void Draw(const Graphics::Pass& pass, const Matrix& view, const Engine::Material& material,
              const Engine::Sheet& sheet, bool isLines);

    const Render::Shaders& Shaders() const noexcept { return shaders_; }
    // Its memory serves everybody who draws, one after the other.
    Render::Constants& Constants() noexcept { return constants_; }

private:
    // Follows the quality that the application has now. The start changes it before any scene shows.
    void UseQuality();
    void Play(const std::vector<Graphics::DrawCall>& calls);

    Engine::Application& application_;
    Graphics::IDevice& device_;
    Uploads& uploads_;
    Materials& materials_;
    Scenery scenery_;
    std::optional<Engine::Quality::Shadow> shadows_;  // for which the shaders were made
    Render::Shaders shaders_;
    std::unique_ptr<Graphics::Target> shadowMap_;  // once there was a shadow
    std::unique_ptr<Graphics::Geometry> whole_;    // a triangle that covers the whole screen

    Render::Constants constants_;
    std::vector<Graphics::DrawCall> shadowCalls_;
    std::vector<Graphics::DrawCall> calls_;
    Stream stream_;
};

}  // namespace Render
