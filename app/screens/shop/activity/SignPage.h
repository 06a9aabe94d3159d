#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// A gift for each of the first seven days on which one comes.
class SignPage : public IPage {
public:
    // A gift has been taken.
    Varnis::Event<> Taken;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    Varnis::Task<> Claim();
};

}  // namespace Quen
