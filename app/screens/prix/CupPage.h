#pragma once

#include <string>

#include "app/screens/prix/CupPlaces.h"
#include "app/ui/IPage.h"
#include "protocol/messages/race/GrandPrix.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using CupInfo = Varnis::Ref<Kavra::Data::Proto::PrixGameInfo>;

// When it is open, by the clock of this machine. Empty for hours that nobody can read, which is logged.
std::string HoursOf(const Kavra::Data::Rows::PrixGame& cup);

// A cup: its hours, courses and players, and the way in.
class CupPage : public IPage {
public:
    void Open(CupInfo cup);
    const CupInfo& Cup() const noexcept { return cup_; }

    Varnis::Event<> Left;
    Varnis::Event<> Closed;
    Varnis::Event<> AskedForRules;
    // Somebody wants to race in it. Runs once at a time.
    std::function<Varnis::Task<>(CupInfo)> Enter;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

    Varnis::Ref<Kavra::Data::Rows::PrixGame> Row() const;

private:
    CupInfo cup_;
    Rows<std::int32_t> courses_;
};

// With those who have the most points in it.
class RankedCupPage : public CupPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    CupPlaces places_;
};

}  // namespace Quen
