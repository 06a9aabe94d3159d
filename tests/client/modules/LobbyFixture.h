#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "client/modules/CharacterModule.h"
#include "client/modules/LoginModule.h"
#include "gate/server/Goods.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/ClientFixture.h"
#include "tests/framework/core/threading/StepUntil.h"

namespace Kavra::Client {

// A day in the lobby: any number of players and the server, over real sockets, by the tables of the game. The
// server's clock stands on a Wednesday at noon, in UTC+8, and only Advance moves it.
//
//     EXPECT_TRUE(Result(Join("ann").CharacterModule->ChangeSignRequest("Hop!")))
class LobbyFixture : public ClientFixture {
protected:
    static constexpr const char* Languages = "data/templates/templates_lua/lang";
    static const std::shared_ptr<const Data::GameDataManager>& Tables() {
        static const auto& tables =
            *new std::shared_ptr<const Data::GameDataManager>(std::make_shared<Data::GameDataManager>(
                Varnis::MakeRef<Gen::Client::Serializer>(), "data", false));
        return tables;
    }
    // With a file, the server has the players in it.
    static LobbyServer::Settings Settings(const std::filesystem::path& players = {}) {
        static const auto& texts =
            *new auto(Varnis::LanguageManager::LoadLanguages(Languages, "lang.properties"));
        LobbyServer::Settings settings;
        settings.Lobby = {.Tables = Tables(), .Texts = texts, .StandsAt = Varnis::DateTime(2024, 5, 15, 4)};
        if (!players.empty()) settings.Players = std::make_shared<Gate::Server::Players>(players);
        return settings;
    }

    explicit LobbyFixture(LobbyServer::Settings settings = Settings()) : ClientFixture(std::move(settings)) {
        Config::DataRootDir = "data";
        Config::LanguageRootDir = Languages;
        if (manager_ == nullptr)
            manager_ = std::make_unique<KavraClientManager>("en");
        else
            manager_->ServerList->LoadServerList(Config::ServerListUrl);
        Data::GameDataManager::SetLangManager(manager_->Language->GetLanguage("en"));
    }
    ~LobbyFixture() override {
        for (const auto& client : clients_) client->Dispose();
    }

    // Logs a player in and enters the game with his role, a new one of the same name if he has none.
    KavraClient& Join(const char* name) {
        clients_.push_back(manager_->CreateClient());
        Enter(*clients_.back(), name);
        return *clients_.back();
    }
    void Enter(KavraClient& client, const char* name) {
        client.LoginModule->AccountID = name;
        ASSERT_TRUE(Result(client.LoginModule->Connect()));
        Modules::CharacterModule& character = *client.CharacterModule;
        ASSERT_TRUE(Result(character.C2S_GetCharacterRequest()));
        if (character.CharacterList->Count() == 0)
            ASSERT_TRUE(Result(character.C2S_CreateCharacterRequest(name, nullptr)).IsSuccess());
        Result(character.C2S_CharacterEnterGameRequest((*character.CharacterList->Keys().begin()), ""));
        ASSERT_NE(character.RoleInfo, nullptr);
    }

    // Ends all clients. Those that are made from now on find this server.
    void GoTo(const LobbyServer& server) {
        for (const auto& client : clients_) client->Dispose();
        clients_.clear();
        List(server);
        manager_->ServerList->LoadServerList(Config::ServerListUrl);
    }

    // Steps all clients until the task has ended, and returns its result.
    template <class T>
    T Result(Varnis::Task<T> task) {
        Until([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    // Waits until the server has noticed that a client is gone.
    void WaitForLoss(KavraClient& client) {
        bool isThere = true;
        Until([&] {
            WithPlayer(client, [&](Gate::Server::Player& player) { isThere = player.IsInGame(); });
            return !isThere;
        });
    }

    // Steps all clients until the condition holds. What one player does, others see a little later.
    template <class Condition>
    void Until(Condition condition) {
        Varnis::StepUntil(condition, [&] {
            for (const auto& client : clients_) client->Update(1);
        });
    }

    // Tells the server that the round of a player is over, as a match would, since no match is computed here.
    void HasPlayed(const KavraClient& client, int round, std::int32_t rank, bool isThrough = true) {
        WithPlayer(client, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::RoundPlayed>()(player,
                                                           Gate::Server::RoundPlayed{round, rank, isThrough});
        });
    }

    // Runs `action` on the server's thread, with the server's side of the player. For what a test needs to
    // begin with.
    void WithPlayer(const KavraClient& client, const std::function<void(Gate::Server::Player&)>& action) {
        server_.WithPlayers([&](Gate::Server::Players& players) {
            action(*players.Find(client.CharacterModule->GetRoleId()));
        });
    }
    void Give(const KavraClient& client, std::int32_t item, std::int64_t count) {
        WithPlayer(client, [&](Gate::Server::Player& player) {
            Gate::Server::Bags::Give(player, {item, count}, Data::ItemSourceEnum::GM);
        });
    }

    // How many letters a player has that were written for a row of the sheet Mail, and what they bring.
    int Letters(const KavraClient& client, std::int32_t row) {
        int count = 0;
        WithPlayer(client, [&](const Gate::Server::Player& player) {
            for (const auto& mail : player.Look<Gate::Server::MailBox>().Mails->Values())
                count += mail->alias == std::to_string(row) ? 1 : 0;
        });
        return count;
    }
    Gate::Server::Goods InLetters(const KavraClient& client, std::int32_t row) {
        Gate::Server::Goods all;
        WithPlayer(client, [&](const Gate::Server::Player& player) {
            for (const auto& mail : player.Look<Gate::Server::MailBox>().Mails->Values()) {
                if (mail->alias != std::to_string(row)) continue;
                const auto content = mail->content.Cast<Data::Info::MessageDataEx>();
                for (const auto& stack : *content->annex.Cast<Data::Info::MailAnnexData>()->AnnexList)
                    all.Add(stack->template_id, stack->num);
            }
        });
        return all;
    }

    std::vector<Varnis::Ref<KavraClient>> clients_;
};

}  // namespace Kavra::Client
