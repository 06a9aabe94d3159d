#include <algorithm>
#include <cmath>

#include "app/battle/session/GameManager.h"
#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/results/MatchMembers.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/BattleModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "framework/core/util/Format.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "protocol/messages/match/BattleReports.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/GrandPrix.h"
#include "tables/sheets/KnownNumbers.h"
#include "tables/sheets/RaceReward.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::PlayerNumMode;
using MatchMembers::Member;
using Varnis::Format;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr float kStays = 60;

// What a match has brought, and who took part. After a minute without another window above it, the window
// closes by itself, and leads back to where the mode is chosen.
class GameMultiCommonSuccessWnd final : public UIBaseWnd {
public:
    void Close() override {
        UIBaseWnd::Close();
        leftTime_ = kStays;
        const auto choices = GameGlobal::GameDataModule();
        // Players of curling often play again soon, so the window is kept for them.
        if (!choices->IsCuringMode()) UIManager::Instance().UnCacheUI(UITag::GameMultiCommonSuccess, true);
        GoOn(*choices);
    }

protected:
    void OnAwake() override {
        players_.Begin(Part<Kui::List>("CouncilPlayer/playerList"),
                       [this](const Member& member, Kui::Component& row) { ShowPlayer(member, row); });
        more_.Begin(Main()->Child<Kui::List>("moreList"), ShowGain);
        Main()->Child("backBtn")->SetText(Lang("返回"));
        Part<Kui::Button>("MainContent/backBtn")->SetCallsForFocus(true);
        OnTap("MainContent/backBtn", [this] { Close(); });
        OnTap("MainContent/currentRoundBtn", [this] { ShowPlayerList(true); });
        OnTap(Part<Kui::Component>("CouncilPlayer")->CloseButton(), [this] { ShowPlayerList(false); });
        // Whoever leaves a match is paid while he looks.
        OnEvent(ClientEvents::Role, [this](const auto&) { ShowLevel(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return ShowPaid(); });
        CallMeInFrames();
    }
    Task<> Refresh() override {
        ShowPlayerList(false);
        leftTime_ = kStays;
        ShowLeftTime();
        ShowSelf();
        ShowMatch();
        players_.Fill(MatchMembers::In(GameGlobal::GameDataModule()->GameMatchRoom));
        co_await Here(ShowPaid());
    }
    void OnHide() override { GameManager::Instance().CompletedRound = 0; }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        // A profile that he reads above this window would close with it.
        if (UIManager::Instance().GetTopUIBaseWnd().Get() != this) return;
        leftTime_ -= static_cast<float>(seconds);
        if (leftTime_ <= 1) return Close();
        ShowLeftTime();
    }

private:
    using Choices = Kavra::Client::Modules::GameDataModule;

    Kui::Ref<Kui::Component> Main() const { return Part<Kui::Component>("MainContent"); }
    void ShowPlayerList(bool isShown) const { SetPage("showPlayerList", isShown); }

    // ---- The player

    void ShowSelf() {
        const auto& character = *GameGlobal::CharacterModule();
        const auto main = Main();
        PlayerNames::Show(*main->Child<Kui::TextField>("playerNameTxt"), character.RoleInfo->name.Str(),
                          character.RoleInfo->nameColorId);
        ShowLevel();
        ShowOwnFigure(main->Child<Kui::Graph>("roleGraph"), Feels());
    }

    void ShowLevel() const {
        const auto progress = GameGlobal::CharacterModule()->GetLevelAndExp();
        const auto main = Main();
        main->Child("levelTxt")->SetText(std::to_string(progress.Level));
        const auto bar = main->Child<Kui::ProgressBar>("levelProgress");
        bar->SetMaximum(static_cast<double>(progress.NeedExp));
        bar->SetValue(static_cast<double>(progress.Exp == 0 ? 1 : progress.Exp));
    }

    // A player who has passed at least one round is glad.
    static Mood Feels() {
        if (IsChampion()) return Mood::Best;
        return GameManager::Instance().CompletedRound > 0 ? Mood::Glad : Mood::Brave;
    }
    static bool IsChampion() {
        const auto race = GameGlobal::GameDataModule()->CurrentRoundData.SeasonRaceItem;
        return race && race->isChampion;
    }

    // ---- The match

    void ShowMatch() {
        const int passed = GameManager::Instance().CompletedRound;
        const auto main = Main();
        main->Controller("showRound")->Select(std::clamp(passed, 0, 3));
        main->Controller("setSRoundSelColor")->Select(passed > 0);
        main->Controller("setTRoundSelColor")->Select(passed > 1);
        // A match with a single round shows it as the final.
        const auto& room = GameGlobal::GameDataModule()->GameMatchRoom;
        const bool isOne = room && room->FixedMap && room->FixedMap->Count() == 1;
        main->Controller("matchRounds")->Select(isOne ? "one" : "three");
        if (isOne) main->Controller("showRound")->Select("third");
        if (isOne) main->Controller("setTRoundSelColor")->Select("reached");
        main->Controller("isChampion")->Select(IsChampion());
        ShowGains(nullptr);
    }

    // A reward other than experience and coins.
    struct Gain {
        std::string Icon;
        std::int64_t Count;
        bool IsInLetter = false;
    };

    // What the server has paid, which skills may have raised.
    Task<> ShowPaid() {
        const auto race = GameGlobal::GameDataModule()->CurrentRoundData.SeasonRaceItem;
        if (!race) co_return;
        const auto paid = co_await Here(
            GameGlobal::Client()->BattleModule->C2S_BattleMatchResult(race->mapId, race->rank, 0));
        if (paid) ShowGains(paid);
    }

    // `paid` is null as long as only the table tells what the place is worth.
    void ShowGains(const Ref<Varnis::Array<Ref<Kavra::Data::Info::ItemSnap>>>& paid) {
        using namespace Kavra::Data::Items;
        std::int64_t experience = 0, coins = 0;
        std::vector<Gain> more;
        Main()->Child("coinSkillTxt")->SetText("");
        Main()->Child("expSkillTxt")->SetText("");
        const GameDataManager& tables = GameDataManager::Instance();
        const auto& choices = *GameGlobal::GameDataModule();
        const std::int32_t team = choices.CurrentTeamTemplateId;
        const auto race = choices.CurrentRoundData.SeasonRaceItem;
        if (const auto reward =
                race ? Kavra::Data::RaceReward(tables, choices.GameMode, team, race->rank) : nullptr)
            for (int i = 0; i < reward->items_id->Count(); ++i) {
                const std::int32_t item = (*reward->items_id)[i];
                const std::int64_t earned = (*reward->items_num)[i];
                std::int64_t count = earned;
                if (paid)
                    for (const auto& stack : *paid)
                        if (stack->template_id == item) count = stack->num;
                if (item == kExperience)
                    experience = count;
                else if (item == kCoins)
                    coins = count;
                else
                    more.push_back({Utilities::GetItemIconUrl(item), count});
                if (count > earned && item <= kCoins)
                    Main()
                        ->Child(item == kCoins ? "coinSkillTxt" : "expSkillTxt")
                        ->SetText(Lang("技能 +{0}", count - earned));
            }
        const auto cup = choices.IsPrixGameMode() ? Kavra::Data::CupOf(tables, team) : nullptr;
        if (const auto run = cup && race ? tables.GetPrixSigngleRewards(cup->Id, race->rank) : nullptr) {
            for (const auto& item : *run->Reward)
                more.push_back({Utilities::GetItemIconUrl(item->id), item->num, true});
            more.push_back({Utilities::GetItemUrl(UITag::Common2, "trophy"), run->GainPoint});
        }
        Main()->Child("addExpTxt")->SetText(Format("+{0}", experience));
        Main()->Child("coinAddTxt")->SetText(Format("+{0}", coins));
        more_.Fill(std::move(more));
    }

    static void ShowGain(const Gain& gain, Kui::Component& cell) {
        cell.Child("icon")->SetIcon(gain.Icon);
        cell.Child("num")->SetText(Format("+{0}", gain.Count));
        cell.Controller("way")->Select(gain.IsInLetter);
    }

    void ShowLeftTime() const {
        Part("MainContent/tipTxt")->SetText(Lang("自动返回 {0}秒", static_cast<int>(leftTime_)));
    }

    // ---- With whom

    void ShowPlayer(const Member& member, Kui::Component& row) {
        const auto& role = *member->Role;
        const std::string uuid(role.uuid);
        row.Controller("isMine")->Select(Utilities::IsSelf(uuid));
        row.Child<CharacterHeader>("playerIcon")
            ->SetFrame(FaceOf(role), static_cast<std::int32_t>(role.iconFrameId), uuid, !member->IsAI);
        const auto name = row.Child<Kui::TextField>("playerNameTxt");
        PlayerNames::Show(*name, PlayerNames::Of(*member), 0);
        if (!member->IsAI) Begin(Colour(member, name, Kui::Ref<Kui::Node>(row.shared_from_this())));
    }

    // Bots have no portrait. They get one by their id, so that it is always the same.
    static std::int32_t FaceOf(const Kavra::Data::Info::QuenRoleInfo& role) {
        const auto* const faces =
            GameDataManager::Instance().GetItemDetailByType(Kavra::Data::ItemDetailTypeEnum::Head);
        if (role.iconId != 0 || faces == nullptr) return static_cast<std::int32_t>(role.iconId);
        std::uint32_t sum = 0;
        for (const char letter : std::string_view(role.uuid))
            sum = sum * 31 + static_cast<unsigned char>(letter);
        return (*faces)[static_cast<int>(sum % static_cast<std::uint32_t>(faces->Count()))];
    }

    Task<> Colour(Member member, Kui::Ref<Kui::TextField> name, Kui::Ref<Kui::Node> row) {
        const auto snap = co_await Here(
            players_.While(*row, GameGlobal::CharacterModule()->GetOtherPlayerSnap(member->Role->uuid)));
        if (snap) PlayerNames::Show(*name, PlayerNames::Of(*member), snap->nameColorId);
    }

    // ---- What comes next

    static void GoOn(const Choices& choices) {
        if (choices.PlayerNumMode == PlayerNumMode::MULTIPLE && !choices.IsPrixGameMode())
            return OpenTeamRoom();
        if (choices.IsCuringMode()) return UIManager::Instance().OpenUI(UITag::SimulationTraining);
        OpenSelection();
    }

    Rows<Member> players_;
    Rows<Gain> more_;
    float leftTime_ = kStays;
};

}  // namespace

Ref<UIBaseWnd> MakeGameMultiCommonSuccessWnd() {
    return Varnis::MakeRef<GameMultiCommonSuccessWnd>();
}

}  // namespace Quen
