#include "app/screens/social/ApplicationsPage.h"

#include "app/core/GameGlobal.h"
#include "app/screens/social/PlayerCard.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/EventConstants.h"
#include "client/modules/FriendModule.h"
#include "framework/core/collections/ArrayOf.h"

namespace Quen {

using Kavra::Client::Modules::FriendModule;
using Kavra::Data::Info::Friend;
using Kavra::Data::Info::Friend_FriendCode;
using Kavra::Data::Info::MailAnnexFriendApplyData;
using Varnis::Task;

namespace {

FriendModule& Friends() {
    return *GameGlobal::Client()->FriendModule;
}

}  // namespace

void ApplicationsPage::OnAwake() {
    mails_.Begin(Part<Kui::List>("playerList"),
                 [this](const Mail& mail, Kui::Component& row) { ShowApplicant(mail, row); });
    OnTap("refuseAllBtn", [this] { return Refuse(mails_.Data()); });
    OnEvent(
        [](auto& client) -> auto& { return client.FriendModule->OnApplied; }, [this] { return Refresh(); });
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return Refresh(); });
}

Task<> ApplicationsPage::Refresh() {
    const auto mails = co_await Here(Friends().GetApplyList());
    if (!mails) co_return;
    mails_.Fill(mails->ToArray());
    SetPage("showNoBody", mails->Count() == 0 ? "yes" : "no");
    Part("applyCountTxt")->SetText(Lang("当前列表申请： {0}/{1}", mails->Count(), Friend::MAX_APPLY_COUNT));
}

void ApplicationsPage::ShowApplicant(const Mail& mail, Kui::Component& row) {
    ShowPlayer(*mail->content.Cast<MailAnnexFriendApplyData>()->FriendInfo, row);
    OnTap(row.Child("refuseBtn"), [this, mail] { return Refuse({mail}); });
    OnTap(row.Child("acceptBtn"), [this, mail] { return Accept(mail); });
}

Task<> ApplicationsPage::Accept(Mail mail) {
    auto& tips = FloatingTipsManager::Instance();
    const auto friends = Friends().friendList;
    if (friends && friends->Count() >= Friend::MAX_FRIEND_COUNT) co_return tips.Fire("您的好友已达上限~");
    switch (static_cast<Friend_FriendCode>(co_await Here(Friends().AcceptApply(Varnis::ArrayOf({mail}))))) {
        case Friend_FriendCode::MAX_FRIEND:
            co_return tips.Fire("您的好友已达上限~");
        case Friend_FriendCode::OTHER_MAX_FRIEND:
            tips.Fire("申请失败，该玩家好友已达上限");
            break;
        default:
            break;
    }
    co_await Here(Refresh());
}

// The answer is not checked: the list that follows shows which applicants are left.
Task<> ApplicationsPage::Refuse(std::vector<Mail> mails) {
    if (mails.empty()) co_return;
    co_await Here(Friends().RefuseApply(Varnis::ArrayOf(mails)));
    co_await Here(Refresh());
}

}  // namespace Quen
