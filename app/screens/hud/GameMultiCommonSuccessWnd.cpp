#include <algorithm>
#include <cmath>

#include "app/battle/session/GameManager.h"
#include "app/core/GameGlobal.h"
#include "app/screens/hud/MatchMembers.h"
#include "app/screens/hud/WaysBack.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/Windows.h"
#include "app/ui/content/GContentList.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/util/Format.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::PlayerNumMode;
using MatchMembers::Member;
using Varnis::Format;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr float kStays = 60;

// What a match has brought, and with whom it was. After a minute it leads back by itself to where the mode is
// chosen.
class GameMultiCommonSuccessWnd final : public UIBaseWnd {
public:
    void Close() override {
        UIBaseWnd::Close();
        leftTime_ = kStays;
        const auto choices = GameGlobal::GameDataModule();
        // Who plays curling often plays again soon.
        if (!choices->IsCuringMode()) UIManager::Instance().UnCacheUI(UITag::GameMultiCommonSuccess, true);
        GoOn(*choices);
    }

protected:
    Task<> OnAwake() override {
        gContent_ = Varnis::MakeRef<GContent>(View());
        main_ = gContent_->GetChild("MainContent");
        const auto players = gContent_->GetChild("CouncilPlayer");
        gPlayerList_ = std::make_unique<GContentList<Member>>((players > "playerList")->list);

        const auto back = main_ > "backBtn";
        back->button->SetText(GameDataManager::Lang("返回"));
        back->onClick().Add([this] { Close(); });
        (main_ > "currentRoundBtn")->onClick().Add([this] { ShowPlayerList(true); });
        (players > "closeBtn")->onClick().Add([this] { ShowPlayerList(false); });
        Refresh();
        CallMeInFrames();
        co_return;
    }
    void OnResume() override { Refresh(); }
    void OnHide() override {
        UIBaseWnd::OnHide();
        roleModel_.Dispose();
        GameManager::Instance().CompletedRound = 0;
    }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        leftTime_ -= static_cast<float>(seconds);
        if (leftTime_ <= 1 && UIManager::Instance().IsOpen(*this)) return Close();
        SetLeftTime();
    }
    void Disposing() override {
        gPlayerList_ = nullptr;
        UIBaseWnd::Disposing();
    }

private:
    using Choices = Kavra::Client::Modules::GameDataModule;

    void Refresh() {
        ShowPlayerList(false);
        leftTime_ = kStays;
        SetPlayerInfo();
        SetRoundInfo(GameManager::Instance().CompletedRound);
        SetLeftTime();
        SetPlayerList();
    }

    void ShowPlayerList(bool isShown) const {
        gContent_->GetChild("showPlayerList")->selectedIndex(isShown ? 1 : 0);
    }

    // ---- The player

    void SetPlayerInfo() {
        const auto& character = *GameGlobal::CharacterModule();
        PlayerNames::Show(*(main_ > "playerNameTxt")->textField, std::string_view(character.RoleInfo->name),
                          character.RoleInfo->nameColorId);
        const auto progress = character.GetLevelAndExp();
        (main_ > "levelTxt")->text(std::to_string(progress.Level));
        const auto bar = (main_ > "levelProgress")->progress;
        bar->SetMaximum(static_cast<double>(progress.NeedExp));
        bar->SetValue(static_cast<double>(progress.Exp == 0 ? 1 : progress.Exp));
        roleModel_.Dispose();
        static_cast<void>(roleModel_.ShowIn((main_ > "roleGraph")->graph, character.GetAvatarInfo()->avatar));
    }

    // ---- The match

    void SetRoundInfo(int currentRound) const {
        const Member champion = GameManager::Instance().ChampionRuntimePlayer;
        const bool isChampion = champion && champion->Role &&
                                champion->Role->digitID == GameGlobal::CharacterModule()->GetDigitId();
        (main_ > "showRound")->selectedIndex(std::clamp(currentRound, 0, 3));
        (main_ > "setSRoundSelColor")->selectedIndex(currentRound == 1 || currentRound == 2 ? 1 : 0);
        (main_ > "setTRoundSelColor")->selectedIndex(currentRound == 2 ? 1 : 0);
        (main_ > "isChampion")->selectedIndex(isChampion ? 1 : 0);
        SetRewards();
    }

    void SetRewards() const {
        const auto reward = Reward();
        // The window may show those of the match before.
        (main_ > "coinAddTxt")->text(Format("+{0}", reward ? (*reward->items_num)[1] : 0));
        (main_ > "addExpTxt")->text(Format("+{0}", reward ? (*reward->items_num)[0] : 0));
        if (reward) (main_ > "rewardIconLoader")->url(Utilities::GetItemIconUrl((*reward->items_id)[1]));
    }

    // Experience, and then something else. Null when no sheet knows it.
    static Ref<Kavra::Data::Rows::Reward> Reward() {
        const GameDataManager& tables = GameDataManager::Instance();
        const auto& choices = *GameGlobal::GameDataModule();
        const auto race = choices.CurrentRoundData.SeasonRaceItem;
        const auto fight = race ? tables.GetGameFightReward(race->rank) : nullptr;
        const auto mode = static_cast<std::int32_t>(choices.GameMode);
        if (!fight || !fight->Rewards || mode < 0 || mode >= fight->Rewards->Count()) return nullptr;
        const auto reward = tables.TryGetFlagRewardTemplate((*fight->Rewards)[mode]);
        const bool isWhole = reward && reward->items_id && reward->items_num &&
                             reward->items_id->Count() >= 2 && reward->items_num->Count() >= 2;
        return isWhole ? reward : nullptr;
    }

    void SetLeftTime() const {
        (main_ > "tipTxt")
            ->text(Format(GameDataManager::Lang("自动返回 {0}秒"), static_cast<int>(leftTime_)));
    }

    // ---- With whom

    void SetPlayerList() {
        auto members = MatchMembers::In(GameGlobal::GameDataModule()->GameMatchRoom);
        if (!gPlayerList_->Data().empty()) return gPlayerList_->Refresh(std::move(members));
        gPlayerList_->SetVirtualList(
            std::move(members),
            [this](int, const Member& member, const Ref<GContent>& cell) { PlayerItemRender(member, cell); });
    }

    void PlayerItemRender(const Member& member, const Ref<GContent>& cell) {
        const auto& role = *member->Role;
        const std::string uuid(role.uuid);
        const bool isMine = Utilities::IsSelf(uuid);
        cell->root->Data = uuid;
        cell->GetChild("isMine")->selectedIndex(isMine ? 1 : 0);
        cell->GetChild("playerIcon")
            ->GetRoot<CharacterHeader>()
            ->SetFrame(FaceOf(role), static_cast<std::int32_t>(role.iconFrameId), uuid, !member->IsAI);
        PlayerNames::Show(*cell->GetChild("playerNameTxt")->textField, PlayerNames::Of(*member), 0);
        if (!member->IsAI) static_cast<void>(Colour(member, cell));
    }

    // Bots have none, and get one that stays the same.
    static std::int32_t FaceOf(const Kavra::Data::Info::QuenRoleInfo& role) {
        const auto* const faces =
            GameDataManager::Instance().GetItemDetailByType(Kavra::Data::ItemDetailTypeEnum::Head);
        if (role.iconId != 0 || faces == nullptr) return static_cast<std::int32_t>(role.iconId);
        std::uint32_t sum = 0;
        for (const char letter : std::string_view(role.uuid))
            sum = sum * 31 + static_cast<unsigned char>(letter);
        return (*faces)[static_cast<int>(sum % static_cast<std::uint32_t>(faces->Count()))];
    }

    // The cell can show somebody else when the answer comes.
    Task<> Colour(Member member, Ref<GContent> cell) {
        const Ref<Kui::Node> self(shared_from_this());
        const auto snap = co_await GameGlobal::CharacterModule()->GetOtherPlayerSnap(member->Role->uuid);
        const auto* const shown = std::any_cast<std::string>(&cell->root->Data);
        if (!snap || IsDisposed() || shown == nullptr || *shown != std::string_view(member->Role->uuid))
            co_return;
        PlayerNames::Show(*cell->GetChild("playerNameTxt")->textField, PlayerNames::Of(*member),
                          snap->nameColorId);
    }

    // ---- What comes next

    static void GoOn(const Choices& choices) {
        if (choices.PlayerNumMode == PlayerNumMode::MULTIPLE && !choices.IsPrixGameMode())
            return OpenTeamRoom();
        if (choices.IsCuringMode()) return UIManager::Instance().OpenUI(UITag::SimulationTraining);
        OpenSelection();
    }

    Ref<GContent> gContent_;
    Ref<GContentObject> main_;
    std::unique_ptr<GContentList<Member>> gPlayerList_;
    CommonRoleModel roleModel_;
    float leftTime_ = kStays;
};

}  // namespace

Ref<UIBaseWnd> MakeGameMultiCommonSuccessWnd() {
    return Varnis::MakeRef<GameMultiCommonSuccessWnd>();
}

}  // namespace Quen
