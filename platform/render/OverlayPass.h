#pragma once

#include "platform/engine/view/Overlay.h"
#include "platform/render/Stage.h"

namespace Render {

// Draws the flat pictures over the scene: windows, texts, and objects or blurred parts among them.
class OverlayPass {
public:
    OverlayPass(Graphics::IDevice& device, Uploads& uploads, Stage& stage)
        : device_(device), uploads_(uploads), stage_(stage) {}

    void Draw(const Graphics::Pass& pass, const Engine::Overlay& overlay);
    // Fills the whole pass with one picture, which replaces what was there or is mixed with it.
    void Fill(const Graphics::Pass& pass, const Engine::Texture& picture,
              Graphics::Blend blend = Graphics::Blend::None, const std::optional<Graphics::Area>& clip = {});
    // Fills the whole pass with one picture, and smooths the edges that are visible in it.
    void FillSmoothly(const Graphics::Pass& pass, const Engine::Texture& picture);

private:
    struct Space {
        Graphics::Pass Pass;
        Matrix ToScreen;  // from pixels, counted from the top left
    };
    static Space SpaceOf(const Graphics::Pass& pass);
    // A pass into a whole target, which begins as transparent black.
    Graphics::Pass PassInto(const Engine::Texture& target);
    void DrawLayers(const Space& space, std::span<const Engine::Overlay::Layer> layers);
    void DrawObject(const Space& space, const Engine::Overlay::Layer& layer);
    void DrawBlurred(const Space& space, const Engine::Overlay::Layer& layer,
                     std::span<const Engine::Overlay::Layer> blurred);
    void Spread(const Engine::Texture& from, const Graphics::Pass& to);
    // Draws the mean of several copies of a picture, each moved by one of `shifts`, which are shares of its
    // size.
    void DrawWhole(const Graphics::Pass& pass, const Engine::Texture& picture, const Graphics::Shader& shader,
                   std::span<const Engine::Vector2> shifts, Graphics::Blend blend,
                   const std::optional<Graphics::Area>& clip);
    const Graphics::Shader& ShaderFor(const Engine::Texture& picture) const;
    void Write(std::span<const Engine::Overlay::Point> points, std::span<const std::uint32_t> triangles);
    void Begin(const Graphics::Pass& pass, const Matrix& toScreen);

    Graphics::IDevice& device_;
    Uploads& uploads_;
    Stage& stage_;
    Stream stream_;
    Stream whole_;  // for DrawWhole
    const Graphics::Geometry* geometry_ = nullptr;
};

}  // namespace Render
