#pragma once

#include <set>

#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/UITag.h"
#include "app/ui/tutorial/GuideComponent.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Shows the current step of the tutorial on the window that it belongs to: its pieces lie over a part of the
// window, and a tap on one of them finishes the step and taps that part. Windows call it whenever they come
// to the top. Each step shows once for a player.
class GuideManager : public Singleton<GuideManager>, public Varnis::ListenerOwner {
public:
    // `view` is the content of the window. Nothing happens when no step waits for it.
    void RefreshByUITag(UITag tag, const Kui::Ref<Kui::Component>& view);

protected:
    void Init() override;

private:
    using Step = Kavra::Data::Rows::T_GuideStep;
    using Art = Kavra::Data::Rows::T_GuideStepArt;
    struct Place {
        UITag Tag;
        Kui::Ref<Kui::Component> View;
        Kui::Ref<GuideComponent> Overlay;
        bool IsWholeWindow;
    };

    // There is nothing to lead to now.
    Varnis::Task<> LeaveOut(std::int32_t step, UITag tag, std::weak_ptr<Kui::Component> view);
    void AddPiece(const Art& art, const Place& place);
    void HearTap(const Kui::Ref<Kui::Component>& piece, UITag tag);
    Varnis::Task<> Finish(Kui::Ref<Kui::Component> piece, UITag tag);

    // Those of the player who was here before.
    void ForgetSteps();

    std::set<std::int32_t> existStepIds_;
    std::weak_ptr<GuideComponent> shown_;
    ClientFollower client_;
};

}  // namespace Quen
