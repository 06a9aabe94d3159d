#include "app/screens/hud/RaceDisplay.h"

#include "app/screens/hud/GameCountDown.h"
#include "app/screens/hud/GameDressUp.h"
#include "app/screens/hud/GamePlayerName.h"
#include "app/screens/hud/GameRoundOver.h"
#include "app/screens/hud/GameStart.h"
#include "app/screens/hud/GameSuccess.h"
#include "app/screens/hud/GameWatch.h"
#include "app/screens/hud/GameWeedOut.h"
#include "app/screens/hud/Gameoperate.h"

namespace Quen {

using Varnis::Ref;

void RaceDisplay::AddTo(const Kui::Ref<Kui::Component>& view) {
    Add(names_, view);
    Add(controls_, view);
    Add(start_, view);
    Add(countDown_, view);
    Add(weedOut_, view);
    Add(roundOver_, view);
    Add(success_, view);
    Add(dressUp_, view);
    Add(watch_, view);
}

template <class T>
void RaceDisplay::Add(Ref<T>& part, const Kui::Ref<Kui::Component>& view) {
    part = Varnis::MakeRef<T>();
    part->Init();
    part->AddTo(view);
    part->Hide();
    parts_.push_back(part);
}

void RaceDisplay::Update(float seconds) {
    for (const Ref<BaseHUDComp>& part : parts_) part->OnUpdate(seconds);
}

void RaceDisplay::Show(HUDType state) {
    // Names belong to several states. The controls stay during the count-down, so that a thumb can already
    // rest on the stick.
    const bool hasControls = state == HUDType::GameCountDown || state == HUDType::Gameoperate;
    for (const Ref<BaseHUDComp>& part : parts_)
        if (part != names_ && !(hasControls && part == controls_)) part->Hide();
    switch (state) {
        case HUDType::Main:
            names_->Hide();
            break;
        case HUDType::Gameoperate:
            controls_->ShowAll();
            ShowNames();
            break;
        case HUDType::GameStart:
            names_->Hide();
            start_->Show();
            break;
        case HUDType::GameCountDown:
            countDown_->Show();
            controls_->Show();
            names_->Show();
            break;
        // The camera shows the player's face, which the name would cover.
        case HUDType::GameWeedOut:
            weedOut_->Show();
            names_->Hide();
            break;
        case HUDType::GameWeedOutTransition:
            names_->OnWeedOutShow();
            break;
        case HUDType::GameRoundOver:
            names_->Hide();
            roundOver_->Show();
            break;
        case HUDType::GameSuccess:
            success_->Show();
            names_->Hide();
            break;
        case HUDType::DressUp:
            dressUp_->Show();
            break;
        case HUDType::GameWatch:
            controls_->ShowWatch();
            watch_->Show();
            ShowNames();
            break;
        case HUDType::Other:
        case HUDType::None:
            break;
    }
}

// A player who returns into a race has skipped the count-down, which shows the names otherwise.
void RaceDisplay::ShowNames() {
    if (!names_->IsVisible()) names_->Show();
}

}  // namespace Quen
