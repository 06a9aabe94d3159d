#pragma once

#include <cstdint>
#include <string>

#include "client/modules/BagModule.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// One currency, and how much of it the player has.
class CommonCoinItem : public Kui::Component {
public:
    using OwnedItem = Varnis::Ref<Kavra::Client::Modules::ItemDetail>;

    // The currency. For diamonds a button appears that leads to the payment.
    const OwnedItem& ItemDetail() const noexcept { return itemDetail_; }
    void SetItemDetail(const OwnedItem& detail);

    std::int64_t Count() const noexcept { return count_; }
    void SetCount(std::int64_t count);
    // Format of the number, or empty for plain digits. Takes effect at the next SetCount.
    std::string CountFormatter = "#,##0";

    std::string Icon() const override { return iconLoader_->Icon(); }
    void SetIcon(const std::string& address) override { iconLoader_->SetIcon(address); }

    bool ShowAdd() const noexcept { return showAdd_; }
    void SetShowAdd(bool shows);
    bool ShowMax() const noexcept { return showMax_; }
    void SetShowMax(bool shows);
    const Kui::Ref<Kui::Button>& AddButton() const noexcept { return btnAdd_; }

protected:
    void Constructed() override;

private:
    Kui::Ref<Kui::Loader> iconLoader_;
    Kui::Ref<Kui::Node> countText_;
    Kui::Ref<Kui::Button> btnAdd_;
    std::int64_t count_ = 0;
    bool showMax_ = false;
    bool showAdd_ = false;
    OwnedItem itemDetail_;
};

}  // namespace Quen
