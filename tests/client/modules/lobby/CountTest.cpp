#include "client/modules/AchievementModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

// What is known of a player has to be the same wherever it is shown.
class CountThreads : public MatchFixture {
protected:
    struct Numbers {
        std::int64_t Level, Experience, Points, Trophies;

        bool operator==(const Numbers&) const = default;
        friend void PrintTo(const Numbers& numbers, std::ostream* out) {
            *out << "level " << numbers.Level << " with " << numbers.Experience << ", " << numbers.Points
                 << " points, " << numbers.Trophies << " trophies";
        }
    };

    static std::filesystem::path File() {
        static const TempFolder folder;
        return folder / "players.json";
    }
    CountThreads() : MatchFixture(Settings(File())) {}

    // What the player's own hub shows.
    Numbers Own(KavraClient& client) {
        Result(client.RaceModule->GetLastRace(1));
        return {client.CharacterModule->GetLevelAndExp().Level, client.CharacterModule->GetExp(),
                client.RaceModule->RaceInfo->segmentScore,
                Result(client.AchievementModule->GetAchievementPoint())};
    }
    Numbers OnBoards(KavraClient& viewer, const Text& role) {
        const auto row = [&](RankingType type) -> Ref<RankPersonInfo> {
            EXPECT_EQ(Result(viewer.RankModule->GetRanking(type)), 200);
            for (const auto& row : *viewer.RankModule->RankingList->Get(type))
                if (row->member->role_id == role) return row;
            return MakeRef<RankPersonInfo>();
        };
        const auto level = row(RankingType::Level);
        return {level->roleSnap->level, level->score, row(RankingType::Segment)->score,
                row(RankingType::Achieve)->score};
    }
    Numbers InProfile(KavraClient& viewer, const Text& role) {
        const auto details = Result(viewer.CharacterModule->GetOtherPlayerDetailInfo(role));
        return {details->RoleSnap->Level, details->RoleSnap->exp, details->CurrentSegment,
                details->AchievementPoint};
    }
    static std::string Progress(const Ref<ClientMuiTaskInfoResponse>& all) {
        std::string text;
        for (const auto& task : *all->taskinfo)
            text += Format("{0}: {1}, {2}; ", task->id, (*task->process)[0], static_cast<int>(task->status));
        return text;
    }

    void Play(KavraClient& ann) {
        Choose(ann, GameMode::RANK);
        BeginRace({&ann});
        for (int round = 0; round < 3; ++round) {
            const auto item = MakeRef<Data::Proto::SeasonRaceItem>();
            item->rank = 1;
            item->isWin = true;
            item->mileage = 4'000;
            server_.Advance(TimeSpan::FromMinutes(2));
            HasPlayed(ann, round, 1);
            ASSERT_EQ(Result(ann.RaceModule->GameAccounts(item, Modules::RaceModule::GamePlayMode::Speed, 0,
                                                          0, 1, 5, 0, 0, 0, round == 0)),
                      200);
        }
    }
};

TEST_F(CountThreads, EverybodySeesTheSameAlsoTheDayAfter) {
    KavraClient& ann = Join("ann");
    const Text role = ann.CharacterModule->GetRoleId();
    Play(ann);
    std::vector<std::int32_t> ready;
    for (const auto& task : *Result(ann.TaskModule->GetMuiTaskInfo())->taskinfo)
        if (task->status == TaskStatus::Claimed && task->taskType != TaskType::Activity)
            ready.push_back(task->id);
    EXPECT_NE(Result(ann.TaskModule->ClaimRewards(ArrayOf(ready))), nullptr);

    const Numbers own = Own(ann);
    EXPECT_GT(own.Experience, 0);
    EXPECT_GT(own.Points, 0);
    EXPECT_GT(own.Trophies, 0);
    KavraClient& bea = Join("bea");
    for (KavraClient* const viewer : {&ann, &bea}) EXPECT_EQ(OnBoards(*viewer, role), own);
    EXPECT_EQ(InProfile(ann, role), own);
    // Others do not have to know how far a player is from the next level.
    EXPECT_EQ(InProfile(bea, role), (Numbers{0, 0, own.Points, own.Trophies}));

    const std::string progress = Progress(Result(ann.TaskModule->GetMuiTaskInfo()));
    server_.WithPlayers([](Gate::Server::Players& players) { players.Save(); });
    const std::filesystem::path kept = folder_ / "kept";
    std::filesystem::copy_file(File(), kept);
    LobbyServer next(Settings(kept));
    GoTo(next);
    KavraClient& again = Join("ann");
    EXPECT_EQ(Own(again), own);
    EXPECT_EQ(OnBoards(Join("bea"), role), own);
    EXPECT_EQ(Progress(Result(again.TaskModule->GetMuiTaskInfo())), progress);
    GoTo(server_);
}

}  // namespace
}  // namespace Kavra::Client
