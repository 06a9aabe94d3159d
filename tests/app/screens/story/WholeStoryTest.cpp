#include "client/modules/StoryModeModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Flags.h"
#include "gate/server/Goods.h"
#include "platform/lockstep/run/Callbacks.h"
#include "protocol/messages/match/Matches.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "simulation/headless/CoursePlayer.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::GameDataManager;

constexpr std::int32_t kLevel = 1, kCoins = 2, kOutfit = 2106;

namespace Bags = Gate::Server::Bags;
namespace Flags = Gate::Server::Flags;
using StoryPlace = Kavra::Data::Table::Data::T_StoryLevelPoint;

Varnis::Ref<StoryPlace> PlaceAt(int index) {
    const GameDataManager& tables = GameDataManager::Instance();
    return tables.GetStoryLevelPoint((*tables.GetStoryLevel(kLevel)->LevelPoints)[index]);
}

// A player of the story, with a client and a server that go on with the files of a former evening.
class StoryEvening : public BattleEvening {
public:
    explicit StoryEvening(const std::filesystem::path& kept) : BattleEvening("", kept) {
        // Without figures, time passes faster.
        Fight::FightStatus::Instance().IsShown = false;
        home.GiveRole("Ann");
        // Players need many races to get that far.
        OnServer([](Player& ann) {
            ann.Role->exp = 10'000'000;
            ann.Get<Kavra::Data::Proto::QuenRaceInfo>().segmentScore = 1000;
        });
        LogIn("Ann");
    }

    void OpenStory() {
        TapTo("btn_battle", UITag::RaceMode);
        TapTo("StoryBtn", UITag::StoryMode);
        Until([&] { return CanTap("medalRewardBtn"); });
    }
    // Taps a place, sees its scene, and plays to the result. Without `runs`, the game is reported as won.
    void Play(int index, bool runs) {
        const auto place = PlaceAt(index);
        Tap("levelPoint" + std::to_string(index));
        SeeScene(*place);
        // The bots win now and then, since each game has another seed. Whoever loses tries again.
        bool isWon = false;
        for (int tries = 0; !isWon && tries < 8; ++tries) {
            if (tries > 0) Tap("levelPoint" + std::to_string(index));
            Until([&] {
                TryTap("fullscreen_bg_ClickBtn");
                return CanTap("levelDescComp/startBtn");
            });
            if (runs)
                Run();
            else
                Win(*place);
            const std::vector<int> shown = LeaveResult();
            EXPECT_EQ(StarsOnServer(*place), shown);
            isWon = std::ranges::count(shown, 1) > 0;
        }
        EXPECT_TRUE(isWon);
        if (index + 1 == Places())
            Until([&] { return ShowsTip("Keeper Bo has written to you. Look into your mailbox!"); });
    }
    // Gives the stars that take more games.
    void GiveOtherStars() {
        OnServer([](Player& ann) {
            for (int i = 0; i < Places(); ++i) {
                const auto place = PlaceAt(i);
                Flags::Set(ann, GameDataManager::GetStoryLevelIdKey(place->Id), 1);
                for (const std::int32_t star : *place->RewardCond)
                    Flags::Set(ann, GameDataManager::GetStoryLevelRewardKey(place->Id, star), 1);
            }
        });
    }
    void TakeGifts() {
        Tap("medalRewardBtn");
        for (const std::string& gift : Gifts()) {
            Until([&] { return StateOf(gift) == "ready"; });
            Tap(gift);
            Tap("CommonRewardWnd/btn_close");
            Until([&] { return StateOf(gift) == "taken"; });
        }
    }
    // Expects that all gifts are there, and that none can be taken again.
    void ExpectAllTaken() {
        Until([&] { return player->Find("medalRewardBtn/numTxt")->Text() == "33/33"; });
        for (int i = 0; i < Places(); ++i) {
            const auto view = player->Find("levelPoint" + std::to_string(i)).As<Kui::Component>();
            for (const auto& star : view->Child<Kui::List>("starList")->Children())
                EXPECT_EQ(star.As<Kui::Component>()->Controller("showClear")->Selected(), 1) << i;
        }
        const std::int64_t coins = Count(kCoins);
        Tap("medalRewardBtn");
        for (const std::string& gift : Gifts()) {
            Until([&] { return StateOf(gift) == "taken"; });
            Tap(gift);
        }
        auto& story = *GameGlobal::Client()->StoryModeModule;
        for (int gift = 1; gift <= 7; ++gift) EXPECT_FALSE(Answer(story.ReceiveMedalReward(kLevel, gift)));
        EXPECT_FALSE(Answer(story.ReceiveLevelPointStar(101, PlaceAt(0)->RewardCond, kLevel)))
            << "without a game";
        EXPECT_EQ(Count(kCoins), coins);
        EXPECT_EQ(Count(kOutfit), 1);
    }

    static int Places() { return GameDataManager::Instance().GetStoryLevel(kLevel)->LevelPoints->Count(); }

private:
    void TestBody() override {}

    void OnServer(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    std::int64_t Count(std::int32_t item) {
        std::int64_t count = 0;
        OnServer([&](Player& ann) { count = Bags::Count(ann, item); });
        return count;
    }
    std::vector<int> StarsOnServer(const StoryPlace& place) {
        std::vector<int> stars;
        OnServer([&](Player& ann) {
            for (const std::int32_t star : *place.RewardCond)
                stars.push_back(Flags::Get(ann, GameDataManager::GetStoryLevelRewardKey(place.Id, star)));
        });
        return stars;
    }
    bool Answer(const Varnis::Task<bool>& task) {
        Until([&] { return task.IsCompleted(); });
        return task.GetResult();
    }

    static std::vector<std::string> Gifts() {
        std::vector<std::string> gifts;
        for (int i = 0; i < 6; ++i) gifts.push_back("storyRewardComp/rewardList/" + std::to_string(i));
        gifts.push_back("storyRewardComp/last");
        return gifts;
    }
    std::string StateOf(const std::string& gift) {
        return player->Find(gift).As<Kui::Component>()->Controller("state")->SelectedPage();
    }

    // Taps through the scene to its last line.
    void SeeScene(const StoryPlace& place) {
        for (const std::int32_t id : *place.Opera) {
            const std::string line = Lang(GameDataManager::Instance().GetStoryOpera(id)->Info);
            Until(
                [&] { return CanTap("fullscreen_bg_ClickBtn") && player->Find("infoTxt")->Text() == line; });
            Tap("fullscreen_bg_ClickBtn");
        }
    }
    // A busy machine may need longer than a minute for a whole game, but not for ten seconds of it.
    void Run() {
        Tap("levelDescComp/startBtn");
        runner_ = {};
        while (!IsOnTop(UITag::StoryMode) || match.IsOn()) {
            int steps = 0;
            PassUntil([&] { return ++steps == 40 || (IsOnTop(UITag::StoryMode) && !match.IsOn()); });
        }
    }
    // Reports a won game, as a battle does.
    void Win(const StoryPlace& place) {
        home.Server().Advance(Varnis::TimeSpan::FromSeconds(60));
        const auto result = Varnis::MakeRef<StoryModeArgs>();
        result->PointId = place.Id;
        result->MapId = place.MapId;
        result->IsWin = true;
        result->CompeteCondId = {(*place.RewardCond)[0], (*place.RewardCond)[2]};
        match.Solo.Reports.Add(result);
        UIManager::Instance().OpenUI(UITag::StoryMode, result);
    }
    // Leaves the page of the result. Returns the stars that it shows and pays.
    std::vector<int> LeaveResult() {
        Until([&] {
            TryTap("CommonRewardWnd/btn_close");
            return CanTap("returnBtn");
        });
        std::vector<int> stars;
        const auto page = player->Find("storyResultComp").As<Kui::Component>();
        const bool isWin = page->Controller("showWin")->SelectedPage() == "won";
        for (const auto& goal : page->Child<Kui::List>("resultItemList")->Children())
            stars.push_back(isWin && goal.As<Kui::Component>()->Controller("showClear")->Selected() == 1);
        Tap("returnBtn");
        return stars;
    }

    Simulation::CoursePlayer runner_;
    const Varnis::Subscription steers_ =
        Fight::BattleRuns::Instance().Runners().Callbacks().PollInput.Subscribe(
            [this](Lockstep::InputPoll& poll) {
                const auto& frame = static_cast<const Simulation::Frame&>(*poll.Game.PredictedFrame());
                poll.Set(runner_.Play(frame, poll.Player));
            });
};

TEST(WholeStory, LeadsFromTheFirstPlaceToTheOutfitAndStaysSo) {
    const TempFolder kept;
    {
        StoryEvening evening(kept.Path());
        evening.OpenStory();
        // Only a race, a game for points, and the last place are really played.
        for (int place = 0; place < StoryEvening::Places(); ++place)
            evening.Play(place, place == 0 || place == 6 || place == 10);
        evening.GiveOtherStars();
    }
    {
        StoryEvening evening(kept.Path());
        evening.OpenStory();
        evening.TakeGifts();
    }
    StoryEvening evening(kept.Path());
    evening.OpenStory();
    evening.ExpectAllTaken();
}

}  // namespace
}  // namespace Quen
