#pragma once

#include <cstdint>
#include <string>

#include "client/modules/BagModule.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// One currency, and how much the player has of it.
class CommonCoinItem : public Kui::Component {
public:
    using OwnedItem = Varnis::Ref<Kavra::Client::Modules::ItemDetail>;

    // Diamonds have the button that leads to the top-up.
    const OwnedItem& ItemDetail() const noexcept { return itemDetail_; }
    void SetItemDetail(const OwnedItem& detail);

    std::int64_t Count() const noexcept { return count_; }
    void SetCount(std::int64_t count);
    // A format of numbers; empty for plain digits. It counts from the next SetCount on.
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
