#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "gate/server/Services.h"
#include "zone/host/Zone.h"
#include "zone/messages/BattleCodec.h"

namespace Varnis::Game3D::Host {

// All zones of a game server. Whoever enters the game arrives in the first scene, and goes on to others
// through their gates. Who loses his connection keeps his place for a minute.
//
// They have a data root of their own, and belong to the server's thread.
class Zones {
public:
    explicit Zones(Gate::Server::Lobby& lobby) : lobby_(lobby) {}

    // With a zone for each scene of the data root in that folder. What cannot be loaded raises an error.
    void Open(Gate::Server::Services& services, const std::string& dataRoot, const Zone::Settings& settings);

    // By the ids of their scenes.
    const std::map<std::int32_t, std::unique_ptr<Zone>>& All() const { return zones_; }
    // Null for somebody who is in none.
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
