#pragma once

#include "app/ui/IPage.h"
#include "protocol/data/ClubEnums.schema.h"
#include "protocol/messages/club/Clubs.schema.h"

namespace Quen {

// The weekly contest of the clubs.
class ContestPage : public IPage {
public:
    Varnis::Event<> Closed;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnCloseButton() override;

private:
    void ShowKnown();
    void ShowRank() const;
    Varnis::Task<> LearnBest();
    Varnis::Task<> LearnRank();
    Varnis::Task<> LearnGame();
    void Start();

    Kavra::Data::Info::ClubGameType game_ = {};  // 0 until the server has told
};

}  // namespace Quen
