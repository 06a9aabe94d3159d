#pragma once

#include <string>

#include "app/screens/prix/CupPlaces.h"
#include "app/ui/IPage.h"
#include "protocol/messages/race/GrandPrix.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using CupInfo = Varnis::Ref<Kavra::Data::Proto::PrixGameInfo>;

// The hours in which a cup is open, in the time of this machine. Empty when the design table has no valid
// hours, which is logged.
std::string HoursOf(const Kavra::Data::Rows::PrixGame& cup);

// One cup: its hours, courses and players, and the button to enter.
class CupPage : public IPage {
public:
    void Open(CupInfo cup);
    const CupInfo& Cup() const noexcept { return cup_; }

    Varnis::Event<> Left;
    Varnis::Event<> AskedForRules;
    // Called when the player wants to race in the cup. It is not called again before its task has ended.
    std::function<Varnis::Task<>(CupInfo)> Enter;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

    Varnis::Ref<Kavra::Data::Rows::PrixGame> Row() const;

private:
    CupInfo cup_;
    Rows<std::int32_t> courses_;
};

// A cup with a ranking by points.
class RankedCupPage : public CupPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override { listed_ = nullptr; }

private:
    CupPlaces places_;
    Varnis::Ref<Kavra::Data::Rows::PrixGame> listed_;  // whose places these are
};

}  // namespace Quen
