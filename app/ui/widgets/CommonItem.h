#pragma once

#include <cstdint>

#include "app/core/ClientFollower.h"
#include "app/ui/widgets/CommonEffect.h"
#include "framework/uikit/nodes/Label.h"
#include "framework/uikit/nodes/Loader.h"
#include "protocol/messages/shop/Items.schema.h"

namespace Quen {

// A cell with an item: picture, quality, name and count, as far as its source has parts for them.
//
//     cell->InitCommonItem(1001, 5);        // 5 of them
//     cell->InitSelf(1001, 20, true);       // "3/20": what the player has of 20, also when that changes
//
// An item without a row in the design tables leaves picture and name as they were.
class CommonItem : public Kui::Label {
public:
    void InitCommonItem(std::int32_t tmpID, std::int64_t num);
    // `needNumValue` is how many are needed, or 0 for none. With `isAutoData` the cell follows changes of the
    // player's count.
    void InitSelf(std::int32_t tmpID, std::int64_t needNumValue, bool isAutoData);

    void SetNumText(std::int64_t num);
    void SetNameVisible(bool isVisible);
    void SetNumTextVisible(bool isVisible);
    // Shines around precious items; does nothing for others.
    void PlayEffect();

    std::int32_t TemplateID() const noexcept { return tmpID_; }
    // 0 for a cell without a count.
    std::int64_t Num() const noexcept { return numText_ ? num_ : 0; }

protected:
    void Constructed() override;

private:
    void FillByTemplateID();
    void OnItemChanged(const Varnis::Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify);

    Kui::Ref<Kui::Loader> icon_;
    Kui::Ref<Kui::Node> numText_;
    Kui::Ref<Kui::Loader> quality_;
    Kui::Ref<Kui::Node> name_;
    Kui::Ref<CommonEffect> effect_;
    std::int32_t tmpID_ = 0;
    std::int64_t num_ = 0;
    std::int64_t needNumValue_ = 0;
    ClientFollower client_;
};

}  // namespace Quen
