#include "gate/server/Skills.h"

#include "client/rounds/Rounds.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/KnownNumbers.h"

using Kavra::Data::GameDataManager;
namespace SkillStates = Kavra::Data::SkillStates;
namespace SkillTypes = Kavra::Data::SkillTypes;

namespace Gate::Server::Skills {

std::int32_t StateOf(const Player& player, std::int32_t id) {
    return Flags::Get(player, GameDataManager::GetSkillFlagKey(id));
}

Simulation::PlayerSkill InRace(const Player& player) {
    Ref<Kavra::Data::Table::Data::Skill> active;
    float change = 0;
    for (const auto& [id, skill] : player.Lobby().Tables().SkillTemplates) {
        if (StateOf(player, id) != SkillStates::kWorks) continue;
        if (skill->Type == SkillTypes::kShorterWait) change += skill->Additional;
        if (skill->Type == SkillTypes::kActive && active == nullptr) active = skill;
    }
    return active != nullptr ? Kavra::Rounds::MakeSkill(*active, change) : Simulation::PlayerSkill();
}

}  // namespace Gate::Server::Skills
