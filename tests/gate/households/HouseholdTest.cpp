#include <algorithm>
#include <gtest/gtest.h>
#include <set>

#include "framework/io/stream/MemoryOutputStream.h"
#include "gate/households/Household.h"
#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "gate/server/Goods.h"
#include "gate/server/LobbyServer.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/task/Tasks.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {
namespace {

class HouseholdTest : public testing::TestWithParam<Household> {
protected:
    static LobbyServer::Settings Settings() {
        LobbyServer::Settings settings;
        settings.Lobby = {
            .Tables = std::make_shared<Kavra::Data::GameDataManager>(
                MakeRef<Kavra::Gen::Client::Serializer>(), "data", false),
            .Texts = LanguageManager::LoadLanguages("data/templates/templates_lua/lang", "lang.properties"),
            .StandsAt = DateTime(2024, 5, 15, 4)};
        return settings;
    }

    // What the player would lose if the server took something for outdated, or for more than allowed.
    static std::vector<std::int64_t> Belongings(const Player& player) {
        std::vector<std::int64_t> all = {player.Role->Level, Bags::Count(player, 2),
                                         player.Look<MailBox>().Mails->Count(),
                                         player.Look<Kavra::Data::Proto::QuenRaceInfo>().RaceList->Count(),
                                         static_cast<std::int64_t>(Clubs::Of(player)->Data->WeekScore)};
        for (const Ref<TaskInfo>& task : player.Look<QuestData>().TaskInfo->Values())
            all.push_back(static_cast<std::int64_t>(task->status));
        return all;
    }
};

TEST_P(HouseholdTest, KeepsToTheRulesOfTheLobbyAndLosesNothingAtTheLogin) {
    LobbyServer server(Settings());
    server.WithPlayers([](Players& players) {
        Lobby& lobby = players.Lobby();
        Player& player = players.AddRole(players.GetOrAdd("ann"), "Ann", 0);
        lobby.On<RoleBegan>()(player, RoleBegan{});
        Furnish(player, GetParam());

        std::set<Text> names;
        for (const Player* const one : players.All()) {
            EXPECT_TRUE(Players::IsName(one->Role->name)) << one->Role->name.Str();
            EXPECT_TRUE(names.insert(one->Role->name).second) << one->Role->name.Str();
        }
        const auto friends = Friends::Of(player);
        for (const Friends::Application& one : Friends::ApplicationsTo(player))
            EXPECT_EQ(std::ranges::count(friends, one.From), 0) << one.From->Role->name.Str();
        EXPECT_LE(friends.size(), Friend::MAX_FRIEND_COUNT);
        EXPECT_LE(Friends::ApplicationsTo(player).size(), Friend::MAX_APPLY_COUNT);
        for (const auto& club : Clubs::All(lobby))
            EXPECT_LE(club->Data->Member->Count(),
                      lobby.Tables().GetClubByLevel(club->Data->Level)->max_member)
                << club->Data->Name.Str();

        const auto before = Belongings(player);
        lobby.On<EnteredGame>()(player, EnteredGame{});
        EXPECT_EQ(Belongings(player), before);
    });
}

// A list of friends is sent again whenever a friend comes or goes, so it has to be short.
TEST_P(HouseholdTest, AListOfFriendsTellsOnlyWhatCardsShow) {
    LobbyServer server(Settings());
    server.WithPlayers([](Players& players) {
        Player& player = players.AddRole(players.GetOrAdd("ann"), "Ann", 0);
        players.Lobby().On<RoleBegan>()(player, RoleBegan{});
        Furnish(player, GetParam());
        const auto friends = Friends::Of(player);
        IO::MemoryOutputStream output(MakeRef<Kavra::Gen::Client::Serializer>());
        for (const Player* const one : friends) output.PutObj(Friends::Describe(*one));
        const auto bytes = output.Buffer()->ToArray();
        const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        EXPECT_LT(bytes.size() / friends.size(), 450);
        EXPECT_EQ(text.find(friends[0]->Role->account_uuid.View()), std::string_view::npos);
    });
}

INSTANTIATE_TEST_SUITE_P(All, HouseholdTest, testing::Values(Household::Usual, Household::Full));

}  // namespace
}  // namespace Gate::Server
