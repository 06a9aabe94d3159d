#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/screens/results/MatchMembers.h"
#include "app/screens/results/WaysBack.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/PlayerNames.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using MatchMembers::Member;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The winner of a match: one runner, or the winning side on the ice.
class GameChampionWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        Part<Kui::Button>("fullscreen_bgBackBtn")->SetCallsForFocus(true);
        OnTap("fullscreen_bgBackBtn", [this] {
            Close();
            OpenResults();
        });
    }
    void OnShown() override { AudioMixerManager::Instance().PlayActiveEffectAudio("Champion"); }
    Task<> Refresh() override {
        const auto confetti = Part<Kui::Graph>("confetti");
        PlayEffect(confetti, "结算/confetti");
        const bool isCurling = GameGlobal::GameDataModule()->IsCuringMode();
        Part<Kui::Component>("team")->Controller("showCurling")->Select(isCurling);
        SetPage("showTeam", isCurling);
        const auto stand = Part(isCurling ? "team" : "single");
        stand->SetVisible(false);
        if (isCurling)
            ShowSide();
        else
            ShowChampion();
        // Nobody sees it empty. A winner who cannot come ends his task, too.
        for (const Task<>& winner : std::exchange(coming_, {})) co_await Here(winner);
        stand->SetVisible(true);
    }

private:
    void ShowChampion() {
        const Member champion = GameManager::Instance().ChampionRuntimePlayer;
        const std::vector<Member> members = MatchMembers::In(GameGlobal::GameDataModule()->GameMatchRoom);
        const auto isHere = [&](const Member& one) {
            return one && one->Role && std::ranges::any_of(members, [&](const Member& member) {
                       return member->Role->digitID == one->Role->digitID;
                   });
        };
        if (!isHere(champion)) return;
        ShowMember(*Part<Kui::Component>("single/ChampionPlayerItem"), champion, Mood::Best);
        const auto& others = GameManager::Instance().RunnersUp;
        constexpr std::array kSteps = {"single/second", "single/third"};
        for (std::size_t i = 0; i < kSteps.size(); ++i)
            if (isHere(others.at(i))) ShowWinner(Part<Kui::Graph>(kSteps.at(i)), others.at(i), Mood::Glad);
    }

    // The champion of the side wears the crown.
    void ShowSide() {
        const std::vector<int>& passed = MatchManager::Instance().Results.passPlayerIds;
        std::vector<Member> members = MatchMembers::In(GameGlobal::GameDataModule()->GameMatchRoom);
        const Member champion = GameManager::Instance().ChampionRuntimePlayer;
        std::ranges::stable_partition(members, [&](const Member& one) { return one == champion; });
        std::vector<Ref<Kui::Component>> cells;
        for (const Member& member : members) {
            const auto number = ToDigitId(member->Role->digitID);
            if (!number || std::ranges::find(passed, *number) == passed.end()) continue;
            const auto cell =
                View()->TryChild<Kui::Component>("team/playItem" + std::to_string(10 + cells.size()));
            if (!cell) break;
            cell->Controller("showCrown")->Select(!cells.empty());
            ShowMember(*cell, member, cells.empty() ? Mood::Best : Mood::Glad);
            cells.push_back(cell);
        }
        Arrange(cells);
    }

    // Places the cells side by side around the middle. The first one stands in the middle, the others at its
    // sides in turn.
    static void Arrange(const std::vector<Ref<Kui::Component>>& cells) {
        constexpr float kRoom = 1632;
        const auto count = static_cast<float>(cells.size());
        for (std::size_t i = 0; i < cells.size(); ++i) {
            const Ref<Kui::Component>& cell = cells[i];
            const float step = std::min(cell->Size().X, kRoom / count);
            const auto away = static_cast<float>((i + 1) / 2);
            const float place = (i % 2 == 1 ? -away : away) + (cells.size() % 2 == 0 ? 0.5F : 0);
            cell->SetScale(Kui::Vector2(step / cell->Size().X));
            cell->SetPosition({cell->Parent()->Size().X / 2 + place * step, cell->Position().Y});
            cell->SetVisible(true);
        }
    }

    void ShowMember(Kui::Component& cell, const Member& member, Mood mood) {
        cell.Child("playerNameTxt")->SetText(PlayerNames::Of(*member));
        ShowWinner(cell.Child<Kui::Graph>("roleGraph"), member, mood);
    }

    // Bots in an incomplete record of a match may have no clothes.
    void ShowWinner(const Ref<Kui::Graph>& graph, const Member& member, Mood mood) {
        const auto& worn = member->Role->Avatar;
        if (worn && worn->avatar) coming_.push_back(Figure(graph).ShowIn(graph, worn->avatar, mood));
    }

    std::vector<Task<>> coming_;  // winners who are being dressed
};

}  // namespace

Ref<UIBaseWnd> MakeGameChampionWnd() {
    return Varnis::MakeRef<GameChampionWnd>();
}

}  // namespace Quen
