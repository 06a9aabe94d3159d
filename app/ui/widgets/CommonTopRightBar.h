#pragma once

#include <cstdint>
#include <vector>

#include "app/ui/widgets/CommonTopCoinBar.h"

namespace Quen {

// A bar with currencies, and buttons for mail and settings.
class CommonTopRightBar : public Kui::Component {
public:
    const std::vector<std::int32_t>& ItemId() const { return coinBar_->ItemId(); }
    void SetItemId(const std::vector<std::int32_t>& ids) { coinBar_->SetItemId(ids); }

protected:
    void Constructed() override;

private:
    Kui::Ref<CommonTopCoinBar> coinBar_;
};

}  // namespace Quen
