#pragma once

#include "app/ui/IPage.h"
#include "client/modules/ClubModule.h"

namespace Quen {

// The player's club at a glance.
class OverviewPage : public IPage {
public:
    Varnis::Event<> SettingsWanted;
    Varnis::Event<> NoticeWanted;
    Varnis::Event<> ContestWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void ShowKnown();
    void ShowClub(const Kavra::Data::Info::ClubData& club) const;
    void ShowLevel(const Kavra::Data::Info::ClubData& club) const;
    void ShowOwn() const;
    Varnis::Task<> LearnCaptain(Varnis::Ref<Kavra::Client::Modules::ClubDetail> club);
    Varnis::Task<> LearnChampion();
};

}  // namespace Quen
