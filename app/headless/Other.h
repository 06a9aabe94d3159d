#pragma once

#include <optional>
#include <set>
#include <string>

#include "app/core/ChatMessages.h"
#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "app/game/HomeServer.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/LoginModule.h"
#include "framework/messaging/ChatClient.h"
#include "gate/client/GateClientManager.h"
#include "protocol/messages/ChatChannels.h"

namespace Quen {

// Another player in a lobby, without a screen. He can write messages.
class Other {
public:
    Other(HomeServer& home, const std::string& name)
        : Game(GameGlobal::Client() != nullptr ? Gate::Client::GateClientManager::Instance()
                                                     .CreateGateClient()
                                                     .As<GameGlobal::KavraClient>()
                                               : nullptr),
          Chat({.Entrance =
                    [this] {
                        return std::optional(Varnis::Messaging::ChatClient::Door{
                            Game->GameHost(), Game->GameSession().ConnectPort(), Game->SessionToken().Str()});
                    }}),
          name_(name) {
        home.GiveRole(name);
    }
    ~Other() { Game->Dispose(); }

    void Update() {
        Game->Update(1);
        Chat.Update();
    }
    Varnis::Task<> Enter() {
        Game->LoginModule->AccountID = name_;
        if (!co_await Game->LoginModule->Connect()) co_return;
        const auto character = Game->CharacterModule;
        co_await character->C2S_GetCharacterRequest();
        co_await character->C2S_CharacterEnterGameRequest(*character->CharacterList->Keys().begin(), "");
        Chat.Login(Id(), [this](const std::string&) {
            Chat.Join(Lobby, [this](const std::string& error) { IsThere = error.empty(); });
        });
    }
    std::string Id() const { return Game->CharacterModule->GetRoleId().Str(); }
    void Say(const std::string& text, Varnis::Messaging::ChatType type = Varnis::Messaging::ChatType::Room,
             const std::string& to = Lobby) {
        Chat.Send(type, to, text, [](auto&&...) {});
    }

    // The channel for everybody on the server of these tests.
    static inline const std::string Lobby = Kavra::Data::ChatChannels::OfLobby("1");
    const Varnis::Ref<GameGlobal::KavraClient> Game;
    Varnis::Messaging::ChatClient Chat;
    bool IsThere = false;

private:
    const std::string name_;
};

// Collects the channels whose messages have arrived. The history of a channel comes as soon as the player is
// in it.
class Arrivals : public Varnis::ListenerOwner {
public:
    Arrivals() {
        client_.Register<&Arrivals::OnChatChange>(Kavra::Client::EventConstants::OnChatChange, this);
    }
    std::set<std::string> Channels;

private:
    void OnChatChange(const Varnis::Ref<ChatEventArgs>& args) { Channels.insert(args->Channel); }

    ClientFollower client_;
};

}  // namespace Quen
