#pragma once

#include "app/ui/IPage.h"
#include "protocol/data/ClubEnums.schema.h"
#include "protocol/messages/club/Clubs.schema.h"

namespace Quen {

// The races in which clubs compete each week, and their boards.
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

    Kavra::Data::Info::ClubGameType game_ = {};  // 0 as long as nobody has told
};

}  // namespace Quen
