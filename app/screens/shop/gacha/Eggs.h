#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The colour of an egg tells how rare its content is.
enum class EggColour { Green = 1, Blue, Purple, Gold };

struct Egg {
    std::int32_t Item;
    std::int64_t Count;
    EggColour Colour;
};

// What came out of the machine, in its order. Items that no table knows are left out, with an error in the
// log, and so is whatever comes after the tenth.
using DrawnItems = Varnis::ArrayList<Varnis::Ref<Kavra::Data::Rows::Item>>;
std::vector<Egg> EggsOf(const DrawnItems& items);

// By EggColour, with nothing at 0: how many of a hundred eggs have it, by the drops of the machine.
using EggChances = std::array<double, 5>;
EggChances ChancesOf(const Kavra::Data::Table::Data::Gacha& machine, std::uint32_t sex);

}  // namespace Quen
