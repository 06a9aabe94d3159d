#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "app/core/figures/GraphEffect.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/puppets/Puppet.h"

namespace Quen {

// An animated flat figure in a window, such as a badge or a curtain. It is destroyed with its CommonSkelo:
//
//     co_await badge_.Refresh("duck");
//     badge_.AddTo(graph);
//     badge_.Play("hop", [this] { badge_.PlayLoop("idle"); });
//
// Until the figure is loaded, calls for its animations raise std::logic_error.
class CommonSkelo {
public:
    using ObjectHandle = GraphEffect::ObjectHandle;
    using Slot = Engine::Puppet::Slot;

    // Loads a figure, in the place of the one before. If another one is wanted meanwhile, or this object is
    // destroyed, the task ends with an OperationCanceledException.
    Varnis::Task<> Refresh(std::string name);

    // May be called at any time, also before the figure is loaded.
    void AddTo(const Varnis::Ref<Kui::Graph>& graph) { effect_.MoveTo(graph); }
    // Takes the figure out of its graph. It can be added to another one.
    void WrapperDispose() { effect_.MoveTo(nullptr); }
    void SkeloObjDispose() { effect_.Stop(); }

    // Plays an animation once, in the place of all others, and calls `completed` at its end. For a missing
    // one, the log gets an error, and `completed` is called in the next frame.
    void Play(std::string_view animation, std::function<void()> completed = nullptr);
    // Repeats an animation. The `completed` of the last Play is called at each end.
    void PlayLoop(std::string_view animation);
    void Clear() { skeleton_->Clear(); }

    // The animation of the last Play; null when it was missing, or there was none.
    const std::shared_ptr<Engine::Puppet::Playing>& AnimTrackEntry() const noexcept {
        return animTrackEntry_;
    }
    // Null until the figure is loaded.
    const ObjectHandle& SkeloObject() const noexcept { return effect_.Shown(); }
    const Engine::Handle<Engine::Puppet>& Skeleton() const noexcept { return skeleton_; }
    // Null when there is no such slot.
    Slot* GetSlot(std::string_view name) const { return skeleton_->FindSlot(name); }
    // A part of the figure's picture that a slot can show, in pixels from the upper left. `width` and
    // `height` are those of the upright part, also when it lies in the picture `rotated`.
    static Engine::Attachment CreateRegion(const Engine::Texture& page, bool rotated, int x, int y, int width,
                                           int height, int index);

    bool Visible() const { return SkeloObject() && SkeloObject()->IsActive(); }
    void SetVisible(bool isVisible) const { SkeloObject()->SetActive(isVisible); }
    // Without a figure, the scale is zero, and setting it does nothing.
    Engine::Vector3 LocalScale() const;
    void SetLocalScale(const Engine::Vector3& scale) const;

private:
    void OnPlayCompleted() const;

    GraphEffect effect_;
    Engine::Handle<Engine::Puppet> skeleton_;
    std::shared_ptr<Engine::Puppet::Playing> animTrackEntry_;
    std::function<void()> playAnimCompletedCall_;
    Varnis::Subscription ended_;
};

}  // namespace Quen
