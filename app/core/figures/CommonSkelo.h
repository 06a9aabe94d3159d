#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "app/core/figures/GraphEffect.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/puppets/Puppet.h"

namespace Quen {

// A flat figure that moves in a window, as a badge or a curtain. It ends with its CommonSkelo:
//
//     co_await badge_.Refresh("duck");
//     badge_.AddTo(graph);
//     badge_.Play("hop", [this] { badge_.PlayLoop("idle"); });
//
// Until it is loaded there is nothing that could play, so calls for its animations are std::logic_error.
class CommonSkelo {
public:
    using ObjectHandle = GraphEffect::ObjectHandle;
    using Slot = Engine::Puppet::Slot;

    // In the place of the one before. Whoever waits for a figure that nobody wants any more, since there was
    // another wish or its CommonSkelo has ended, is cancelled.
    Varnis::Task<> Refresh(std::string name);

    // At any time, also before it is loaded.
    void AddTo(const Varnis::Ref<Kui::Graph>& graph) { effect_.MoveTo(graph); }
    // Out of its graph. The figure stays for another one.
    void WrapperDispose() { effect_.MoveTo(nullptr); }
    void SkeloObjDispose() { effect_.Stop(); }

    // Once, in the place of all others. An animation that it does not have is an error in the log, and over
    // in the next frame, so that nobody waits for it in vain.
    void Play(std::string_view animation, std::function<void()> completed = nullptr);
    // Again and again. What `Play` was given to call is called at each end.
    void PlayLoop(std::string_view animation);
    void Clear() { skeleton_->Clear(); }

    // Of the last Play; null when there was none.
    const std::shared_ptr<Engine::Puppet::Playing>& AnimTrackEntry() const noexcept {
        return animTrackEntry_;
    }
    // Null while it is not loaded.
    const ObjectHandle& SkeloObject() const noexcept { return effect_.Shown(); }
    const Engine::Handle<Engine::Puppet>& Skeleton() const noexcept { return skeleton_; }
    // Null when there is none.
    Slot* GetSlot(std::string_view name) const { return skeleton_->FindSlot(name); }
    // A part of its picture that a slot can show, in pixels from the upper left. One that lies there turned
    // has the width and height that it has when it stands.
    static Engine::Attachment CreateRegion(const Engine::Texture& page, bool rotated, int x, int y, int width,
                                           int height, int index);

    bool Visible() const { return SkeloObject() && SkeloObject()->IsActive(); }
    void SetVisible(bool isVisible) const { SkeloObject()->SetActive(isVisible); }
    // Zero without a figure, which then keeps none.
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
