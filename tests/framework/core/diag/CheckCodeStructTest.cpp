#include <gtest/gtest.h>

#include "framework/core/diag/CheckCodeStruct.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/types/Value.h"

using namespace Varnis;

namespace {

const TypeInfo& Item() {
    static const TypeInfo type({.FullName = "Shop.Item"});
    return type;
}
const TypeInfo& Sword() {
    static const TypeInfo type({.FullName = "Shop.Weapons+Sword", .Base = &Item});
    return type;
}

constexpr PlaceAccess items{&Item, nullptr, nullptr};
constexpr PlaceAccess swords{&Sword, nullptr, nullptr};

const TypeInfo& Chest() {
    static constexpr FieldInfo fields[] = {{"Best", &items, 0},
                                           {"Count", &AccessTo<std::int32_t>, 0},
                                           {"hidden", &items, 0, FieldFlags::Private}};
    static const TypeInfo type({.FullName = "Shop.Chest", .Fields = fields});
    return type;
}
const TypeInfo& Armoury() {
    static constexpr FieldInfo fields[] = {{"Blade", &swords, 0}};
    static const TypeInfo type({.FullName = "Shop.Armoury", .Base = &Chest, .Fields = fields});
    return type;
}

}  // namespace

TEST(CheckCodeStruct, ListsFieldsOfDeclaredTypesForEachClass) {
    for (const TypeFunction type : {&Armoury, &Item, &Chest}) TypeRegistry::Add(type());

    const CheckCode::CheckCodeStruct all(Chest(), {&Item()});
    EXPECT_EQ(all.GenInfo(),
              "Shop.Armoury\n\tBlade : Sword\n"
              "Shop.Armoury\n\tBest : Item\n"
              "Shop.Chest\n\tBest : Item\n");
    EXPECT_EQ(CheckCode::CheckCodeStruct(Chest(), {&Sword()}).GenInfo(), "Shop.Armoury\n\tBlade : Sword\n");
    EXPECT_EQ(CheckCode::CheckCodeStruct(Item(), {&Item()}).StructNodes().size(), 0u);
}
