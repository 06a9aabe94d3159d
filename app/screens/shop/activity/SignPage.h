#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// A gift for each of the first seven days on which the player logs in.
class SignPage : public IPage {
public:
    // The player has taken a gift.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    // Takes the gift of the day that was tapped, or else the first one that is ready.
    Varnis::Task<> Claim();

    int tapped_ = 0;  // the number of that day
};

}  // namespace Quen
