#include <gtest/gtest.h>

#include "tests/framework/core/schema/Battle.schema.io.h"
#include "tests/framework/core/schema/Recording.h"

namespace Varnis {
namespace {

// This file includes only the header of one schema. Its messages contain classes of other schemas, which have
// to be complete, too.
TEST(BodiesAloneTest, BodiesOfOtherFiles) {
    Samples::Battle::EventHit hit;
    hit.function = MakeRef<Samples::Zone::FuncTable>();
    hit.buffs = MakeRef<Array<Samples::Zone::BuffStatus>>(1);
    EXPECT_EQ(ToText(Write(hit)), "Optional Samples.Zone.FuncTable; UTF; Array 1; S32 0; VS32 0");
}

}  // namespace
}  // namespace Varnis
