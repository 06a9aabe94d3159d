#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "gate/server/Services.h"
#include "zone/host/Zone.h"
#include "zone/messages/BattleCodec.h"

namespace Varnis::Game3D::Host {

// All zones of a game server. Players who enter the game arrive in the first scene, and reach the others
// through gates. A player who loses the connection keeps the place for a minute.
//
// The zones have a data root of their own. Only the server's thread uses them.
class Zones {
public:
    explicit Zones(Gate::Server::Lobby& lobby) : lobby_(lobby) {}

    // Makes a zone for each scene of the data root in this folder. Raises an error if something cannot be
    // loaded.
    void Open(Gate::Server::Services& services, const std::string& dataRoot, const Zone::Settings& settings);

    // All zones, by the ids of their scenes.
    const std::map<std::int32_t, std::unique_ptr<Zone>>& All() const { return zones_; }
    // Null if the player is in no zone.
    Zone* Of(const Text& player) const;

private:
    void Enter(Gate::Server::Player& player, Zone& zone, Zone::Visitor visitor);
    void Hear(Gate::Server::Player& player, std::span<const std::uint8_t> bytes);

    Gate::Server::Lobby& lobby_;
    Zone::Settings settings_;
    Ref<Orbel::Data::ZoneEditor::EditorTemplates> root_;
    std::unique_ptr<Orbel::Data::BattleCodec> codec_;
    std::map<std::int32_t, std::unique_ptr<Zone>> zones_;
    int arrived_ = 0;
};

}  // namespace Varnis::Game3D::Host
