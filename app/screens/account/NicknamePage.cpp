#include "app/screens/account/NicknamePage.h"

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/YiDunManager.h"
#include "app/screens/account/EnterGame.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/LetterCount.h"
#include "app/ui/content/Provinces.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LoginModule.h"
#include "framework/uikit/motion/Transition.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

namespace {

constexpr float kBlur = 0.55f;

}  // namespace

void NicknamePage::OnAwake() {
    Part("fullscreen_bg")->SetBlur(kBlur);
    const auto homes = Part<Kui::ComboBox>("location_box");
    Provinces::Offer(*homes);
    homes->On(Kui::Events::Changed).Add([this, homes = homes.Get()] {
        role_.Home = Provinces::ChosenIn(*homes);
    });
    name_ = Part<Kui::TextInput>("name_input/content");
    name_->SetLongestText(Kavra::Data::Info::RoleName::MAX_LENGTH);
    name_->On(Kui::Events::Changed).Add([this] { ShowNextStep(); });
    OnTap("btn_random", [this] { InventName(); });
    OnTap("btn_confirm", [this] { return Confirm(); });
    OnEnter("name_input/content", "btn_confirm");
}

Task<> NicknamePage::Refresh() {
    ShowFigure(Part<Kui::Graph>("halfHead/render_image"), role_.Look->avatar);
    ShowNextStep();
    View()->Transition("进场")->Play();
    co_return;
}

void NicknamePage::ShowNextStep() const {
    SetPage("name", HasName() ? "some" : "none");
    Part("countTxt")->SetText(LetterCount(*name_));
}

void NicknamePage::InventName() {
    const GameDataManager& tables = GameDataManager::Instance();
    name_->SetText(tables.RandomFirstName() +
                   Lang(tables.ServerRandomNameBySex(static_cast<std::int32_t>(role_.Gender))));
    ShowNextStep();
}

Task<> NicknamePage::Confirm() {
    if (isMade_ || !HasName()) co_return;
    const std::string name = name_->Text();
    const auto client = GameGlobal::Client();
    const bool isFine =
        co_await Here(YiDunManager::Instance().CheckCreateName(name, client->LoginModule->AccountID.Str()));
    // A lost connection has a dialog of its own. The player can tap again afterwards.
    if (client != GameGlobal::Client() || !client->GameSession().IsConnected()) co_return;
    if (!isFine) co_return FloatingTipsManager::Instance().FireBanText();
    const std::optional<std::string> refusal = co_await Here(Make(name, role_));
    isMade_ = !refusal;
    if (refusal) co_return FloatingTipsManager::Instance().Fire(*refusal);
    AudioMixerManager::Instance().PlayActiveEffectAudio("Effect_Stamp");
    View()->Transition("盖章")->Play(
        [this, roleId = *client->CharacterModule->CharacterList->Keys().begin()] {
            Wnd().Close();
            Begin(EnterGame(roleId, true));
        });
}

Task<std::optional<std::string>> NicknamePage::Make(std::string name, NewRole role) {
    const auto character = GameGlobal::CharacterModule();
    const auto info = Varnis::MakeRef<Kavra::Data::Info::QuenRoleInfo>();
    info->sex = role.Gender;
    info->location = role.Home;
    info->Avatar = role.Look;
    const auto reply = co_await character->C2S_CreateCharacterRequest(name, info);
    // The answer to an earlier request may have been lost, so the role may exist already.
    const bool isThere = reply.IsSuccess() || (co_await character->C2S_GetCharacterRequest() &&
                                               character->CharacterList->Count() > 0);
    co_return isThere ? std::nullopt : std::optional(reply->s2c_msg.Str());
}

}  // namespace Quen
