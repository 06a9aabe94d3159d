#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <utility>

#include "client/modules/EventModule.h"
#include "gate/client/GateClient.h"

namespace Kavra::Client {

namespace Modules {
class AchievementModule;
class ActivityModule;
class AvatarModule;
class BagModule;
class BattleModule;
class CharacterModule;
class ChatModule;
class ClubModule;
class FightAudioModule;
class FriendModule;
class GachaModule;
class GameDataModule;
class GameMatchModule;
class GameTeamModule;
class GuideModule;
class InviteModule;
class LoginModule;
class MailModule;
class MatchModule;
class PlayerModule;
class PrixGameModule;
class RaceModule;
class RankModule;
class RedPointModule;
class SimulationTrainModule;
class SkillModule;
class StoreModule;
class StoryModeModule;
class TaskModule;
class TeamModule;
}  // namespace Modules

// The game as the client sees it: its connection to the servers, and a module for each of their services.
// Screens find everything here:
//
//     const bool isIn = co_await client.LoginModule->Connect();
//
// KavraClientManager makes it. See GateClient for the rest.
class KavraClient : public Gate::Client::GateClient, public std::enable_shared_from_this<KavraClient> {
public:
    KavraClient();

    // The modules are made in this order, once. A module must not use later ones in its constructor: they are
    // still null.
    Varnis::Ref<Modules::EventModule> EventModule;
    Varnis::Ref<Modules::LoginModule> LoginModule;
    Varnis::Ref<Modules::MailModule> MailModule;
    Varnis::Ref<Modules::CharacterModule> CharacterModule;
    Varnis::Ref<Modules::AvatarModule> AvatarModule;
    Varnis::Ref<Modules::BagModule> BagModule;
    Varnis::Ref<Modules::StoreModule> StoreModule;
    Varnis::Ref<Modules::BattleModule> BattleModule;
    Varnis::Ref<Modules::ClubModule> ClubModule;
    Varnis::Ref<Modules::RankModule> RankModule;
    Varnis::Ref<Modules::TeamModule> TeamModule;
    Varnis::Ref<Modules::GameTeamModule> GameTeamModule;
    Varnis::Ref<Modules::MatchModule> MatchModule;
    Varnis::Ref<Modules::RaceModule> RaceModule;
    Varnis::Ref<Modules::GachaModule> GachaModule;
    Varnis::Ref<Modules::ActivityModule> ActivityModule;
    Varnis::Ref<Modules::TaskModule> TaskModule;
    Varnis::Ref<Modules::AchievementModule> AchievementModule;
    Varnis::Ref<Modules::ChatModule> ChatModule;
    Varnis::Ref<Modules::InviteModule> InviteModule;
    Varnis::Ref<Modules::PlayerModule> PlayerModule;
    Varnis::Ref<Modules::FriendModule> FriendModule;
    Varnis::Ref<Modules::RedPointModule> RedPointModule;
    Varnis::Ref<Modules::SkillModule> SkillModule;
    Varnis::Ref<Modules::StoryModeModule> StoryModeModule;
    Varnis::Ref<Modules::SimulationTrainModule> SimulationTrainModule;
    Varnis::Ref<Modules::GameDataModule> GameDataModule;
    Varnis::Ref<Modules::GameMatchModule> GameMatchModule;
    Varnis::Ref<Modules::GuideModule> GuideModule;
    Varnis::Ref<Modules::PrixGameModule> PrixGameModule;
    Varnis::Ref<Modules::FightAudioModule> FightAudioModule;

    // ---- Events, see EventModule

    // These do not wait for the listeners.
    void Fire(std::int32_t eventID);
    void Fire(std::int32_t eventID, Modules::EventModule::Args args);
    // Returns a task that waits for the listeners.
    template <std::derived_from<Modules::EventArgs> T>
    Varnis::Task<> Fire(std::int32_t eventID, Varnis::Ref<T> args) {
        return EventModule->Fire(eventID, std::move(args));
    }

    template <class Listener>
    void Register(std::int32_t eventId, Listener listener) {
        EventModule->Register(eventId, std::move(listener));
    }
    template <class Listener>
    void UnRegister(std::int32_t eventId, const Listener& listener) {
        EventModule->UnRegister(eventId, listener);
    }
    // For a method of a ListenerOwner.
    template <auto Method, class Owner>
    void Register(std::int32_t eventId, Owner* owner) {
        Register(eventId, Modules::EventModule::Handle::ListenerOf<Method>(owner));
    }
    template <auto Method, class Owner>
    void UnRegister(std::int32_t eventId, Owner* owner) {
        UnRegister(eventId, Modules::EventModule::Handle::ListenerOf<Method>(owner));
    }

protected:
    void OnInitModules() override;

private:
    template <class M>
    void Make(Varnis::Ref<M>& module) {
        module = AddModule(Varnis::MakeRef<M>(*this));
    }
};

}  // namespace Kavra::Client
