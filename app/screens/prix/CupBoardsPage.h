#pragma once

#include <cstdint>

#include "app/screens/prix/CupPlaces.h"
#include "app/ui/IPage.h"

namespace Quen {

// The rankings of a cup and its relatives: today's, this week's and this month's.
class CupBoardsPage : public IPage {
public:
    void Open(std::int32_t cup);

protected:
    void OnAwake() override;
    void OnHide() override { shown_ = 0; }

private:
    Varnis::Task<> ShowBoard(std::int32_t cup);

    CupPlaces places_;
    std::int32_t shown_ = 0;
};

}  // namespace Quen
