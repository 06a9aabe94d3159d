#pragma once

#include "app/core/ClientFollower.h"
#include "app/core/Singleton.h"
#include "app/core/UIRows.h"
#include "app/ui/tutorial/GuideComponent.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Shows the current step of the tutorial on the window that it belongs to. Its pieces lie over a part of the
// window; a tap on one of them finishes the step and taps that part. Windows call it whenever they come to
// the top. The praise for the first race waits until the player has run one.
class GuideManager : public Singleton<GuideManager>, public Varnis::ListenerOwner {
public:
    // `view` is the content of the window. Does nothing when the current step belongs to another window.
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

    // Whether the step is on a window. One that is forgotten takes its step along, which then comes again.
    bool IsShown(std::int32_t step) const;
    // Finishes a step without showing it, since what it points to is not there now.
    Varnis::Task<> LeaveOut(std::int32_t step, UITag tag, std::weak_ptr<Kui::Component> view);
    void AddPiece(const Art& art, const Place& place);
    void HearTap(const Kui::Ref<Kui::Component>& piece, UITag tag);
    Varnis::Task<> Finish(Kui::Ref<Kui::Component> piece, UITag tag);

    // At the next login: the next player has other steps.
    void ForgetSteps();

    std::int32_t leftOut_ = 0;  // until the server has answered
    std::int32_t shownStep_ = 0;
    std::weak_ptr<GuideComponent> shown_;
    ClientFollower client_;
};

}  // namespace Quen
