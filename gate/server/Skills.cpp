#include "gate/server/Skills.h"

#include "client/rounds/Rounds.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "tables/sheets/GameDataManager.h"

using Kavra::Data::GameDataManager;

namespace Gate::Server::Skills {

State StateOf(const Player& player, std::int32_t id) {
    return static_cast<State>(Flags::Get(player, GameDataManager::GetSkillFlagKey(id)));
}

Simulation::PlayerSkill InRace(const Player& player) {
    Ref<Kavra::Data::Table::Data::Skill> active;
    float change = 0;
    for (const auto& [id, skill] : player.Lobby().Tables().SkillTemplates) {
        if (StateOf(player, id) != kWorks) continue;
        if (skill->Type == kShorterWait) change += skill->Additional;
        if (skill->Type == kActive && active == nullptr) active = skill;
    }
    return active != nullptr ? Kavra::Rounds::MakeSkill(*active, change) : Simulation::PlayerSkill();
}

}  // namespace Gate::Server::Skills
