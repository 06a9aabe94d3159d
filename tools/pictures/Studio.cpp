/*
 * Steps the engine by hand and turns what its one camera sees into textures and PNG files. Bundles
 * are loaded, the camera is placed and time advances while the painter is off; Take switches it on
 * for a single frame, and Save writes the result. The window is a scripted one, so its size comes
 * from the caller.
 */
#include "tools/pictures/Studio.h"

#include <fstream>
#include <utility>

#include "framework/io/Resource.h"
#include "platform/engine/assets/Texture.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/window/ScriptedWindow.h"

namespace Pictures {

Studio::Studio(const Window::Screen& screen)
    : application_({.isDebugBuild = true, .window = std::make_shared<Window::ScriptedWindow>(screen)}),
      painter_(OpenGl::MakeDevice(), Render::Painter::Screen::Memory),
      camera_(application_.Scenes().Create("camera")->AddComponent<Engine::Camera>()) {
    camera_->IsMain = true;
    painter_.SetOn(false);
}

std::shared_ptr<Engine::Bundle> Studio::LoadBundle(const std::string& name) {
    const auto bytes = Varnis::IO::Resource::LoadData("build/art/res/" + name + ".ab");
    if (!bytes) throw std::runtime_error("The build has not made the bundle " + name);
    return application_.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(*bytes))));
}

void Studio::Look(const Vector3& from, const Vector3& at) {
    Engine::Transform& place = camera_->Object().Transform();
    place.SetPosition(from);
    place.LookAt(at);
}

void Studio::Resize(const Varnis::Geometry::Size2D& size) {
    dynamic_cast<Window::ScriptedWindow&>(application_.Window()).Resize({.size = size});
}

void Studio::Frame(double seconds) {
    application_.Loop().Step(
        std::chrono::duration_cast<std::chrono::nanoseconds>(std::chrono::duration<double>(seconds)));
}

std::shared_ptr<Engine::Texture> Studio::Take(const Varnis::Geometry::Size2D& part) {
    painter_.SetOn(true);
    Frame();
    painter_.SetOn(false);
    std::shared_ptr<Engine::Texture> picture = painter_.TakePicture();
    if (part.X == 0) return picture;
    const auto whole = std::exchange(picture, Engine::Texture::Create(part.X, part.Y));
    // Rows count from the bottom, so the upper left part starts at the difference of the heights:
    // 200 rows out of 1080 begin at row 880. A part higher than the picture would start below row
    // 0.
    picture->SetPixels(0, 0, *whole, 0, whole->Height() - part.Y, part.X, part.Y);
    return picture;
}

void Studio::Save(const Engine::Texture& picture, const std::filesystem::path& file) {
    const std::vector<std::uint8_t> png = picture.ToPng();
    std::ofstream stream(file, std::ios::binary);
    stream.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    // Closing flushes what is still buffered, so the check below also catches a disk that fills up
    // at the end.
    stream.close();
    if (!stream) throw std::runtime_error("The picture " + file.string() + " cannot be written");
}

}  // namespace Pictures
