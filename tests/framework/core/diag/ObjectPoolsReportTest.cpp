/*
 * Checks the allocation report of the object pools. The counts are shared by the whole process, so
 * the test switches statistics on, and clears them and switches them off before it ends.
 */
#include <gtest/gtest.h>

#include "framework/core/diag/ObjectPoolsReport.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/stream/StringWriter.h"

using namespace Varnis;

TEST(ObjectPoolsReport, TypesInTheOrderOfTheirFullNames) {
    const TypeInfo last({.FullName = "Varnis.Net.Answer"});
    const TypeInfo first({.FullName = "Varnis.Battle+Unit"});

    ObjectPools::SetEnableStatistics(true);
    for (int i = 0; i < 12; ++i) ObjectPools::RecordAlloc(last);
    ObjectPools::RecordInPool(last);
    ObjectPools::RecordAlloc(first);
    ObjectPools::RecordDropPool(first);
    IO::StringWriter output;
    ObjectPools::PrintStatus(output, "  ", 14, 60);
    ObjectPools::ClearPool();
    ObjectPools::SetEnableStatistics(false);

    // Battle.Unit comes first by its full name, although Answer is the smaller visible name. The
    // total adds up the columns: 0 + 1 in the pool, 1 dropped, 1 + 12 allocated.
    EXPECT_EQ(output.ToString(),
              "    [Object Pool : Alloc Infomation]\n"
              "       0(+1) / 1 = Battle.Unit\n"
              "          1 / 12 = Answer\n"
              "      1(+1) / 13 = [Total]\n");

    IO::StringWriter silent;
    ObjectPools::PrintStatus(silent, "  ", 14, 60);
    EXPECT_EQ(silent.ToString(), "");
}
