#include "app/ui/tutorial/GuideComponent.h"

#include "framework/core/await/Awaiter.h"

namespace Quen {

namespace Awaiter = Global::Common::CoroutineAwaiter::Awaiter;

void GuideComponent::Start(const Kui::Ref<Kui::Component>& followed) {
    target = followed;
    if (!target) return;
    Place();
    moved_ = target->On(Kui::Events::Moved).Subscribe([this] { Place(); });
    static_cast<void>(ShowWithTarget(weak_from_this()));
}

void GuideComponent::Place() {
    if (const auto parent = Parent()) SetPosition(target->To(*parent)(Kui::Vector2()));
}

// A loop over frames, since Updating is not called for hidden nodes.
Varnis::Task<> GuideComponent::ShowWithTarget(std::weak_ptr<Node> self) {
    for (;;) {
        if (const auto overlay = std::static_pointer_cast<GuideComponent>(self.lock())) {
            if (overlay->IsDisposed()) co_return;
            overlay->SetVisible(overlay->target->IsOnScreen());
        } else {
            co_return;
        }
        co_await Awaiter::NextFrame();
    }
}

void GuideComponent::Disposing() {
    moved_ = nullptr;
    target = nullptr;
    Component::Disposing();
}

}  // namespace Quen
