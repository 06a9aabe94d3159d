#include "app/ui/StoryModeArgs.h"
#include "gate/server/Flags.h"
#include "tables/sheets/GameDataManager.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

class StoryReportsTest : public BattleEvening {
protected:
    void Add(bool isWon) {
        const auto result = Varnis::MakeRef<StoryModeArgs>();
        result->PointId = kMeadow;
        result->MapId = Kavra::Data::GameDataManager::Instance().GetStoryLevelPoint(kMeadow)->MapId;
        result->IsWin = isWon;
        if (isWon) result->CompeteCondId = kStars;
        match.Solo.Reports.Add(result);
    }
    int Stars() {
        int stars = 0;
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            for (const int star : kStars)
                stars += Gate::Server::Flags::Get(
                    *players.All().front(),
                    Kavra::Data::GameDataManager::GetStoryLevelRewardKey(kMeadow, star));
        });
        return stars;
    }

    static constexpr int kMeadow = 101;
    const std::vector<int> kStars{1011, 1012, 1013};
};

// Both results have waited for the connection. While the second one waits for its turn, a window asks for the
// prizes.
TEST_F(StoryReportsTest, NoStarIsLostWhenSendingBeginsAnew) {
    Add(false);
    Add(true);
    static_cast<void>(match.Solo.Reports.Collect());
    const auto answered = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
    Varnis::StepUntil([&] { return std::chrono::steady_clock::now() > answered; },
                      [&] { Pass(std::chrono::milliseconds(1)); });
    EXPECT_EQ(Stars(), 0);
    const auto prizes = match.Solo.Reports.Collect();
    PassUntil([&] { return prizes.IsCompleted(); });
    EXPECT_EQ(Stars(), 3);
}

}  // namespace
}  // namespace Quen
