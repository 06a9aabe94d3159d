// The first include has to bring everything that its bodies need.
#include "tests/framework/core/schema/Battle.schema.io.h"

#include <gtest/gtest.h>

#include "tests/framework/core/schema/Recording.h"

namespace Varnis {
namespace {

TEST(BodiesAloneTest, BodiesOfOtherFiles) {
    Samples::Battle::EventHit hit;
    hit.function = MakeRef<Samples::Zone::FuncTable>();
    hit.buffs = MakeRef<Array<Samples::Zone::BuffStatus>>(1);
    EXPECT_EQ(ToText(Write(hit)), "Optional Samples.Zone.FuncTable; UTF; Array 1; S32 0; VS32 0");
}

}  // namespace
}  // namespace Varnis
