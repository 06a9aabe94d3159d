#include <algorithm>
#include <ranges>
#include <string>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/Dates.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/EventConstants.h"
#include "client/modules/MailModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/uikit/nodes/Root.h"
#include "protocol/messages/mail/Mails.schema.h"

namespace Quen {

using Gate::Data::MailData;
using Kavra::Client::Modules::MailModule;
using Kavra::Data::Info::ItemSnap;
using Kavra::Data::Info::MailAnnexData;
using Kavra::Data::Info::MessageDataEx;
using Varnis::Ref;
using Varnis::Task;

namespace {

using Letter = Ref<MailData>;
using Uuid = Varnis::Text;
using Goods = std::vector<Ref<ItemSnap>>;

// Number of letters that are visible at once.
constexpr std::size_t kPlaces = 5;

MailModule& Mails() {
    return *GameGlobal::Client()->MailModule;
}

Goods GoodsIn(const Letter& letter) {
    const auto content = letter->content.As<MessageDataEx>();
    const auto annex = content ? content->annex.As<MailAnnexData>() : nullptr;
    return annex && annex->AnnexList ? Goods(annex->AnnexList->begin(), annex->AnnexList->end()) : Goods();
}

std::string SenderOf(const Letter& letter) {
    const std::string from(letter->from);
    return Lang("发送人：{0}", from == "系统" ? Lang("系统") : from);
}

// The mailbox. The MailModule owns all letters, and replaces their records whenever it loads a page again. So
// this window only keeps the id of the open letter, and always shows that letter's current record.
class EmailWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        letters_.Begin(
            Part<Kui::List>("email_list"),
            [this](const Letter& letter, Kui::Component& row) { ShowLetter(letter, row); },
            [this] { Begin(Open(letters_.Data().at(letters_.List()->Selected())->uuid)); });
        goods_.Begin(Part<Kui::List>("gift_list"), [](const Ref<ItemSnap>& one, CommonItem& cell) {
            cell.SetNameVisible(false);
            cell.InitCommonItem(one->template_id, one->num);
        });
        OnTap("btn_claim", [this] { return Claim(); });
        OnTap("btn_claim_all", [this] { return ClaimAll(); });
        OnTap("btn_delete", [this] { return Delete({open_}); });
        OnTap("btn_delete_all", [this] { return DeleteAll(); });
        OnTap("btn_close_content", [this] { Choose(nullptr); });
        OnTap("btn_copy", [this] {
            Kui::Root::Current().Clipboard().SetText(std::string(Mails().Mails->Get(open_)->text));
            FloatingTipsManager::Instance().Fire("复制成功");
        });
        OnEvent(
            [](auto& client) -> auto& { return client.MailModule->RefreshMailNotification; },
            [this] { ShowAll(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess,
                [this] { return open_.IsNull() ? Task<>::FromResult() : Open(open_); });
    }
    Task<> Refresh() override {
        ShowAll();
        return Mails().QueryMails(0);
    }
    // Here and not in Close, since other windows can close this one as well.
    void OnHide() override {
        open_ = nullptr;
        further_ = Task<>::FromResult();
    }

private:
    // ---- What is there

    void Choose(Uuid open) {
        open_ = std::move(open);
        ShowAll();
    }
    void ShowAll() {
        ShowList();
        ShowOpen();
    }

    // Letters whose gifts are still to be taken come first, and new ones before old ones.
    void ShowList() {
        const MailModule& mails = Mails();
        std::vector<Letter> letters;
        for (const auto& [key, uuid] : mails.SortedMail()) letters.push_back(mails.Mails->Get(uuid));
        std::ranges::reverse(letters);
        const int chosen = RowOf(letters, [this](const Letter& one) { return one->uuid == open_; });
        SetPage("emailContent", letters.empty() ? "empty" : "letters");
        Part("places")->SetVisible(letters.size() < kPlaces);
        const bool hasTaken = std::ranges::any_of(letters, [](const Letter& one) { return one->readed; });
        const bool hasOthers = std::ranges::any_of(letters, [](const Letter& one) { return !one->readed; });
        Part<Kui::Button>("btn_delete_all")->SetEnabled(hasTaken);
        Part<Kui::Button>("btn_claim_all")->SetEnabled(hasOthers);
        letters_.Fill(std::move(letters), chosen);
        if (letters_.Data().empty()) LookFurther();
    }
    void ShowLetter(const Letter& letter, Kui::Component& row) {
        row.Child("title")->SetText(std::string(letter->title));
        row.Child("sendName")->SetText(SenderOf(letter));
        row.Child("sendTime")->SetText(DateText(letter->utcTime.ToLocalTime()));
        row.Controller("new")->Select(!letter->opened);
        row.Controller("open")->Select(letter->readed);
        row.Controller("gift")->Select(!GoodsIn(letter).empty());
        if (letter == letters_.Data().back()) LookFurther();
    }

    void LookFurther() {
        if (further_.IsCompleted()) Begin(further_ = AskForMore());
    }
    // Loads more letters as long as the end of the list is visible.
    Task<> AskForMore() {
        do {
            if (!Mails().HasMore() || !co_await Here(Mails().QueryMore())) co_return;
        } while (letters_.Data().empty() ||
                 letters_.List()->RowAt(static_cast<int>(letters_.Data().size()) - 1));
    }

    // ---- The open letter

    void ShowOpen() {
        const Letter letter = open_.IsNull() ? nullptr : Mails().Mails->Get(open_);
        SetPage("showContent", letter ? "open" : "closed");
        if (!letter) return;
        Part("content_name")->SetText(std::string(letter->title));
        Part("content_send_role")->SetText(SenderOf(letter));
        const std::string time = MomentText(letter->utcTime.ToLocalTime());
        Part("content_send_time")->SetText(Lang("时间：{0}", time));
        for (const char* const text : {"content_content", "content_code"})
            Part(text)->SetText(std::string(letter->text));
        Goods goods = GoodsIn(letter);
        SetPage("iskeycode", letter->type == "keycode");
        SetPage("ownerGift", !goods.empty());
        SetPage("claim", letter->readed);
        Part<Kui::Button>("btn_delete")->SetEnabled(letter->readed);
        goods_.Fill(std::move(goods));
    }

    Task<> Open(Uuid uuid) {
        Choose(uuid);
        MailModule& mails = Mails();
        Letter letter = mails.Mails->Get(uuid);  // null when it went while the connection was lost
        if (letter && !letter->opened) co_await Here(mails.OpenMail(uuid));
        // A letter without gifts counts as done once it is open.
        letter = mails.Mails->Get(uuid);
        if (letter && !letter->readed && GoodsIn(letter).empty()) co_await Here(mails.ReadMail(uuid));
        ShowAll();
    }

    // ---- What one does with them

    Task<> Claim() {
        co_await Here(Mails().ReadMail(open_));
        ShowAll();
    }
    Task<> ClaimAll() {
        co_await Here(Mails().QueryUnread());
        co_await Here(Mails().ReadAllMail());
        ShowAll();
    }
    Task<> Delete(std::vector<Uuid> letters) {
        if (co_await Here(Mails().DeleteMails(Varnis::ArrayOf(letters)))) Choose(nullptr);
    }
    Task<> DeleteAll() {
        std::vector<Uuid> taken;
        for (const Letter& one : letters_.Data())
            if (one->readed) taken.push_back(one->uuid);
        return Delete(std::move(taken));
    }

    Rows<Letter> letters_;
    Rows<Ref<ItemSnap>, CommonItem> goods_;
    Uuid open_ = nullptr;  // id of the open letter; null for none
    Task<> further_ = Task<>::FromResult();
};

}  // namespace

Ref<UIBaseWnd> MakeEmailWnd() {
    return Varnis::MakeRef<EmailWnd>();
}

}  // namespace Quen
