#include <algorithm>
#include <cmath>

#include "app/battle/session/DigitId.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/figures/GraphEffect.h"
#include "app/screens/hud/MatchMembers.h"
#include "app/screens/hud/WaysBack.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/GContent.h"
#include "app/ui/content/PlayerNames.h"
#include "client/modules/GameDataModule.h"

namespace Quen {

using MatchMembers::Member;
using Varnis::Ref;
using Varnis::Task;

namespace {

// Who has won the match: one runner, or the side that has won on the ice. It is made anew each time.
class GameChampionWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    Task<> OnAwake() override {
        gContent_ = Varnis::MakeRef<GContent>(View());
        confetti_.Play(View()->Child<Kui::Graph>("confetti"), "结算/confetti");
        gContent_->GetChild("fullscreen_bgBackBtn")->onClick().Add<&GameChampionWnd::OnBackClick>(this);
        Refresh();
        co_return;
    }
    void OnResume() override { Refresh(); }
    void Disposing() override {
        figures_.clear();
        confetti_.Stop();
        UIBaseWnd::Disposing();
    }

private:
    void Refresh() {
        const bool isCurling = GameGlobal::GameDataModule()->IsCuringMode();
        (gContent_ > "team" > "showCurling")->selectedIndex(isCurling ? 1 : 0);
        figures_.clear();
        if (isCurling)
            ShowSide();
        else
            ShowChampion();
    }

    void ShowChampion() {
        const Member champion = GameManager::Instance().ChampionRuntimePlayer;
        if (!champion || !champion->Role) return;
        const std::vector<Member> members = MatchMembers::In(GameGlobal::GameDataModule()->GameMatchRoom);
        const auto found = std::ranges::find_if(
            members, [&](const Member& member) { return member->Role->digitID == champion->Role->digitID; });
        if (found == members.end()) return;
        gContent_->GetChild("showTeam")->selectedIndex(0);
        constexpr int kHeight = 560;
        ShowMember(gContent_ > "single" > "ChampionPlayerItem", *found, kHeight);
    }

    void ShowSide() {
        gContent_->GetChild("showTeam")->selectedIndex(1);
        const std::vector<int>& passed = MatchManager::Instance().passPlayerIds;
        std::vector<Ref<GContentObject>> cells;
        for (const Member& member : MatchMembers::In(GameGlobal::GameDataModule()->GameMatchRoom)) {
            const auto number = ToDigitId(member->Role->digitID);
            if (!number || std::ranges::find(passed, *number) == passed.end()) continue;
            const auto cell =
                (gContent_ > "team")->TryGetChild("playItem" + std::to_string(10 + cells.size()));
            if (!cell) break;
            (cell > "showCrown")->selectedIndex(cells.empty() ? 0 : 1);
            constexpr int kHeight = 460;
            ShowMember(cell, member, kHeight);
            cells.push_back(cell);
        }
        Arrange(cells);
    }

    // Side by side around the middle, the first one with as many on his left as on his right.
    static void Arrange(const std::vector<Ref<GContentObject>>& cells) {
        constexpr float kRoom = 1632;
        const auto count = static_cast<float>(cells.size());
        for (std::size_t i = 0; i < cells.size(); ++i) {
            const Kui::Ref<Kui::Component>& cell = cells[i]->root;
            const float step = std::min(cell->Size().X, kRoom / count);
            const auto away = static_cast<float>((i + 1) / 2);
            const float place = (i % 2 == 1 ? -away : away) + (cells.size() % 2 == 0 ? 0.5F : 0);
            cell->SetScale(Kui::Vector2(step / cell->Size().X));
            cell->SetPosition({cell->Parent()->Size().X / 2 + place * step, cell->Position().Y});
            cell->SetVisible(true);
        }
    }

    void ShowMember(const Ref<GContentObject>& cell, const Member& member, int height) {
        (cell > "playerNameTxt")->text(PlayerNames::Of(*member));
        figures_.push_back(Varnis::MakeRef<CommonRoleModel>());
        static_cast<void>(
            MatchMembers::ShowWinner(figures_.back(), (cell > "roleGraph")->graph, member, height));
    }

    void OnBackClick() {
        Close();
        OpenResults();
    }

    Ref<GContent> gContent_;
    std::vector<Ref<CommonRoleModel>> figures_;
    GraphEffect confetti_;
};

}  // namespace

Ref<UIBaseWnd> MakeGameChampionWnd() {
    return Varnis::MakeRef<GameChampionWnd>();
}

}  // namespace Quen
