#pragma once

#include <cstdint>
#include <string>

#include "client/modules/BagModule.h"
#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// A small cell with an item and its count.
class BaseItem : public Kui::Component {
public:
    using Row = Varnis::Ref<Kavra::Data::Table::Data::ItemInfo>;
    using OwnedItem = Varnis::Ref<Kavra::Client::Modules::ItemDetail>;

    // The item whose picture and quality are shown.
    const Row& ItemInfo() const noexcept { return itemInfo_; }
    void SetItemInfo(const Row& row);
    // The player's own item whose quality and count are shown.
    const OwnedItem& Detail() const noexcept { return detail_; }
    void SetDetail(const OwnedItem& detail);

    std::int64_t Count() const noexcept { return num_; }
    void SetCount(std::int64_t count);
    // Changes the text only; Count() stays.
    void ChangeCount(std::int64_t value);
    bool ShowCount() const { return count_->IsVisible(); }
    void SetShowCount(bool shows) { count_->SetVisible(shows); }

    std::int32_t Quality() const noexcept { return itemQuality_; }
    void SetQuality(std::int32_t quality);
    static std::string GetQualityUrl(std::int32_t quality);

protected:
    void Constructed() override;

private:
    Kui::Ref<Kui::Node> count_;
    Kui::Ref<Kui::Loader> quality_;
    Kui::Ref<Kui::Loader> icon_;
    std::int32_t itemQuality_ = 0;
    std::int64_t num_ = 0;
    Row itemInfo_;
    OwnedItem detail_;
};

}  // namespace Quen
