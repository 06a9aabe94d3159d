#pragma once

#include <cstdint>

#include "app/core/ClientFollower.h"
#include "app/ui/widgets/CommonEffect.h"
#include "framework/uikit/nodes/Label.h"
#include "framework/uikit/nodes/Loader.h"
#include "protocol/messages/shop/Items.schema.h"

namespace Quen {

// A cell with an item: its picture, quality, name and how many there are. It shows whatever parts its source
// has.
//
//     cell->InitCommonItem(1001, 5);        // 5 of them
//     cell->InitSelf(1001, 20, true);       // "3/20": what the player has of 20, also when that changes
//
// An item without a row in the design tables leaves the cell as it was.
class CommonItem : public Kui::Label {
public:
    void InitCommonItem(std::int32_t tmpID, std::int64_t num);
    // `needNumValue` is 0 for none.
    void InitSelf(std::int32_t tmpID, std::int64_t needNumValue, bool isAutoData);

    void SetNumText(std::int64_t num);
    void SetNameVisible(bool isVisible);
    void SetNumTextVisible(bool isVisible);
    // Around precious items only.
    void PlayEffect();

    std::int32_t TemplateID() const noexcept { return tmpID_; }
    // 0 for a cell that does not show it.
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
