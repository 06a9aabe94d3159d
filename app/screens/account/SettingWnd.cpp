#include <algorithm>
#include <list>

#include "app/core/GameGlobal.h"
#include "app/screens/account/SettingItem.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/PlayerModule.h"
#include "framework/core/util/Format.h"
#include "framework/sdk/SimpleSDK.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Leaving.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Global::Common::SDK::SimpleSDK;
using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr std::size_t kMostPhrases = 10;

// The text for an error code of the server. Null for other answers.
const char* ReasonOf(const Varnis::Text& result) {
    using Kavra::Data::Info::CLCDKeyRsp;
    constexpr std::pair<std::string_view, const char*> kReasons[] = {
        {CLCDKeyRsp::ALREADY_REDEEMED, "该兑换码已被兑换"},
        {CLCDKeyRsp::WRONG, "兑换码错误"},
        {CLCDKeyRsp::HAD_ONE_OF_THIS_KIND, "已兑换过同类型兑换码"},
        {CLCDKeyRsp::ALL_GONE, "兑换码数量已兑换完毕"}};
    const auto* const found =
        std::ranges::find(kReasons, result.View(), [](const auto& reason) { return reason.first; });
    return found != std::end(kReasons) ? found->second : nullptr;
}

// Graphics, sound, the phrases for races, gift codes, and the ways out. Every change is stored at once.
class SettingWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        Part<CommonLeftTabNew>("Toggle")->InitComp(
            {{Lang("画面"), "tab_icon_sz_hm"}, {Lang("声音"), "tab_icon_sz_sy"}},
            [this](int tab) { SetPage("toggle1", tab); }, 0, true);
        for (const auto& child : View()->Children())
            if (const auto type = SettingItem::TypeOf(child->Name()))
                items_.emplace_back(child.Cast<Kui::Component>(), *type);

        const auto show = [](const Phrase& phrase, Kui::Component& row, bool isMine) {
            row.SetText(Lang(phrase.Info));
            row.Controller("owner")->Select(isMine);
        };
        mine_.Begin(
            Part<Kui::List>("owner_chat_list"),
            [show](const Phrase& phrase, Kui::Component& row) { show(phrase, row, true); },
            [this] { Move(mine_, others_); });
        others_.Begin(
            Part<Kui::List>("no_chat_list"),
            [show](const Phrase& phrase, Kui::Component& row) { show(phrase, row, false); },
            [this] { Take(); });

        OnTap("exchangeBtn", [this] {
            SetPage("showCdkey", 1);
            Kui::Root::Current().SetFocus(Part("CDkeyComp/keyTxt"));
        });
        for (const auto& button :
             {Part<Kui::Component>("CDkeyComp")->CloseButton(), Part("CDkeyComp/cancelBtn")})
            OnTap(button, [this] { SetPage("showCdkey", 0); });
        OnTap("CDkeyComp/okBtn", [this] { return Redeem(); });
        OnEnter("CDkeyComp/keyTxt", "CDkeyComp/okBtn");

        SetPage("support", SimpleSDK::Instance().HasSupport());
        OnTap("btn_fb", [] { SimpleSDK::Instance().DoSupport(); });
        OnTap("btn_agreement", [] { SimpleSDK::Instance().ShowAgreementReadUrl(); });
        OnTap("btn_privacy_agreement", [] { SimpleSDK::Instance().ShowAgreementPrivacyUrl(); });
        OnTap("btn_exit_login", [] {
            SimpleSDK::Instance().Logout();
            GameGlobal::Instance().LogOut();
        });
        OnTap("btn_exit", [] { Engine::Leave(); });
    }

    Task<> Refresh() override {
        const std::vector<std::int32_t> owned = GameGlobal::LocalDataModule()->LoadQuickChat();
        std::vector<Phrase> mine, others;
        for (const Phrase& phrase : GameDataManager::Instance().RaceChatCharInfo)
            (std::ranges::count(owned, phrase.Id) > 0 ? mine : others).push_back(phrase);
        mine_.Fill(std::move(mine));
        others_.Fill(std::move(others));
        ShowCount();
        co_return;
    }

private:
    using Phrase = GameDataManager::RaceChatChar;
    using Phrases = Rows<Phrase>;

    // ---- What one says in a race

    void Take() {
        if (mine_.Data().size() < kMostPhrases) return Move(others_, mine_);
        others_.List()->Select(-1);
        FloatingTipsManager::Instance().Fire("最多只能拥有10条快捷发言");
    }
    // Moves the chosen phrase to the end of the other list.
    void Move(Phrases& from, Phrases& to) {
        const Phrase chosen = *from.Chosen();
        std::vector<Phrase> left = from.Data(), more = to.Data();
        std::erase_if(left, [&](const Phrase& phrase) { return phrase.Id == chosen.Id; });
        more.push_back(chosen);
        from.Fill(std::move(left));
        to.Fill(std::move(more));
        ShowCount();

        std::vector<std::int32_t> owned;
        for (const Phrase& phrase : mine_.Data()) owned.push_back(phrase.Id);
        GameGlobal::LocalDataModule()->SaveQuickChat(std::move(owned));
    }
    void ShowCount() const {
        Part("owner_count")->SetText(Varnis::Format("{0}/{1}", mine_.Data().size(), kMostPhrases));
    }

    // ---- Gift codes

    Task<> Redeem() {
        const auto key = Part("CDkeyComp/keyTxt");
        Kui::Root::Current().SetFocus(key);  // for another code
        if (key->Text().empty()) {
            FloatingTipsManager::Instance().Fire("兑换码不能为空");
            co_return;
        }
        const Varnis::Text result = co_await Here(GameGlobal::Client()->PlayerModule->CDKeyReq(key->Text()));
        if (result == Kavra::Data::Info::CLCDKeyRsp::REDEEMED) {
            key->SetText("");
            SetPage("showCdkey", 0);
        } else if (const char* const reason = ReasonOf(result)) {
            FloatingTipsManager::Instance().Fire(reason);
        }
    }

    std::list<SettingItem> items_;
    Phrases mine_;
    Phrases others_;
};

}  // namespace

Ref<UIBaseWnd> MakeSettingWnd() {
    return Varnis::MakeRef<SettingWnd>();
}

}  // namespace Quen
