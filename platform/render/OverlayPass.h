#pragma once

#include "platform/engine/view/Overlay.h"
#include "platform/render/Stage.h"

namespace Render {

// Draws what lies flat over the scene.
class OverlayPass {
public:
    OverlayPass(Graphics::IDevice& device, Uploads& uploads, Stage& stage)
        : device_(device), uploads_(uploads), stage_(stage) {}

    void Draw(const Graphics::Pass& pass, const Engine::Overlay& overlay);
    // One picture from edge to edge, in the place of what was there.
    void Fill(const Graphics::Pass& pass, const Graphics::Texture& picture);

private:
    struct Space;
    void DrawObject(const Space& space, const Engine::Overlay::Layer& layer);
    void Write(std::span<const Engine::Overlay::Point> points, std::span<const std::uint32_t> triangles);
    void Begin(const Graphics::Pass& pass, const Matrix& toScreen);

    Graphics::IDevice& device_;
    Uploads& uploads_;
    Stage& stage_;
    Stream stream_;
    const Graphics::Geometry* geometry_ = nullptr;
};

}  // namespace Render
