#include "platform/render/Painter.h"

#include <algorithm>
#include <cmath>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Render {

namespace {

using Engine::Camera;
using Engine::Strokes;
using Engine::Texture;
using Engine::Vector2;

// In metres for each metre of distance, at a field of view of 50 degrees.
constexpr float OutlineWidth = 0.0016f;

Graphics::Area PartOf(const Camera& camera, const Graphics::Area& whole) {
    const auto place = [](float part, int size) {
        return static_cast<int>(std::lround(std::clamp(part, 0.0f, 1.0f) * static_cast<float>(size)));
    };
    const Vector4& part = camera.Part;
    const int left = place(part.X, whole.Width), bottom = place(part.Y, whole.Height);
    return {left, bottom, place(part.X + part.Z, whole.Width) - left,
            place(part.Y + part.W, whole.Height) - bottom};
}

Sight SightOf(const Camera& camera, double seconds) {
    const Engine::Transform& place = camera.Object().Transform();
    const float reach = std::min(camera.ShadowReach, camera.FarDistance * 0.6f);
    const float ahead = std::min(camera.ShadowDistance, camera.FarDistance * 0.5f);
    // A target without a sky shows something by itself, such as a character in a window, and gets the light
    // of a studio.
    const bool isStudio = camera.Target && camera.Clears != Camera::Clear::Sky;
    // Outlines have the same width in pixels in a camera that fills a part of the screen only.
    const float width = OutlineWidth / std::clamp(camera.Part.W, 0.1f, 1.0f);
    return {.Eye = place.Position(),
            .ToScreen = camera.View() * camera.Projection(),
            .Studio = isStudio ? std::optional(place.Rotation()) : std::nullopt,
            // Large numbers lose their fraction in a float: waves and arrows would stutter after some hours.
            .Seconds = static_cast<float>(std::fmod(seconds, 7200)),
            .OutlineWidth =
                camera.IsOrthographic ? -width * 2 * camera.HalfHeight : width * camera.FieldOfView / 50,
            .ShadowCentre = place.Position() + place.Forward() * ahead,
            .ShadowReach = reach};
}

// Adds the indices of `count` vertices, as triangles or lines.
void AddStrokes(Strokes strokes, std::size_t count, std::vector<std::uint32_t>& indices) {
    const auto add = [&](std::initializer_list<std::size_t> list) {
        for (const std::size_t index : list) indices.push_back(static_cast<std::uint32_t>(index));
    };
    switch (strokes) {
        case Strokes::Lines:
            for (std::size_t i = 0; i + 1 < count; i += 2) add({i, i + 1});
            break;
        case Strokes::Triangles:
            for (std::size_t i = 0; i + 2 < count; i += 3) add({i, i + 1, i + 2});
            break;
        case Strokes::Strip:
            for (std::size_t i = 0; i + 2 < count; ++i) add({i, i + 1, i + 2});
            break;
        case Strokes::Quads:
            for (std::size_t i = 0; i + 3 < count; i += 4) add({i, i + 1, i + 2, i, i + 2, i + 3});
            break;
    }
}

// The processor spends most of its time on pixels. At the quick qualities (one sample a pixel) it draws
// fewer: this share of the screen's width and height.
constexpr float QuickShare = 0.75f;

// The driver that draws by the processor takes megabytes from the heap for each picture and frees them again.
// Returning them to the system each time would take longer than many a frame.
void KeepFreedMemory() {
#ifdef __GLIBC__
    mallopt(M_TRIM_THRESHOLD, 64 << 20);
#endif
}

}  // namespace

Painter::Painter(std::shared_ptr<Graphics::IDevice> device, Screen screen)
    : application_(Engine::Application::Current()),
      device_(std::move(device)),
      uploads_(*device_, [this](const std::string& warning) { application_.Log().Warning(warning); }),
      materials_([this](const std::string& warning) { application_.Log().Warning(warning); }),
      stage_(application_, *device_, uploads_, materials_),
      overlayPass_(*device_, uploads_, stage_),
      screen_(screen),
      drawsInSoftware_(screen == Screen::Window && device_->Describe().IsSoftware),
      draw_(application_.Loop().On(Engine::Phase::Draw, [this] { DrawFrame(); })) {
    if (drawsInSoftware_) KeepFreedMemory();
    application_.SetPainter(this);
}

Painter::~Painter() {
    application_.SetPainter(nullptr);
}

void Painter::SetOn(bool isOn) {
    isOn_ = isOn;
    overlay_ = nullptr;  // it may be destroyed while the painter is off
    application_.SetPainter(isOn ? this : nullptr);
}

// ---- Where to

Graphics::Area Painter::WholeScreen() const {
    const Vector2 size = application_.ScreenSize();
    return {0, 0, std::max(1, static_cast<int>(size.X)), std::max(1, static_cast<int>(size.Y))};
}

Graphics::Pass Painter::Take(Texture* target) {
    if (!target) {
        if (isFinished_ && screen_ == Screen::Window) return {.Part = WholeScreen()};
        const int samples = application_.Quality().Samples;
        auto [left, bottom, width, height] = WholeScreen();
        if (drawsInSoftware_ && samples <= 1) {
            width = std::max(1, static_cast<int>(static_cast<float>(width) * QuickShare));
            height = std::max(1, static_cast<int>(static_cast<float>(height) * QuickShare));
        }
        if (screen_ == Screen::Memory || samples > 1 || drawsInSoftware_) {
            if (!picture_ || picture_->Width() != width || picture_->Height() != height ||
                samples_ != samples) {
                picture_ = Texture::CreateTarget(width, height);
                isFresh_ = true;
            }
            samples_ = samples;
        } else {
            picture_ = nullptr;
        }
        Graphics::Pass pass{
            .Target = picture_ ? &uploads_.TargetOf(*picture_, drawsInSoftware_ ? 0 : samples) : nullptr,
            .Part = {0, 0, width, height}};
        if (std::exchange(isFresh_, false)) {
            const Engine::Colour& sky = application_.Surroundings().SkyLow;
            const auto part = [](std::uint8_t value) { return static_cast<float>(value) / 255; };
            pass.Colour = {part(sky.R), part(sky.G), part(sky.B), 1};
        }
        return pass;
    }
    if (!target->IsTarget())
        throw std::invalid_argument("One cannot draw into the picture " + target->Name());
    Graphics::Pass pass{.Target = &uploads_.TargetOf(*target, application_.Quality().Samples),
                        .Part = {0, 0, target->Width(), target->Height()}};
    if (target->IsDiscarded()) pass.Colour = {0, 0, 0, 0};
    target->EndDiscard();
    return pass;
}

// ---- Frames

void Painter::DrawFrame() {
    if (!isOn_ || !application_.DrawsNow()) return;
    const bool isCovered = overlay_ && overlay_->CoversScreen;
    const bool standsStill = std::exchange(standsStill_, false) && picture_ && !isCovered;
    isFresh_ = !standsStill;
    isFinished_ = isCovered;
    cameras_.clear();
    for (Engine::Component* const component : application_.Scenes().FindComponents<Camera>())
        if (const auto* const camera = static_cast<const Camera*>(component);
            camera->IsOn() && (camera->Target || !(isCovered || standsStill)))
            cameras_.push_back(camera);
    // There are few cameras. This sort needs no memory and keeps the order of equal ones.
    for (std::size_t i = 1; i < cameras_.size(); ++i)
        for (std::size_t j = i; j > 0 && cameras_[j]->Depth < cameras_[j - 1]->Depth; --j)
            std::swap(cameras_[j], cameras_[j - 1]);
    for (const Camera* const camera : cameras_) {
        Draw(*camera);
        if (!camera->Target) front_ = *camera;
    }
    FinishScreen();
    uploads_.EndFrame(application_.Loop().RealSeconds());
}

const Camera* Painter::FindFront() const {
    const Camera* front = nullptr;
    for (Engine::Component* const component : application_.Scenes().FindComponents<Camera>())
        if (const auto* const camera = static_cast<const Camera*>(component);
            camera->IsOn() && !camera->Target && (!front || camera->Depth >= front->Depth))
            front = camera;
    return front;
}

void Painter::FinishScreen() {
    Graphics::Pass pass = Take(nullptr);
    if (pass.Colour) device_->Begin(pass);
    pass.Colour.reset();
    pass.ClearsDepth = false;
    if (pass.Target && screen_ == Screen::Window) {
        device_->Finish(*pass.Target);
        pass = {.Part = WholeScreen(), .ClearsDepth = false};
        if (drawsInSoftware_ && samples_ > 1)
            overlayPass_.FillSmoothly(pass, *picture_);
        else
            overlayPass_.Fill(pass, *picture_);
    }
    if (overlay_) overlayPass_.Draw(pass, *overlay_);
    const Engine::Overlay& debugGui = application_.DebugGui().Picture();
    if (!debugGui.Layers.empty()) overlayPass_.Draw(pass, debugGui);
    if (pass.Target) device_->Finish(*pass.Target);
    isFinished_ = true;
}

void Painter::Draw(const Camera& camera) {
    Graphics::Pass pass = Take(camera.Target.get());
    const Graphics::Area part = PartOf(camera, pass.Part);
    if (part.Width <= 0 || part.Height <= 0) return;
    if (pass.Colour && part != pass.Part) {
        device_->Begin(pass);
        pass.Colour.reset();
    }
    pass.Part = part;
    pass.ClearsDepth = camera.Clears != Camera::Clear::Nothing;
    if (camera.Clears == Camera::Clear::Colour) {
        const Vector4& colour = camera.Background;
        pass.Colour = {colour.X * colour.W, colour.Y * colour.W, colour.Z * colour.W, colour.W};
    }
    stage_.Draw({.Pass = pass,
                 .Sight = SightOf(camera, application_.Loop().GameSeconds()),
                 .Choice = {.Layers = camera.CullingMask, .Studio = camera.Object().Studio()},
                 .HasSky = camera.Clears == Camera::Clear::Sky});
    if (camera.Target) device_->Finish(*pass.Target);
}

void Painter::Draw(Strokes strokes, std::span<const Engine::Vertex> vertices,
                   const Engine::Material& material, const Matrix& view, Texture* target) {
    Graphics::Pass pass = Take(target);
    pass.ClearsDepth = false;
    strokes_.Vertices.assign(vertices.begin(), vertices.end());
    strokes_.Triangles.clear();
    AddStrokes(strokes, vertices.size(), strokes_.Triangles);
    stage_.Draw(pass, view, material, strokes_, strokes == Strokes::Lines);
    if (pass.Target) device_->Finish(*pass.Target);
}

// ---- Pictures

std::shared_ptr<Texture> Painter::TakePicture() {
    const Graphics::Area whole = WholeScreen();
    std::vector<std::byte> pixels(Graphics::BytesOf(Engine::PixelFormat::Rgba8, whole.Width, whole.Height));
    if (screen_ == Screen::Memory)
        Read(*picture_, pixels);
    else
        device_->Read(nullptr, whole, pixels);
    return Texture::Create(whole.Width, whole.Height, Engine::PixelFormat::Rgba8, std::move(pixels));
}

void Painter::Read(const Texture& target, std::span<std::byte> pixels) {
    device_->Read(&uploads_.TargetOf(target), {0, 0, target.Width(), target.Height()}, pixels);
}

void Painter::Copy(const Texture& picture, Texture& target) {
    const Graphics::Pass pass = Take(&target);
    overlayPass_.Fill(pass, picture);
    device_->Finish(*pass.Target);
}

bool Painter::Prepare(const Engine::Asset& asset) {
    const auto* const mesh = dynamic_cast<const Engine::Mesh*>(&asset);
    return !mesh || !uploads_.Continue(*mesh);
}

bool Painter::Prepare(const Engine::Overlay& overlay) {
    // Pictures in memory have to be complete in each frame, so drawing waits for all uploads.
    if (screen_ == Screen::Memory || uploads_.Prepare(overlay)) return true;
    standsStill_ = overlay.CoversScreen || FindFront() != front_.Get();
    return false;
}

Engine::Machine Painter::DescribeGraphics() const {
    const auto [vendor, megabytes, isSoftware] = device_->Describe();
    return {.GraphicsVendor = vendor, .GraphicsMegabytes = megabytes, .DrawsInSoftware = isSoftware};
}

}  // namespace Render
