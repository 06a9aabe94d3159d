#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/engine/Application.h"
#include "platform/engine/view/Camera.h"
#include "platform/engine/view/IPainter.h"
#include "platform/engine/view/Overlay.h"
#include "platform/render/OverlayPass.h"
#include "platform/render/Stage.h"

namespace Render {

// Draws all cameras that are on at the end of each frame, in the order of their depth, and then the overlay.
// Where nobody draws, the screen has the colour of the horizon.
// Make it after the application, and destroy it before:
//
//     Engine::Application application(settings);
//     Render::Painter painter(OpenGl::MakeDevice());
//
// Main thread only, with the device's context current.
class Painter final : public Engine::IPainter {
public:
    enum class Screen {
        Window,  // what the device has as its screen
        Memory,  // a picture of Application::ScreenSize, for those without a window
    };
    explicit Painter(std::shared_ptr<Graphics::IDevice> device, Screen screen = Screen::Window);
    ~Painter() override;

    // While it is off, frames pass as in an application without a painter, and cost as little.
    void SetOn(bool isOn);
    // What the last frame showed.
    std::shared_ptr<Engine::Texture> TakePicture();

    void Draw(const Engine::Camera& camera) override;
    void Draw(Engine::Strokes strokes, std::span<const Engine::Vertex> vertices,
              const Engine::Material& material, const Matrix& view, Engine::Texture* target) override;
    void SetOverlay(const Engine::Overlay* overlay) override { overlay_ = overlay; }
    void Read(const Engine::Texture& target, std::span<std::byte> pixels) override;
    void Copy(const Engine::Texture& picture, Engine::Texture& target) override;
    bool Prepare(const Engine::Asset& asset) override;
    bool Prepare(const Engine::Overlay& overlay) override;
    Engine::Machine DescribeGraphics() const override;

private:
    void DrawFrame();
    void FinishScreen();
    Graphics::Area WholeScreen() const;
    // The whole of a target, or of the screen. What was discarded is cleared first.
    Graphics::Pass Take(Engine::Texture* target);

    Engine::Application& application_;
    const std::shared_ptr<Graphics::IDevice> device_;
    Uploads uploads_;
    Materials materials_;
    Stage stage_;
    OverlayPass overlayPass_;

    bool isOn_ = true;
    const Screen screen_;
    // Into a window, which shows every frame. Software that takes several samples for a pixel paints all that
    // lies hidden, too, so there the edges are softened in the finished picture.
    const bool drawsInSoftware_;
    // What cameras draw into before it goes to the screen, or in its place. Null when they draw there
    // directly.
    std::shared_ptr<Engine::Texture> picture_;
    int samples_ = 0;
    bool isFresh_ = true;      // nobody has drawn on the screen in this frame
    bool isFinished_ = false;  // the screen has its picture
    // A window is on its way that will cover the screen. Until then the last frame stays, as what lies behind
    // windows often changes with them.
    bool standsStill_ = false;

    const Engine::Overlay* overlay_ = nullptr;
    std::vector<const Engine::Camera*> cameras_;
    Engine::Sheet strokes_;
    const Varnis::Subscription draw_;
};

}  // namespace Render
