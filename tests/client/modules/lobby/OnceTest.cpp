#include <map>

#include "client/modules/MailModule.h"
#include "client/modules/PlayerModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Quests.h"
#include "gate/server/Rewards.h"
#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Goods;
using Gate::Server::Player;
using Owned = std::map<std::int32_t, std::int64_t>;

// A reward that can be taken once, by a player who has what it needs.
struct Reward {
    const char* Name;
    Goods Needs;
    Goods Price;
    std::vector<Goods> Prizes;  // one of them comes
    Task<> (*Take)(KavraClient& client);
};

Task<> TakeTask(KavraClient& client) {
    co_await client.TaskModule->ClaimRewards(ArrayOf({2001}));
}
Task<> TakeGift(KavraClient& client) {
    co_await client.TaskModule->ClaimWeekPointGift(7001);
}
Task<> TurnWheel(KavraClient& client) {
    co_await client.TaskModule->ClaimDailyTurn(7101);
}
Task<> RedeemCode(KavraClient& client) {
    co_await client.PlayerModule->CDKeyReq("HOPHOP");
}

// Each new player has a letter.
Task<> FindLetter(KavraClient& client) {
    if (client.MailModule->Mails->Count() == 0) co_await client.MailModule->QueryMails(0);
}
// Takes the letter by itself and together with all others, at the same time.
Task<> TakeLetter(KavraClient& client) {
    co_await FindLetter(client);
    const Task<> alone = client.MailModule->ReadMail(*client.MailModule->Mails->Keys().begin());
    co_await client.MailModule->ReadAllMail();
    co_await alone;
}

// Whatever happens on the way, a player gets a reward once, and no more than the tables say.
class OnceThreads : public LobbyFixture {
protected:
    static std::filesystem::path File() {
        static const TempFolder folder;
        return folder / "players.json";
    }
    // The server begins in the middle of a second, as real ones do.
    static LobbyServer::Settings BegunBetweenSeconds() {
        std::filesystem::remove(File());
        LobbyServer::Settings settings = Settings(File());
        settings.Lobby.StandsAt += TimeSpan::FromMilliseconds(400);
        return settings;
    }
    OnceThreads() : LobbyFixture(BegunBetweenSeconds()) {
        const auto wheel = Tables()->TryGetDropList(7101)->DropList;
        for (int i = 0; i < wheel->id->Count(); ++i)
            rewards_[2].Prizes.emplace_back((*wheel->id)[i], (*wheel->num)[i]);
    }

    static Owned WithoutNothing(Owned owned) {
        std::erase_if(owned, [](const auto& entry) { return entry.second == 0; });
        return owned;
    }
    static Owned BagOf(const Player& player) {
        Owned owned{{Gate::Server::Bags::kExperience, player.Role->exp}};
        for (const auto& bag : player.Look<Bag>().Map->Values())
            for (const auto& stack : bag->Values()) owned[stack->template_id] += stack->num;
        return WithoutNothing(owned);
    }
    static Owned BagOf(LobbyServer& server, const Text& role) {
        Owned owned;
        server.WithPlayers([&](Gate::Server::Players& players) { owned = BagOf(*players.Find(role)); });
        return owned;
    }
    // How often the reward was given between the two: 0 or 1, and -1 for anything else.
    static int Times(const Reward& reward, const Owned& before, const Owned& after) {
        if (before == after) return 0;
        for (const Goods& prize : reward.Prizes) {
            Owned once = before;
            for (const auto& [item, count] : reward.Price) once[item] -= count;
            for (const auto& [item, count] : prize) once[item] += count;
            if (WithoutNothing(once) == after) return 1;
        }
        return -1;
    }

    KavraClient& JoinFor(const Reward& reward) {
        name_ = "ann" + std::to_string(++joined_);
        KavraClient& client = Join(name_.c_str());
        Result(FindLetter(client));
        WithPlayer(client, [&](Player& player) {
            Gate::Server::Bags::Give(player, reward.Needs, Data::ItemSourceEnum::GM);
        });
        return client;
    }
    void End(const Task<>& task) {
        Until([&] { return task.IsCompleted(); });
    }

    const Goods keys_{8, 20}, points_{6, 20};
    std::vector<Reward> rewards_ = {
        {"a task", {}, {}, {Goods(Tables()->TryGetQuenTask(2001)->Reward)}, TakeTask},
        {"a gift of the week", points_, {}, {Goods(2, 500)}, TakeGift},
        {"a turn of the wheel", keys_, keys_, {}, TurnWheel},
        {"a code", {}, {}, {Goods(2012, 1)}, RedeemCode},
        {"a letter", {}, {}, {Goods(2, 500)}, TakeLetter}};
    std::string name_;
    int joined_ = 0;
};

TEST_F(OnceThreads, WhateverHappensToTheConnection) {
    const auto answers = [&](bool are) {
        server_.Change([&](LobbyServer::Rules& rules) { rules.Faults.NoAnswers = !are; });
    };
    const struct {
        const char* Name;
        std::function<void(KavraClient&, const Reward&)> Happens;
    } cases[] = {
        {"two taps at once",
         [&](KavraClient& ann, const Reward& reward) {
             const Task<> first = reward.Take(ann), second = reward.Take(ann);
             End(first);
             End(second);
         }},
        {"two devices",
         [&](KavraClient& ann, const Reward& reward) {
             const Task<> first = reward.Take(ann);
             End(reward.Take(Join(name_.c_str())));
             End(first);
         }},
        {"cut before the server hears of it",
         [&](KavraClient& ann, const Reward& reward) {
             server_.Cut(name_);
             static_cast<void>(reward.Take(ann));
         }},
        {"only the answer is lost",
         [&](KavraClient& ann, const Reward& reward) {
             const Text role = ann.CharacterModule->GetRoleId();
             const Owned before = BagOf(server_, role);
             answers(false);
             const Task<> taken = reward.Take(ann);
             Until([&] { return BagOf(server_, role) != before; });
             server_.Cut(name_);
             End(taken);
             answers(true);
         }},
    };
    for (const auto& test : cases) {
        for (const Reward& reward : rewards_) {
            SCOPED_TRACE(std::string(test.Name) + ", " + reward.Name);
            KavraClient& ann = JoinFor(reward);
            const Text role = ann.CharacterModule->GetRoleId();
            const Owned before = BagOf(server_, role);
            test.Happens(ann, reward);
            EXPECT_GE(Times(reward, before, BagOf(server_, role)), 0);
            // The player tries once more, in whatever state the client is by now.
            KavraClient& again = Join(name_.c_str());
            End(reward.Take(again));
            EXPECT_EQ(Times(reward, before, BagOf(server_, role)), 1);
            GoTo(server_);
        }
    }
}

// The server is killed right after its answer, or when everything is in its file.
TEST_F(OnceThreads, WhenTheServerStartsAnew) {
    for (const bool isSaved : {false, true}) {
        for (const Reward& reward : rewards_) {
            SCOPED_TRACE(std::string(reward.Name) + (isSaved ? ", saved" : ""));
            const Text role = JoinFor(reward).CharacterModule->GetRoleId();
            const Owned before = BagOf(server_, role);
            const auto save = [&] {
                server_.WithPlayers([](Gate::Server::Players& players) { players.Save(); });
            };
            save();
            End(reward.Take(*clients_.back()));
            if (isSaved) save();
            const std::filesystem::path left = folder_ / ("left" + std::to_string(joined_));
            std::filesystem::copy_file(File(), left);

            LobbyServer next(Settings(left));
            const int times = Times(reward, before, BagOf(next, role));
            EXPECT_GE(times, isSaved ? 1 : 0);
            GoTo(next);
            End(reward.Take(Join(name_.c_str())));
            EXPECT_EQ(Times(reward, before, BagOf(next, role)), 1);
            GoTo(server_);
        }
    }
}

// Takes each reward as often as possible: from a second before midnight on, from midnight on, and from a
// second later on.
TEST_F(OnceThreads, AroundMidnight) {
    const DateTime wednesday(2024, 5, 15, 16), sunday(2024, 5, 19, 16);  // midnight in the east
    const struct {
        DateTime Midnight;
        std::vector<std::array<int, 3>> Times;  // of each reward, by when one begins to take it
    } nights[] = {{wednesday, {{2, 1, 1}, {1, 1, 1}, {1, 1, 1}, {1, 1, 1}, {1, 1, 1}}},
                  {sunday, {{2, 1, 1}, {1, 0, 0}, {1, 1, 1}, {1, 1, 1}, {1, 1, 1}}}};
    const auto goTo = [&](DateTime moment) {
        TimeSpan left;
        server_.WithPlayers(
            [&](Gate::Server::Players& players) { left = moment - players.Lobby().Clock.Now(); });
        server_.Advance(left);
    };
    for (const auto& night : nights) {
        goTo(night.Midnight - TimeSpan::FromMinutes(1));
        std::vector<std::array<KavraClient*, 3>> players;
        for (const Reward& reward : rewards_) {
            players.push_back({&JoinFor(reward), &JoinFor(reward), &JoinFor(reward)});
            if (reward.Take != TakeLetter) continue;
            // Rewards that are left at midnight would come by another letter.
            for (const KavraClient* const client : players.back())
                WithPlayer(*client, [](Gate::Server::Player& player) {
                    const auto& tasks = Tables()->TaskTemplate;
                    const std::vector<std::int32_t> all(tasks.Keys().begin(), tasks.Keys().end());
                    Gate::Server::Quests::TakeLeft(player, all);
                });
        }
        std::vector<std::array<int, 3>> times(rewards_.size());
        for (int second = 0; second < 3; ++second) {
            goTo(night.Midnight + TimeSpan::FromSeconds(second - 1));
            for (std::size_t i = 0; i < rewards_.size(); ++i) {
                for (int begins = 0; begins <= second; ++begins) {
                    KavraClient& ann = *players[i][begins];
                    const Text role = ann.CharacterModule->GetRoleId();
                    for (int tries = 0; tries < 2; ++tries) {
                        const Owned before = BagOf(server_, role);
                        End(rewards_[i].Take(ann));
                        times[i][begins] += Times(rewards_[i], before, BagOf(server_, role));
                    }
                }
            }
        }
        for (std::size_t i = 0; i < rewards_.size(); ++i)
            EXPECT_EQ(times[i], night.Times[i]) << rewards_[i].Name << ", " << night.Midnight.ToString();
    }
}

}  // namespace
}  // namespace Kavra::Client
