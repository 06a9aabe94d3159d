#include <numeric>

#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/OwnOutfit.h"
#include "client/modules/BagModule.h"
#include "framework/uikit/lists/List.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/Rewards.h"
#include "protocol/messages/shop/Purchases.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using Gate::Server::Player;
using Kavra::Data::GameDataManager;

constexpr std::int32_t kDiamonds = 3, kTickets = 4;

class GachaTest : public Evening {
protected:
    GachaTest() {
        LogIn("Ann");
        UIManager::Instance().CloseAll(true);
    }

    void WithAnn(const std::function<void(Player&)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    void Give(std::int32_t item, std::int64_t count) {
        WithAnn([&](Player& ann) {
            Gate::Server::Bags::Give(ann, Gate::Server::Goods(item, count),
                                     Gate::Server::Bags::ItemSourceEnum::GetAndNoShow);
        });
        Until([&] { return Owned(item) >= count; });
    }
    static std::int64_t Owned(std::int32_t item) {
        return GameGlobal::BagModule()->GetItemAmountByTemplateID(item);
    }
    std::int64_t OwnedOnServer(std::int32_t item) {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) { count = Gate::Server::Bags::Count(ann, item); });
        return count;
    }
    // The number of all pieces of clothing that Ann owns.
    std::int64_t Clothes() {
        std::int64_t count = 0;
        WithAnn([&](Player& ann) {
            for (const auto& [id, piece] : ann.Lobby().Tables().AvatarTemplates)
                count += Gate::Server::Bags::Count(ann, static_cast<std::int32_t>(id));
        });
        return count;
    }
    void Open() {
        UIManager::Instance().OpenUI(UITag::Gacha);
        Until([&] { return CanTap("oneBtn"); });
    }
    // Whether the window shows the eggs, and not the machine.
    static bool ShowsEggs() {
        return UIManager::Instance().GetUI(UITag::Gacha)->View()->Controller("showGacha")->Selected() == 1;
    }
    // The seconds of the game's time from when the eggs are there until all are open.
    double SecondsToOpen(const std::string& button) {
        Tap(button);
        Until([] { return ShowsEggs(); });
        int frames = 0;
        Until([&] { return ++frames, CanTap("gachaReward/okBtn"); });
        Tap("gachaReward/okBtn");
        return frames * 0.016;
    }
};

TEST_F(GachaTest, NobodyWaitsLong) {
    Give(kTickets, 100);
    Open();
    // The first time, things have to be loaded.
    SecondsToOpen("oneBtn");
    EXPECT_LT(SecondsToOpen("oneBtn"), 4);
    // Golden eggs take longest. All tests of the process share the tables, so the change is taken back.
    const auto& tables = GameDataManager::Instance();
    const auto machine = tables.TryGetGachaTemplate(1);
    const bool isGirl = OwnOutfit::Instance().Get().Sex() == 0;
    auto& power = *tables.TryGetDropList(isGirl ? machine->DropBag0 : machine->DropBag1)->DropList->power;
    const std::vector<std::int32_t> usual(power.begin(), power.end());
    WithAnn([&](Player&) { std::fill(power.begin() + 2, power.end(), 0); });
    EXPECT_LT(SecondsToOpen("tenBtn"), 12);
    WithAnn([&](Player&) { std::ranges::copy(usual, power.begin()); });
    Tap("animRadioBtn");
    EXPECT_LT(SecondsToOpen("oneBtn"), 1);
    EXPECT_LT(SecondsToOpen("tenBtn"), 1);
}

TEST_F(GachaTest, TheChosenMachineIsTheWidest) {
    Open();
    const auto machines = player->Find("gachaList").As<Kui::List>();
    const auto width = [&](int index) { return machines->RowAt(index)->Size().X; };
    EXPECT_GT(width(0), width(1));
    Tap("rightBtn");
    EXPECT_GT(width(1), width(0));
}

TEST_F(GachaTest, TheOddsAreThoseOfTheDrops) {
    Open();
    for (const std::int32_t sex : {0, 1}) {
        Dressing outfit = OwnOutfit::Instance().Get();
        if (outfit.Sex() != static_cast<std::uint32_t>(sex)) outfit.SwitchSex();
        OwnOutfit::Instance().PutOn(outfit);
        for (std::int32_t machine = 1; machine <= 4; ++machine) {
            SCOPED_TRACE(testing::Message() << "machine " << machine << ", sex " << sex);
            Tap("gachaList/" + std::to_string(machine - 1));
            Tap("tipsBtn");
            EggChances written{}, drawn{};
            WithAnn([&](Player& ann) {
                Gate::Server::Lobby& lobby = ann.Lobby();
                const auto colourOf = [&](std::int32_t item) {
                    return static_cast<std::size_t>(lobby.Tables().GetItemDetail(item)->Quality);
                };
                const auto pool = lobby.Tables().TryGetGachaTemplate(machine);
                const std::int32_t drop = sex == 0 ? pool->DropBag0 : pool->DropBag1;
                const auto& rows = *lobby.Tables().TryGetDropList(drop)->DropList;
                const int all = std::accumulate(rows.power->begin(), rows.power->end(), 0);
                for (int i = 0; i < rows.id->Count(); ++i)
                    written.at(colourOf((*rows.id)[i])) += 100.0 * (*rows.power)[i] / all;
                lobby.Random = Varnis::Random(41);
                for (int i = 0; i < 10'000; ++i)
                    for (const auto& [item, count] : Gate::Server::Rewards::Draw(lobby, drop, sex))
                        drawn.at(colourOf(item)) += 0.01;
            });
            for (std::size_t colour = 1; colour < written.size(); ++colour) {
                const double told =
                    std::stod(player->Find("GachaTips/row" + std::to_string(colour) + "/chance")->Text());
                EXPECT_NEAR(told, written.at(colour), 0.05) << colour;
                EXPECT_NEAR(told, drawn.at(colour), 1.5) << colour;
            }
            Tap("GachaTips/bg/closeDialogBtn");
        }
    }
}

TEST_F(GachaTest, ALostConnectionTakesNothingForNothing) {
    Give(kDiamonds, 1000);
    for (const bool hasHeard : {false, true}) {
        SCOPED_TRACE(hasHeard);
        Open();
        const std::int64_t diamonds = OwnedOnServer(kDiamonds), clothes = Clothes();
        Tap("oneBtn");
        Until([&] { return CanTap("bg/rightButton"); });
        home.Server().Change([&](auto& rules) { rules.Faults.NoAnswers = hasHeard; });
        if (!hasHeard) home.Server().Cut();
        TryTap("bg/rightButton");
        if (hasHeard) {
            Until([&] { return Clothes() > clothes; });
            home.Server().Change([](auto& rules) { rules.Faults.NoAnswers = false; });
            home.Server().Cut();
        }
        ComeBack();
        Until([&] { return CanTap("oneBtn"); });
        EXPECT_EQ(Owned(kDiamonds), OwnedOnServer(kDiamonds)) << "she sees what she has left";
        EXPECT_EQ(Clothes(), clothes + hasHeard);
        EXPECT_EQ(OwnedOnServer(kDiamonds) < diamonds, hasHeard);
        UIManager::Instance().CloseAll(true);
    }
}

TEST_F(GachaTest, WhoeverClosesItSeesNoOldEggs) {
    Give(kTickets, 100);
    for (const bool isOpening : {false, true}) {
        Open();
        Tap("tenBtn");
        const auto first = player->Find("gachaReward/ball0").As<Kui::Component>()->Controller("showItem");
        Until([&] { return ShowsEggs() && (!isOpening || first->Selected() == 1); });
        UIManager::Instance().CloseAll(true);  // as a match does
        Open();
        for (int i = 0; i < 300; ++i) Frame();
        EXPECT_FALSE(ShowsEggs());
        EXPECT_TRUE(CanTap("tenBtn"));
        UIManager::Instance().CloseAll(true);
    }
}

TEST_F(GachaTest, TellsHowManyEggsAreLeftToday) {
    WithAnn([](Player& ann) {
        const auto machine = Varnis::MakeRef<Kavra::Data::Info::GachaInfo>();
        machine->Id = 1;
        machine->LeftGachaCount = 41;  // of 50 a day
        machine->GachaTime = ann.Lobby().Clock.Seconds();
        ann.Get<Kavra::Data::Info::QuenGachaInfo>().GachaInfoList->Add(machine);
    });
    Open();
    Tap("tenBtn");
    Until([] { return ShowsTip("Only 9 left today."); });
}

TEST_F(GachaTest, BadEggsAreLeftOut) {
    DrawnItems drawn;
    for (const std::int32_t id : {103004, 987654, 104009}) {
        drawn.Add(Varnis::MakeRef<Kavra::Data::Rows::Item>());
        drawn[drawn.Count() - 1]->id = id;
    }
    const std::vector<Egg> eggs = EggsOf(drawn);
    ASSERT_EQ(eggs.size(), 2u);
    EXPECT_EQ(eggs[0].Colour, EggColour::Green);
    EXPECT_EQ(eggs[1].Colour, EggColour::Gold);
}

}  // namespace
}  // namespace Quen
