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
    Varnis::Task<> Claim();
};

}  // namespace Quen
