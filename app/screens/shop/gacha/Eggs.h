#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The colour tells how rare the content of the egg is.
enum class EggColour { Green = 1, Blue, Purple, Gold };

struct Egg {
    std::int32_t Item;
    std::int64_t Count;
    EggColour Colour;
};

// The eggs for the drawn items, in the same order. At most ten; further items, and items that the design
// tables do not have, are left out and logged.
using DrawnItems = Varnis::ArrayList<Varnis::Ref<Kavra::Data::Rows::Item>>;
std::vector<Egg> EggsOf(const DrawnItems& items);

// For each EggColour the chance in percent that an egg has it, by the drops of the machine. Index 0 is always
// 0.
using EggChances = std::array<double, 5>;
EggChances ChancesOf(const Kavra::Data::Table::Data::Gacha& machine, std::uint32_t sex);

}  // namespace Quen
