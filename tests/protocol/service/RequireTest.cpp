#include "framework/core/base/Exceptions.h"
#include "protocol/service/Require.h"
#include "tests/protocol/data/Tables.h"

namespace Kavra::Core {
namespace {

using namespace Varnis;

Ref<Require::RequireData> Data(std::initializer_list<Text> keys) {
    const auto data = MakeRef<Require::RequireData>();
    data->key = ArrayOf(keys);
    data->minval = data->maxval = ArrayOf({3, 3, 3});
    data->text = ArrayOf<Text>({"too low"});
    return data;
}

TEST(Require, AsksTheHandlerOfEachLetter) {
    Require require;
    std::string asked;
    std::int32_t level = 5;
    require.RegistHandler("L", [&](const Text& key, std::int32_t min, std::int32_t) {
        asked += key;
        return std::pair(level >= min, level);
    });
    Text reason;
    EXPECT_TRUE(require.CheckRequire(Data({"Lhero", "0", "X"}), reason))
        << "nothing behind an empty one counts";
    EXPECT_EQ(asked, "hero");
    std::vector<Require::RequireResult> results;
    require.CheckRequire(Data({"Lhero", "0", "X"}), results);
    EXPECT_EQ(results.size(), 2u);
    EXPECT_EQ(results[0].curVal, 5);
    EXPECT_EQ(results[1].reason, "can not find require handler");

    level = 2;
    EXPECT_FALSE(require.CheckRequire(Data({"L"}), reason));
    EXPECT_EQ(reason, "too low");
    EXPECT_TRUE(require.CheckRequire(Data({"L"}), Require::RType::Status, reason)) << "it is a condition";
    EXPECT_FALSE(require.CheckRequire(Data({"X"}), reason));
    EXPECT_TRUE(reason.IsNull());
    EXPECT_EQ(require.CheckRequire(Data({"0", "L"}), Require::RType::All).curVal, 2);

    EXPECT_TRUE(require.CheckRequire(nullptr, reason));
    EXPECT_FALSE(require.CheckRequire(nullptr, Require::RType::All).result);
    EXPECT_THROW(require.RegistHandler("L", nullptr), Exception);
}

}  // namespace
}  // namespace Kavra::Core
