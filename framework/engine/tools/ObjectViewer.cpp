#include "framework/engine/tools/ObjectViewer.h"

#include <algorithm>
#include <utility>

#include "framework/core/util/Format.h"
#include "framework/engine/tools/AnimReplay.h"
#include "framework/engine/tools/EffectReplay.h"
#include "platform/engine/Application.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D {

using ::Engine::GameObject;
using ::Engine::Handle;
using Geometry::BoundingBox;
using Geometry::Vector3;
using Rectangle = ::Engine::DebugGui::Rectangle;

namespace {

constexpr int PreviewSize = 240;
constexpr float Gap = 8;
const Geometry::Vector4 PreviewColour{0.76f, 0.9f, 1, 1};

// The box around everything that one sees of the object.
BoundingBox BoundsOf(const GameObject& object) {
    const auto renderers = object.FindComponents<::Engine::Renderer>();
    if (renderers.empty()) return {object.Transform().Position(), object.Transform().Position()};
    BoundingBox bounds = renderers.front()->Bounds();
    for (const auto& renderer : renderers) bounds = BoundingBox::CreateMerged(bounds, renderer->Bounds());
    return bounds;
}

}  // namespace

void ObjectViewer::OnCreated() {
    orbit_ = Object().AddComponent<OrbitCamera>();
    free_ = Object().AddComponent<FreeCamera>();
    SetFlying(false);
    pass_ = ::Engine::Application::Current().DebugGui().OnPass([this](DebugGui& gui) { OnGui(gui); });
}

void ObjectViewer::OnDestroyed() {
    pass_ = nullptr;
}

void ObjectViewer::Show(const GameObject& original, const std::string& title) {
    if (shown_) shown_->Destroy();
    shown_ = Object().Home().Copy(original);
    shown_->SetName(title);
    shown_->Transform().SetPosition({});
    Object().Home().AnimateNew();
    scrolled_ = {};
    const bool isSolid =
        shown_->FindComponent<::Engine::MeshRenderer>() || shown_->FindComponent<::Engine::FigureRenderer>();
    preview_ =
        isSolid ? ResourceInfo::GetAssetPreview(*shown_, PreviewSize, PreviewSize, PreviewColour) : nullptr;
    const BoundingBox bounds = BoundsOf(*shown_);
    const Vector3 size = bounds.Size();
    const auto info = shown_->AddComponent<ResourceInfo>();
    info->Refresh();
    description_ = Format("{0:0.##} x {1:0.##} x {2:0.##} m\n", size.X, size.Y, size.Z) + info->ToString();
    shown_->AddComponent<AnimReplayController>();
    if (info->OwnerParticleSystem) shown_->AddComponent<EffectReplay>();

    orbit_->Target = shown_;
    orbit_->TargetOffset = (bounds.Min + bounds.Max) / 2 - shown_->Transform().Position();
    orbit_->Distance = std::clamp(1.6f * size.Length(), 2.0f, orbit_->MaxDistance);
    orbit_->HorizontalAngle = 205;
    orbit_->VerticalAngle = -20;
    SetFlying(false);
}

void ObjectViewer::SetFlying(bool isFlying) {
    orbit_->SetEnabled(!isFlying);
    free_->SetEnabled(isFlying);
}

void ObjectViewer::Replay() {
    if (const auto replay = shown_->GetComponent<AnimReplayController>()) replay->Replay();
    if (const auto replay = shown_->GetComponent<EffectReplay>()) replay->Replay();
}

void ObjectViewer::Pause() {
    if (const auto replay = shown_->GetComponent<AnimReplayController>()) replay->Pause();
    if (const auto replay = shown_->GetComponent<EffectReplay>()) replay->Pause();
}

// ---- The window

void ObjectViewer::OnGui(DebugGui& gui) {
    if (!shown_) return;
    const float height = ::Engine::Application::Current().ScreenSize().Y;
    const Rectangle area(16, 16, PreviewSize + 2 * Gap, std::min(height - 32, 640.0f));
    gui.Window(area, shown_->Name(), [&] { DrawWindow(gui, area); });
}

void ObjectViewer::DrawWindow(DebugGui& gui, const Rectangle& area) {
    constexpr float ButtonHeight = 30;
    float top = 30;
    const auto next = [&](float height) {
        return Rectangle(Gap, std::exchange(top, top + height + Gap), PreviewSize, height);
    };
    if (preview_) gui.Image(next(PreviewSize), preview_);
    if (gui.Button(next(ButtonHeight), "Replay")) Replay();
    if (gui.Button(next(ButtonHeight), "Pause")) Pause();
    const bool isFlying = free_->IsEnabled();
    if (gui.Button(next(ButtonHeight), isFlying ? "Circle around it" : "Fly")) SetFlying(!isFlying);
    const Rectangle text = next(area.Height - top - Gap);
    const float height = std::max(gui.HeightOf(description_, text.Width), text.Height);
    gui.ScrollView(text, scrolled_, {text.Width, height}, [&](const Rectangle&) {
        gui.TextArea({0, 0, text.Width, height}, description_);
    });
}

}  // namespace Varnis::Engine3D
