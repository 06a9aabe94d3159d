#include "app/screens/club/NoticePage.h"

#include "app/core/GameGlobal.h"
#include "app/core/YiDunManager.h"
#include "app/ui/content/LetterCount.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonDialogBg.h"
#include "client/modules/ClubModule.h"
#include "framework/core/util/TextUtils.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

void NoticePage::OnAwake() {
    const GameDataManager& tables = GameDataManager::Instance();
    text_ = Part<Kui::TextInput>("newSignTxt/content");
    text_->SetLongestText(tables.GetCommon("ClubNoticeLength")->Value1);
    text_->On(Kui::Events::Changed).Add([this] { ShowLength(); });
    const auto changes = tables.GetCommon("ClubNoticeChanges")->Value1;
    Part("tips")->SetText(Lang("club_notice_limit", changes));
    const auto frame = Part<CommonDialogBg>("bg");
    OnTap(frame->LeftButton(), [this] { Hide(); });
    OnTap(frame->RightButton(), [this] { return Save(); });
}

Task<> NoticePage::Refresh() {
    const auto club = GameGlobal::Client()->ClubModule->ClubData;
    text_->SetText(club ? club->Notice.Str() : "");
    ShowLength();
    co_return;
}

void NoticePage::ShowLength() const {
    Part("signCountTxt")->SetText(LetterCount(*text_));
}

// Reads the text before the first wait: only what was checked may be sent.
Task<> NoticePage::Save() {
    const std::string notice = text_->Text();
    const auto module = GameGlobal::Client()->ClubModule;
    if (Varnis::CUtils::Trim(notice).empty()) co_return FloatingTipsManager::Instance().Fire("输入不能为空");
    if (!module->ClubData) co_return;
    if (!co_await Here(YiDunManager::Instance().CheckChangeClubNotice(notice, module->ClubData->ToSnap())))
        co_return FloatingTipsManager::Instance().FireBanText();
    if (co_await Here(module->ModityClubNotice(notice))) FloatingTipsManager::Instance().Fire("修改成功。");
    Hide();
}

}  // namespace Quen
