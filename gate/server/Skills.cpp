/*
 * Works out what a player's skills bring, from the skill table and the player's flags. Nothing is
 * cached: Sum and InRace walk the whole table on each call and count only skills whose flag says
 * that they work. Raise also writes flags, in which it keeps the hundredths that it could not pay
 * out.
 */
#include "gate/server/Skills.h"

#include <cmath>
#include <string>
#include <utility>

#include "client/rounds/Rounds.h"
#include "gate/server/Flags.h"
#include "gate/server/Lobby.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/KnownNumbers.h"

using Kavra::Data::GameDataManager;
namespace SkillStates = Kavra::Data::SkillStates;
namespace SkillTypes = Kavra::Data::SkillTypes;

namespace Gate::Server::Skills {

namespace {

// What the working skills of a type add up to.
float Sum(const Player& player, std::int32_t type) {
    float sum = 0;
    for (const auto& [id, skill] : player.Lobby().Tables().SkillTemplates)
        if (skill->Type == type && StateOf(player, id) == SkillStates::kWorks) sum += skill->Additional;
    return sum;
}

}  // namespace

std::int32_t StateOf(const Player& player, std::int32_t id) {
    return Flags::Get(player, GameDataManager::GetSkillFlagKey(id));
}

Simulation::PlayerSkill InRace(const Player& player) {
    Ref<Kavra::Data::Table::Data::Skill> active;
    // The first working active skill in the order of the table wins, and later ones are passed
    // over.
    for (const auto& [id, skill] : player.Lobby().Tables().SkillTemplates)
        if (skill->Type == SkillTypes::kActive && active == nullptr &&
            StateOf(player, id) == SkillStates::kWorks)
            active = skill;
    return active != nullptr ? Kavra::Rounds::MakeSkill(*active, Sum(player, SkillTypes::kShorterWait))
                             : Simulation::PlayerSkill();
}

Goods Raise(Player& player, Goods earned) {
    using namespace Kavra::Data::Items;
    constexpr std::int64_t whole = 100;
    for (const auto& [type, item] :
         {std::pair(SkillTypes::kMoreExperience, kExperience), std::pair(SkillTypes::kMoreCoins, kCoins),
          std::pair(SkillTypes::kMoreKeyTurns, kKeyTurns)}) {
        // Rounded to whole percents, since a sum of floats can end up slightly below the number
        // that is meant.
        const std::int64_t percent = std::lround(Sum(player, type) * whole), count = earned.Count(item);
        if (percent <= 0 || count == 0) continue;
        const std::string rest = "fSkillRest_" + std::to_string(item);
        // For 25 coins at 10 percent and a rest of 60, this is 250 + 60 = 310: 3 coins more, and
        // 10 stay as the new rest.
        const std::int64_t more = count * percent + Flags::Get(player, rest);
        Flags::Set(player, rest, static_cast<std::int32_t>(more % whole));
        earned.Add(item, more / whole);
    }
    return earned;
}

}  // namespace Gate::Server::Skills
