#include "app/ui/tips/CommonGamePlayTips.h"

#include "framework/uikit/lists/Scroller.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CommonGamePlayTips::Bind() {
    title_ = Frame();
    infoTxt_ = Child<Kui::Component>("infoTxt");
    CloseButton()->OnClick().Add<&CommonGamePlayTips::Hide>(this);
}

void CommonGamePlayTips::Refresh(std::int32_t alertId) {
    if (!title_) Bind();
    const auto row = GameDataManager::Instance().AlertsTemplate.Get(alertId);
    if (row == nullptr) return;
    title_->SetText(GameDataManager::Lang(row->Title));
    infoTxt_->SetText(GameDataManager::Lang(row->Content));
    // The last text may have been scrolled down.
    if (const auto& scroller = infoTxt_->Scrolling()) scroller->ScrollTo({});
}

}  // namespace Quen
