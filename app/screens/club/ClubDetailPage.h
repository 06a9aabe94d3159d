#pragma once

#include "app/ui/IPage.h"

namespace Quen {

// The own club on one card.
class ClubDetailPage : public IPage {
protected:
    Varnis::Task<> Refresh() override;
};

}  // namespace Quen
