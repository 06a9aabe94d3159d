#include "app/screens/account/CreateCharacterWnd.h"

#include "app/core/Busy.h"
#include "app/core/GameGlobal.h"
#include "app/core/YiDunManager.h"
#include "app/screens/account/EnterGame.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LoginModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;
using Varnis::Task;

namespace {

// What the design tables give to everybody comes first.
void TakeDefaults(PartMap& worn, std::int32_t sex) {
    for (const auto& [part, id] : PartMap(worn))
        if (const auto row = GameDataManager::Instance().GetDefaultAvatarByPart(part, sex))
            worn.Put(part, row->Id);
}

}  // namespace

void CreateCharacterWnd::Close() {
    CloseForGood();
}

Task<> CreateCharacterWnd::OnAwake() {
    const ModelManager& models = ModelManager::Instance();
    TakeDefaults(*models.Gender0Avatar, 0);
    TakeDefaults(*models.Gender1Avatar, 1);
    avatarInfo->avatar = models.Gender0Avatar;
    const auto page = [&](const char* name) { return View()->Child<Kui::Component>(name); };
    selectGender_.Init(page("select_gender_page"), *this);
    avatar_.Init(page("character_avatar_page"), *this);
    nickname_.Init(page("nickname_page"), *this);
    selectGender_.onClick.Add<&CreateCharacterWnd::OnGenderSelectClick>(this);
    nickname_.View->Child("btn_confirm")->OnClick().Add<&CreateCharacterWnd::OnNicknameConfirmBtnClick>(this);
    nickname_.View->Child("closeButton")->OnClick().Add<&CreateCharacterWnd::OnNicknameCloseBtnClick>(this);
    avatar_.View->Child("btn_confirm")->OnClick().Add<&CreateCharacterWnd::OnAvatarConfigCompleteClick>(this);
    nickname_.SetActive(false);
    avatar_.SetActive(false);
    co_return;
}

void CreateCharacterWnd::OnPause() {
    selectGender_.SetActive(false);
    avatar_.SetActive(false);
    nickname_.SetActive(false);
}

void CreateCharacterWnd::Disposing() {
    selectGender_.Dispose();
    avatar_.Dispose();
    nickname_.Dispose();
    UIBaseWnd::Disposing();
}

void CreateCharacterWnd::OnGenderSelectClick(std::uint32_t chosen) {
    gender = chosen;
    selectGender_.SetActive(false);
    avatar_.SetActive(true);
}

void CreateCharacterWnd::OnAvatarConfigCompleteClick() {
    selectGender_.SetActive(false);
    avatar_.SetActive(true);
    nickname_.SetActive(true);
}

// ---- The name. A second tap waits for the first one's answer.

void CreateCharacterWnd::OnNicknameConfirmBtnClick() {
    if (!isBusy_ && !isMade_ && nickname_.HasName()) static_cast<void>(ConfirmName(nickname_.NameStr()));
}

Task<> CreateCharacterWnd::ConfirmName(std::string name) {
    const auto alive = shared_from_this();
    const Busy busy(isBusy_);
    const auto client = GameGlobal::Client();
    const bool isFine =
        co_await YiDunManager::Instance().CheckCreateName(name, client->LoginModule->AccountID.Str());
    // Whoever has lost the connection meanwhile is asked about that, and can tap again then.
    if (IsDisposed() || client != GameGlobal::Client() || !client->GameSession().IsConnected()) co_return;
    if (isFine)
        co_await DoRequest(name);
    else
        FloatingTipsManager::Instance().FireBanText();
}

Task<> CreateCharacterWnd::DoRequest(std::string name) {
    const auto character = GameGlobal::CharacterModule();
    const auto role = Varnis::MakeRef<Kavra::Data::Info::QuenRoleInfo>();
    role->sex = gender;
    role->location = local;
    role->Avatar = avatarInfo;
    isMade_ = co_await character->C2S_CreateCharacterRequest(name, role);
    // An earlier answer may have been lost. Then there is one already.
    if (!isMade_)
        isMade_ = co_await character->C2S_GetCharacterRequest() && character->CharacterList->Count() > 0;
    if (IsDisposed()) co_return;
    if (!isMade_) {
        FloatingTipsManager::Instance().Fire(character->last_ClientCreateRoleResponse->s2c_msg.Str());
        co_return;
    }
    const Varnis::Text roleId = *character->CharacterList->Keys().begin();
    nickname_.CreateSuccess([this, roleId] {
        Close();
        static_cast<void>(EnterGame(roleId, true));
    });
}

Ref<UIBaseWnd> MakeCreateCharacterWnd() {
    return Varnis::MakeRef<CreateCharacterWnd>();
}

}  // namespace Quen
