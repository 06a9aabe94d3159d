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

// At the end of each frame, draws all cameras that are on, in the order of their depth, and then the overlay.
// Parts of the screen that no camera draws have the colour of the horizon. Make it after the application, and
// destroy it before:
//
//     Engine::Application application(settings);
//     Render::Painter painter(OpenGl::MakeDevice());
//
// Main thread only, with the device's context current.
class Painter final : public Engine::IPainter {
public:
    enum class Screen {
        Window,  // the screen of the device
        Memory,  // a picture in memory of Application::ScreenSize, for programs without a window
    };
    explicit Painter(std::shared_ptr<Graphics::IDevice> device, Screen screen = Screen::Window);
    ~Painter() override;

    // While it is off, nothing is drawn, and frames cost as little as without a painter.
    void SetOn(bool isOn);
    // A copy of the screen after the last frame.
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
    // The camera that draws last on the screen; null when none does.
    const Engine::Camera* FindFront() const;
    void FinishScreen();
    Graphics::Area WholeScreen() const;
    // A pass for a whole target, or for the screen if null. It clears a target whose content was discarded.
    Graphics::Pass Take(Engine::Texture* target);

    Engine::Application& application_;
    const std::shared_ptr<Graphics::IDevice> device_;
    Uploads uploads_;
    Materials materials_;
    Stage stage_;
    OverlayPass overlayPass_;

    bool isOn_ = true;
    const Screen screen_;
    // Whether the processor draws into a window. Then several samples a pixel would be too slow, since it
    // also paints hidden surfaces; the edges of the finished picture are smoothed instead.
    const bool drawsInSoftware_;
    // The target of the cameras that draw on the screen. Screen::Window copies it to the window. Null when
    // they draw into the window directly.
    std::shared_ptr<Engine::Texture> picture_;
    int samples_ = 0;
    bool isFresh_ = true;      // nothing has been drawn on the screen in this frame
    bool isFinished_ = false;  // the cameras' picture is on the screen
    // Set while pictures of the next overlay are prepared, if it will cover the screen, or if another camera
    // has taken over. The last frame stays until then, so that nobody sees the former overlay above the next
    // scene.
    bool standsStill_ = false;
    Engine::Handle<const Engine::Camera> front_;  // the last one that has drawn on the screen

    const Engine::Overlay* overlay_ = nullptr;
    std::vector<const Engine::Camera*> cameras_;
    Engine::Sheet strokes_;
    const Varnis::Subscription draw_;
};

}  // namespace Render
