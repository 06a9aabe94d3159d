#include "client/modules/ClubModule.h"
#include "client/modules/FriendModule.h"
#include "gate/server/ClubBook.schema.h"
#include "gate/server/MailBox.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

class KeptLobbyThreads : public LobbyFixture {
protected:
    static std::filesystem::path File() {
        static const TempFolder folder;
        return folder / "players.json";
    }
    static LocalServer::Settings WithFile() {
        LocalServer::Settings settings = Settings();
        settings.Players = std::make_shared<Gate::Server::Players>(File());
        return settings;
    }

    KeptLobbyThreads() : LobbyFixture(WithFile()) {}
};

TEST_F(KeptLobbyThreads, WhatPlayersDoIsKeptWhileTheServerRuns) {
    KavraClient& ann = Join("ann");
    const Text id = ann.CharacterModule->GetRoleId();
    EXPECT_TRUE(Result(ann.CharacterModule->ChangeSignRequest("Hop!")));
    Until([&] {
        const Gate::Server::Players kept(File());
        const Gate::Server::Player* const player = kept.Find(id);
        return player != nullptr && player->Role->role_sign == "Hop!";
    });
}

// Half of a character is no JSON for others, and one such text would cost all players everything.
TEST_F(KeptLobbyThreads, NoTextOfAPlayerSpoilsTheFile) {
    KavraClient& ann = Join("ann");
    for (const std::string& text : {std::string("\xED\xA0\x80"), std::string("\xED\xA0\xBD\xED\xB8\x80"),
                                    std::string("a\0\"", 3), std::string("\xFF\\")}) {
        EXPECT_TRUE(Result(ann.CharacterModule->ChangeSignRequest(text)));
        server_.WithPlayers([&](Gate::Server::Players& players) {
            players.Save();
            EXPECT_EQ(Gate::Server::Players(File()).All().size(), players.All().size())
                << testing::PrintToString(text);
        });
    }
}

// With all that is in them: letters have any content, and a club belongs to nobody's role.
TEST_F(KeptLobbyThreads, MailsAndClubsAreReadAgain) {
    KavraClient& ann = Join("ann");
    KavraClient& bea = Join("bea");
    const Text id = ann.CharacterModule->GetRoleId();
    Give(ann, 2, 1000);
    Result(ann.ClubModule->CreateClubRequest("Toads", 1, 1, 201, 101, "安徽"));
    EXPECT_EQ(Result(bea.FriendModule->AddFriend(id)), 200);
    Until([&] {
        const Gate::Server::Players kept(File());
        const Gate::Server::Player* const player = kept.Find(id);
        if (player == nullptr || player->Role->club_uuid.IsNullOrEmpty()) return false;
        const auto mails = player->Get<Gate::Server::MailBox>().Mails->Values();
        const auto club = kept.Get<Gate::Server::ClubBook>().Clubs->Get(player->Role->club_uuid);
        if (mails.Count() < 2) return false;
        const auto letter = (*mails.begin())->content.Cast<MessageDataEx>()->annex.Cast<MailAnnexData>();
        const auto application = (*std::next(mails.begin()))->content.Cast<MailAnnexFriendApplyData>();
        EXPECT_EQ((*letter->AnnexList)[0]->num, 500);
        EXPECT_EQ(application->FriendInfo->RoleId, bea.CharacterModule->GetRoleId());
        EXPECT_EQ(club->Data->MemberData->Get(id)->Power, ClubPositions::Leader);
        return true;
    });
}

}  // namespace
}  // namespace Kavra::Client
