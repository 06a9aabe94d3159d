/*
 * Checks which names and ids a row refers to, by writing the references found as one line of
 * column and name in the order they come.
 */
#include "framework/core/collections/ArrayOf.h"
#include "framework/reflect/marks/EditorAttributes.h"
#include "tables/sheets/GameSheets.h"
#include "tables/sheets/References.h"

namespace Kavra::Data {
namespace {

using namespace Varnis;

std::string Told(const Value& row) {
    std::string text;
    for (const Reference& reference : ReferencesOf(row))
        text += reference.Column + "=" + reference.Name + " ";
    return text;
}

TEST(References, AreFoundWhereverTheyStand) {
    const auto price = MakeRef<Rows::Item>();
    price->id = 2;
    const auto item = MakeRef<Rows::ItemInfo>();
    item->Name = "hat";
    item->DropId = -1;
    // Nested rows are followed with a dotted column, the null is skipped, and a repeated row is
    // told twice. The DropId of -1 refers to nothing.
    item->price = ArrayOf<Ref<Rows::Item>>({price, nullptr, price});
    EXPECT_EQ(Told(Value(item)), "Name=hat price.id=2 price.id=2 ");

    const auto maps = MakeRef<Rows::T_MatchMap>();
    // Only the id before each bar counts.
    maps->RandomMaps = "1001|30;1002|20";
    EXPECT_EQ(Told(Value(maps)), "RandomMaps=1001 RandomMaps=1002 ");

    const auto shelf = MakeRef<Rows::StoreShelves>();
    // One icon stands for two pictures, numbered 1 and 2; the shop id 0 is left out.
    shelf->Icon = "hair";
    shelf->ShopIds = ArrayOf({7, 0});
    EXPECT_EQ(Told(Value(shelf)), "Icon=hair1 Icon=hair2 ShopIds=7 ");
}

}  // namespace
}  // namespace Kavra::Data
