#pragma once

#include "app/screens/account/NewRole.h"
#include "app/ui/IPage.h"

namespace Quen {

// A girl and a boy, each on a button.
class SelectGenderPage : public IPage {
public:
    explicit SelectGenderPage(NewRole& role) : role_(role) {}

    Varnis::Event<> Chosen;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    void Choose(std::uint32_t gender);

    NewRole& role_;
};

}  // namespace Quen
