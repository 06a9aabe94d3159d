#pragma once

#include <memory>
#include <string_view>

#include "base/events/Event.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A part of the race's display: a component of GameHUDPackage that lies over the whole hub. RaceDisplay makes
// one of each class, and shows those that belong to the current state.
//
// Arrow keys and Enter steer the runner, so the keyboard focus never enters these components.
//
// As in all windows, children called "fullscreen_bg…" cover the screen, and the others keep clear of notches.
// Coroutines hold a Ref to the part, since the hub can end before they do.
class BaseHUDComp : public Varnis::ListenerOwner, public std::enable_shared_from_this<BaseHUDComp> {
public:
    explicit BaseHUDComp(std::string_view compName);
    virtual ~BaseHUDComp() = default;

    // Called once, before the part is added to the hub.
    virtual void Init() {}
    // Called by each Show.
    virtual void Refresh() {}
    virtual void Hide() { gComp->SetVisible(false); }
    virtual void Show();
    // Called in each frame, also while the part is hidden.
    virtual void OnUpdate(float /*seconds*/) {}

    // Adds the part above all children of `parent`, in the same size.
    void AddTo(const Kui::Ref<Kui::Component>& parent);
    bool IsVisible() const { return gComp->IsVisible(); }

protected:
    const Kui::Ref<Kui::Component> gComp;
};

}  // namespace Quen
