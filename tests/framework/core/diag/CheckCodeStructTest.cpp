/*
 * Checks a report that looks through classes for members whose declared type is one of the given
 * types.
 */
#include <gtest/gtest.h>

#include "framework/core/diag/CheckCodeStruct.h"
#include "tests/framework/core/diag/Samples.h"

using namespace Varnis;
using CheckCode::CheckCodeStruct;

TEST(CheckCodeStruct, ListsMembersOfDeclaredTypesForEachClass) {
    RegistSamples();
    const TypeInfo& chest = TypeOf<Shop::Chest>();
    const TypeInfo& item = TypeOf<Shop::Item>();
    const TypeInfo& sword = TypeOf<Shop::Weapons_Sword>();

    // The class name is repeated for each member found, and Best and Spare are listed under both
    // classes. A class without a matching member adds no line, as the last two expectations show.
    EXPECT_EQ(CheckCodeStruct(chest, {&sword, &item}).GenInfo(),
              "Shop.Chest\n\tBest : Item\n"
              "Shop.Chest\n\tSpare : Item\n"
              "Shop.Armoury\n\tBlade : Sword\n"
              "Shop.Armoury\n\tBest : Item\n"
              "Shop.Armoury\n\tSpare : Item\n");
    EXPECT_EQ(CheckCodeStruct(chest, {&sword}).GenInfo(), "Shop.Armoury\n\tBlade : Sword\n");
    EXPECT_EQ(CheckCodeStruct(sword, {&chest}).GenInfo(), "");
}
