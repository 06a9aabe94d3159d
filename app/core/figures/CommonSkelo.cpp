#include "app/core/figures/CommonSkelo.h"

#include <cstdlib>
#include <utility>

#include "app/core/figures/ModelManager.h"
#include "framework/core/util/Format.h"
#include "platform/engine/Application.h"

namespace Quen {

using Engine::Vector3;

namespace {

// How many units of the screen a unit of the figure is.
constexpr float kUnit = 100;

}  // namespace

Varnis::Task<> CommonSkelo::Refresh(std::string name) {
    const ObjectHandle object =
        co_await effect_.Show(effect_.Graph(), ModelManager::Instance().LoadSkeloModel(name));
    // Nothing else is touched here, since this object may be gone, too.
    if (!object) throw Varnis::OperationCanceledException();
    object->Transform().SetLocalPosition({});
    object->Transform().SetLocalScale(Vector3(kUnit));
    skeleton_ = object->FindComponent<Engine::Puppet>(Engine::Search::Everything);
    if (!skeleton_) throw Varnis::Exception(Varnis::Format("Nothing moves in {0}", name));
    animTrackEntry_ = nullptr;
    ended_ = skeleton_->Ended.Subscribe([this](Engine::Puppet::Playing&) { OnPlayCompleted(); });
}

void CommonSkelo::Play(std::string_view animation, std::function<void()> completed) {
    skeleton_->Clear();
    playAnimCompletedCall_ = std::move(completed);
    animTrackEntry_ = skeleton_->Play(0, animation, false);
    if (animTrackEntry_) return;
    // Called later, since the callback may play another missing animation, without end.
    Engine::Application::Current().Loop().MainThread()->Post([this, skeleton = skeleton_] {
        if (skeleton && !animTrackEntry_) OnPlayCompleted();
    });
}

void CommonSkelo::PlayLoop(std::string_view animation) {
    skeleton_->Play(0, animation, true);
}

// Called from a copy, since the callback may play the next animation, or destroy this object.
void CommonSkelo::OnPlayCompleted() const {
    if (const std::function<void()> completed = playAnimCompletedCall_) completed();
}

Engine::Attachment CommonSkelo::CreateRegion(const Engine::Texture& page, bool rotated, int x, int y,
                                             int width, int height, int index) {
    const Engine::Vector2 size(static_cast<float>(std::abs(width)), static_cast<float>(std::abs(height)));
    const Engine::Vector2 room = rotated ? Engine::Vector2(size.Y, size.X) : size;
    const auto across = static_cast<float>(page.Width()), up = static_cast<float>(page.Height());
    return {std::to_string(index),
            {static_cast<float>(x) / across, 1 - (static_cast<float>(y) + room.Y) / up, room.X / across,
             room.Y / up},
            size / kUnit};
}

Vector3 CommonSkelo::LocalScale() const {
    return SkeloObject() ? SkeloObject()->Transform().LocalScale() : Vector3();
}

void CommonSkelo::SetLocalScale(const Vector3& scale) const {
    if (SkeloObject()) SkeloObject()->Transform().SetLocalScale(scale);
}

}  // namespace Quen
