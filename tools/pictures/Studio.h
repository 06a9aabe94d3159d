#pragma once

#include <filesystem>

#include "platform/engine/Application.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/view/Camera.h"
#include "platform/opengl/Offscreen.h"
#include "platform/render/Painter.h"
#include "platform/window/Screen.h"

namespace Pictures {

using Engine::Vector3;

// The game without a display, in front of a camera. Nothing is drawn until somebody wants a picture, since
// that takes longer than all the rest. One at a time.
class Studio {
public:
    explicit Studio(const Window::Screen& screen = {});

    Engine::Application& Application() noexcept { return application_; }
    Engine::Scenes& Scenes() noexcept { return application_.Scenes(); }
    // It stands behind the origin and looks ahead.
    Engine::Camera& Camera() { return *camera_; }
    // As the build has made them: "ui/gallerypackage". std::runtime_error when it has not.
    std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& name);
    std::shared_ptr<Engine::FontAsset> LoadFont() {
        return LoadBundle("font/game")->Find<Engine::FontAsset>("game");
    }

    void Look(const Vector3& from, const Vector3& at);
    // From the next frame on.
    void Resize(const Varnis::Geometry::Size2D& size);

    // Runs one frame, `seconds` after the last.
    void Frame(double seconds = 0);
    // Runs another one, in no time, and gives what it shows: all of it, or so much from the upper left
    // corner.
    std::shared_ptr<Engine::Texture> Take(const Varnis::Geometry::Size2D& part = {0, 0});
    // The same as a PNG file.
    void Save(const std::filesystem::path& file, const Varnis::Geometry::Size2D& part = {0, 0}) {
        Save(*Take(part), file);
    }
    static void Save(const Engine::Texture& picture, const std::filesystem::path& file);

private:
    const OpenGl::Offscreen context_;
    Engine::Application application_;
    Render::Painter painter_;
    const Engine::Handle<Engine::Camera> camera_;
};

}  // namespace Pictures
