#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "base/events/Listener.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"
#include "tests/client/modules/EveryCall.h"

namespace Kavra::Client {

using Data::Info::GameMode;
using Data::Info::PlayerNumMode;

// Notes which of these events a client raises, in their order.
template <std::int32_t... Ids>
class Heard : public Varnis::ListenerOwner {
public:
    explicit Heard(KavraClient& client) { (client.Register<&Heard::Hear<Ids>>(Ids, this), ...); }

    std::int64_t Count(std::int32_t id) const { return std::ranges::count(Events, id); }
    std::vector<std::int32_t> Events;

private:
    template <std::int32_t Id>
    void Hear() {
        Events.push_back(Id);
    }
};

// Players on their way into a race.
class MatchFixture : public LobbyFixture {
protected:
    using LobbyFixture::LobbyFixture;

    static constexpr std::int32_t Race = 1;
    static constexpr std::int32_t Curling = 2;

    static void Choose(KavraClient& client, GameMode mode) { client.GameDataModule->GameMode = mode; }
    static const Varnis::Ref<Data::Info::GameMatchRoomData>& RoomOf(const KavraClient& client) {
        return client.GameDataModule->GameMatchRoom;
    }
    static int MembersOf(const KavraClient& client) {
        return RoomOf(client) == nullptr ? 0 : RoomOf(client)->GameMembers->Count();
    }
    void Wait(double seconds) { server_.Advance(Varnis::TimeSpan::FromSeconds(seconds)); }

    // Brings players who are alone into one room of 32. The first one creates the battle.
    void BeginRace(const std::vector<KavraClient*>& clients) {
        for (KavraClient* const client : clients)
            ASSERT_TRUE(Result(client->GameMatchModule->StartSingleMatch(Race)));
        Wait(10);
        Until([&] { return MembersOf(*clients[0]) == 32; });
        ASSERT_TRUE(Result(clients[0]->GameMatchModule->CreateDetsimRoomSuccess()));
    }
};

}  // namespace Kavra::Client
