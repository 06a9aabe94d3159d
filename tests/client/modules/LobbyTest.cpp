#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;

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

}  // namespace
}  // namespace Kavra::Client
