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

// The engine without a display, with one camera. It only draws when a picture is asked for, since drawing
// takes longer than all the rest. There can be only one at a time.
class Studio {
public:
    explicit Studio(const Window::Screen& screen = {});

    Engine::Application& Application() noexcept { return application_; }
    Engine::Scenes& Scenes() noexcept { return application_.Scenes(); }
    // At the beginning, the camera stands behind the origin and looks ahead.
    Engine::Camera& Camera() { return *camera_; }
    // Loads a bundle of the build, such as "ui/gallerypackage". Raises std::runtime_error if the build has
    // not made it.
    std::shared_ptr<Engine::Bundle> LoadBundle(const std::string& name);
    std::shared_ptr<Engine::FontAsset> LoadFont() {
        return LoadBundle("font/game")->Find<Engine::FontAsset>("game");
    }

    void Look(const Vector3& from, const Vector3& at);
    // Changes the size of pictures from the next frame on.
    void Resize(const Varnis::Geometry::Size2D& size);

    // Runs one frame, `seconds` after the last.
    void Frame(double seconds = 0);
    // Runs another frame without letting time pass, and returns its picture: all of it, or a part of this
    // size from the upper left corner.
    std::shared_ptr<Engine::Texture> Take(const Varnis::Geometry::Size2D& part = {0, 0});
    // Takes the same picture and saves it as a PNG file.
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
