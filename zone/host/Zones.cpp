/*
 * Builds a zone for each scene and ties the zones to the lobby, the services and the clock. Bytes
 * from a player pass through Hear and the codec to Zone::Act; news takes the way back through the
 * function that Enter hands to the zone. Who is where is not stored here: Of asks the zones
 * themselves, so a player counts as present as long as his unit exists.
 */
#include "zone/host/Zones.h"

#include <utility>

#include "framework/core/collections/ArrayOf.h"
#include "framework/core/log/LoggerFactory.h"
#include "gate/server/News.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "zone/data/ZoneDataFactory.h"

namespace Varnis::Game3D::Host {

using namespace Gate::Server;
using namespace Gate::Data::Protocol;
using Orbel::Data::ZoneDataFactory;

void Zones::Open(Services& services, const std::string& dataRoot, const Zone::Settings& settings) {
    settings_ = settings;
    root_ = ZoneDataFactory::Factory().CreateEditorTemplates(dataRoot, false);
    root_->LoadAllTemplates();
    codec_ = std::make_unique<Orbel::Data::BattleCodec>(root_->Templates(), true);
    for (const std::int32_t scene : root_->ListScenes()) {
        auto zone = std::make_unique<Zone>(*root_, scene, "zone " + std::to_string(scene), settings);
        // The target is looked up when the player travels, so a way may lead to a scene whose zone
        // is made later in this loop. All checks come before Leave, which takes the player out: if
        // one fails, he stays where he is. The pointer `from` stays valid when the unique_ptr
        // moves into the map.
        zone->OnTransport = [this, from = zone.get()](const Text& uuid, std::int32_t to, const Text& at) {
            const auto next = zones_.find(to);
            Player* const player = lobby_.Players.Find(uuid);
            if (next == zones_.end() || player == nullptr || !player->IsInGame()) return;
            Zone::Visitor visitor = *from->Leave(uuid);
            visitor.At = at;
            Enter(*player, *next->second, std::move(visitor));
        };
        zones_[scene] = std::move(zone);
    }

    services.Hear([this](Player& player, const Ref<ClientBattleAction>& action) {
        try {
            if (action->c2s_battleAction != nullptr) Hear(player, action->c2s_battleAction->AsSpan());
        } catch (const std::exception& error) {
            // A correct client never sends this. Only this player is cut off.
            Log::LoggerFactory::GetLogger("Zones")->Warn("A player's action is none: " +
                                                         std::string(error.what()));
            player.Cut();
        }
    });
    lobby_.On<EnteredGame>().Add([this](Player& player, const EnteredGame&) {
        Zone* const zone = Of(player.Id());
        // New players alternate between the forces 1 and 2: arrived_ 0 gives 1, 1 gives 2, 2 gives
        // 1 again. One who still has a unit returns to its zone, keeps that unit and does not
        // advance the count.
        const auto force = static_cast<std::uint8_t>(zone == nullptr ? 1 + arrived_++ % 2 : 0);
        Enter(player, zone != nullptr ? *zone : *zones_.begin()->second,
              {.Uuid = player.Id(), .Name = player.Role->name, .Force = force});
    });
    // The unit stays in its zone, which is how EnteredGame finds the player's place again. Only
    // Gone removes it.
    lobby_.On<LeftGame>().Add([this](Player& player, const LeftGame&) {
        if (Zone* const zone = Of(player.Id())) zone->LoseConnection(player.Id());
    });
    lobby_.On<Gone>().Add([this](Player& player, const Gone&) {
        if (Zone* const zone = Of(player.Id())) zone->Leave(player.Id());
    });
    lobby_.Clock.Every(TimeSpan::FromMilliseconds(settings_.UpdateMS), [this] {
        // Zones advance by the configured length, not by measured time.
        for (const auto& [scene, zone] : zones_) zone->Update(settings_.UpdateMS);
    });
}

Zone* Zones::Of(const Text& player) const {
    for (const auto& [scene, zone] : zones_)
        if (zone->PlayerUnit(player) != nullptr) return zone.get();
    return nullptr;
}

void Zones::Enter(Player& player, Zone& zone, Zone::Visitor visitor) {
    const auto notify = MakeRef<ClientEnterZoneNotify>();
    notify->s2c_ZoneUUID = zone.Uuid();
    notify->s2c_ZoneTemplateID = zone.Scene().ID;
    notify->s2c_RoleDisplayName = visitor.Name;
    notify->s2c_ZoneUpdateIntervalMS = settings_.UpdateMS;
    // Pushed before the zone gets the player, so the client knows the zone before its first batch.
    player.Push(notify);
    // The player may be deleted later, and is looked up for each batch.
    zone.Enter(std::move(visitor), [this, id = player.Id()](const Ref<Messages::PackNotify>& news) {
        const Player* const player = lobby_.Players.Find(id);
        if (player == nullptr) return;
        std::vector<std::uint8_t> bytes;
        codec_->doEncode(news, bytes);
        const auto event = MakeRef<ClientBattleEvent>();
        event->s2c_battleEvent = ArrayOf(bytes);
        player->Push(event);
    });
}

void Zones::Hear(Player& player, std::span<const std::uint8_t> bytes) {
    Ref<Object> message;
    Zone* const zone = Of(player.Id());
    // Decoding comes first, so unreadable bytes raise an error even if the player is in no zone. A
    // null message is ignored.
    if (!codec_->doDecode(bytes, message) || zone == nullptr) return;
    if (const auto pack = message.As<Messages::PackAction>()) {
        for (const Ref<Messages::BattleAction>& action : *pack->actions)
            if (action != nullptr) zone->Act(player.Id(), *action);
    } else {
        // Another class of message raises an error here, which the handler in Open answers by
        // cutting the player off.
        zone->Act(player.Id(), *message.Cast<Messages::BattleAction>());
    }
}

}  // namespace Varnis::Game3D::Host
