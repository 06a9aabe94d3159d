#pragma once

#include <memory>
#include <string_view>

#include "base/events/Event.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// A part of the race's display: a component of GameHUDPackage that lies over the whole hub. HUDWnd makes one
// of each, and shows those that belong to its state.
//
// The arrow keys and Enter are for the runner, so no focus comes in here.
//
// As in all windows, what is called "fullscreen_bg…" covers the screen, and the rest keeps clear of notches.
// Tasks hold it by its Ref, since the hub can end meanwhile.
class BaseHUDComp : public Varnis::ListenerOwner, public std::enable_shared_from_this<BaseHUDComp> {
public:
    explicit BaseHUDComp(std::string_view compName);
    virtual ~BaseHUDComp() = default;

    // Once, when all of it is there.
    virtual void Init() {}
    // Whenever it shows.
    virtual void Refresh() {}
    virtual void Hide() { gComp->SetVisible(false); }
    virtual void Show();
    // In each frame, whatever the hub shows.
    virtual void OnUpdate(float /*seconds*/) {}

    // Above all that is there, in the size of `parent`.
    void AddTo(const Kui::Ref<Kui::Component>& parent);
    bool IsVisible() const { return gComp->IsVisible(); }

protected:
    const Kui::Ref<Kui::Component> gComp;
};

}  // namespace Quen
