#include "tools/pictures/Studio.h"

#include <fstream>
#include <utility>

#include "platform/engine/assets/Texture.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/window/ScriptedWindow.h"

namespace Pictures {

Studio::Studio(const Window::Screen& screen)
    : application_({.isDebugBuild = true, .window = std::make_shared<Window::ScriptedWindow>(screen)}),
      painter_(OpenGl::MakeDevice(), Render::Painter::Screen::Memory),
      camera_(application_.Scenes().Create("camera")->AddComponent<Engine::Camera>()) {
    camera_->IsMain = true;
}

void Studio::Look(const Vector3& from, const Vector3& at) {
    Engine::Transform& place = camera_->Object().Transform();
    place.SetPosition(from);
    place.LookAt(at);
}

void Studio::Frame(double seconds) {
    application_.Loop().Step(
        std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::duration<double>(seconds)));
}

std::shared_ptr<Engine::Texture> Studio::Take(const Varnis::Geometry::Size2D& part) {
    Frame();
    std::shared_ptr<Engine::Texture> picture = painter_.TakePicture();
    if (part.X == 0) return picture;
    const auto whole = std::exchange(picture, Engine::Texture::Create(part.X, part.Y));
    picture->SetPixels(0, 0, *whole, 0, whole->Height() - part.Y, part.X, part.Y);
    return picture;
}

void Studio::Save(const Engine::Texture& picture, const std::filesystem::path& file) {
    const std::vector<std::uint8_t> png = picture.ToPng();
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    stream.close();
    if (!stream) throw std::runtime_error("The picture " + file.string() + " cannot be written");
}

}  // namespace Pictures
