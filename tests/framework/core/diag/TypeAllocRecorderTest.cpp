/*
 * Checks the counting of objects by type or name, the memory report over all recorders, and the
 * printing of process figures. Each count line shows the objects in use, then those that exist.
 * Recorders and the switch for statistics are shared by the whole process, so tests compare
 * differences or restore what they change.
 */
#include <gtest/gtest.h>

#include "framework/core/diag/AllocTestObject.h"
#include "framework/core/diag/Statistics.schema.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/core/stream/StringWriter.h"

using namespace Varnis;

namespace {

// PrintProcessStatus reads any class through its type description. This one has names in another letter case,
// a text, a value that cannot be read, and a private field.
struct Sample {
    // A multiple of 1024, so that it prints as exactly "20.0k".
    std::int64_t SharedMemory = 20 * 1024;
    Text PeakWorkingSet = "lots";
    std::int32_t threads = 3;
    std::int32_t ExitCode = 0;
    std::int32_t Secret = 0;
};

// Reading through this access throws, which lets one field fail while the others can be read.
// There is no function for writing.
constexpr PlaceAccess unreadable{
    &TypeOf<std::int32_t>, [](const void*) -> Value { throw InvalidOperationException("running"); }, nullptr};

}  // namespace

DESCRIBE_TYPE(Sample);

const TypeInfo& TypeEntry<Sample>::Get() {
    // The table is static because the type description, which is never destroyed, is built from
    // it. The order differs from the sorted order of the report, so that the sorting shows.
    static constexpr FieldInfo fields[] = {
        {"SharedMemory", &AccessTo<std::int64_t>, offsetof(Sample, SharedMemory)},
        {"PeakWorkingSet", &AccessTo<Text>, offsetof(Sample, PeakWorkingSet)},
        {"threads", &AccessTo<std::int32_t>, offsetof(Sample, threads)},
        {"ExitCode", &unreadable, offsetof(Sample, ExitCode)},
        {"Secret", &AccessTo<std::int32_t>, offsetof(Sample, Secret), FieldFlags::Private}};
    static const auto& type =
        *new TypeInfo({.Kind = TypeKind::Struct, .FullName = "Sample", .Fields = fields});
    return type;
}

TEST(TypeAllocRecorder, CountsWhatExistsAndWhatIsInUse) {
    const TypeInfo tower({.FullName = "Varnis.Battle+Tower"});
    auto& recorder = *new TypeAllocRecorder(TypeInfo({.FullName = "Varnis.Battle+Unit"}));
    EXPECT_TRUE(recorder.IsEmpty());
    EXPECT_EQ(recorder.ToString(),
              "             [Unit : Alloc Infomation]\n"
              "             0 / 0 = [Total]\n");

    // Constructing raises both counts, disposing lowers the count in use and reuse raises it
    // again. Tower ends at 10 - 2 + 1 = 9 in use of 10.
    for (int i = 0; i < 10; ++i) recorder.RecordConstructor(tower);
    recorder.RecordDispose(tower);
    recorder.RecordDispose(tower);
    recorder.RecordReuse(tower);
    recorder.RecordConstructor("hero");
    recorder.RecordDispose("hero");
    recorder.RecordConstructor("Gone");
    recorder.RecordDispose("Gone");
    // The destructor lowers the count of existing objects. With both counts at 0, "Gone" has no
    // line in the report.
    recorder.RecordDestructor("Gone");
    recorder.RecordConstructor("Lost");
    // Destroyed without being disposed, "Lost" stays in use and shows as 1 / 0.
    recorder.RecordDestructor("Lost");

    // The switch holds for every recorder. The two calls made while it is off must leave no trace
    // in the counts below.
    TypeAllocRecorder::SetEnableStatistics(false);
    recorder.RecordConstructor(tower);
    recorder.RecordConstructor("hero");
    TypeAllocRecorder::SetEnableStatistics(true);

    // The total adds up the lines: 9 + 0 + 1 = 10 in use and 10 + 1 + 0 = 11 existing.
    EXPECT_EQ(recorder.ToString(),
              "             [Unit : Alloc Infomation]\n"
              "            9 / 10 = Battle.Tower\n"
              "             0 / 1 = hero\n"
              "             1 / 0 = Lost\n"
              "           10 / 11 = [Total]\n");
}

TEST(TypeAllocRecorder, MemoryStatusListsRecordersThatAreNotEmpty) {
    std::int64_t activeBefore = 0, totalBefore = 0, active = 0, total = 0;
    // Recorders of other tests count here too, so only the differences from these values are
    // checked.
    TypeAllocRecorder::GetTotalCount(activeBefore, totalBefore);

    auto& last = *new TypeAllocRecorder("~last");
    last.RecordConstructor("A");
    new TypeAllocRecorder("~empty");
    {
        AllocTestObject named("Named");
        AllocTestObject plain;
        // The object is no longer in use but still exists until the end of the block, which gives
        // 0 / 1.
        named.Dispose();

        const std::string report = TypeAllocRecorder::GetMemoryStatus("", 20, 4);
        EXPECT_EQ(report.find("----\n          WorkingSet = "), 0u) << report;
        EXPECT_NE(report.find("\n      GC.TotalMemory = "), std::string::npos) << report;
        const std::string first =
            "----\n"
            "    [AllocTestObject : Alloc Infomation]\n"
            "               1 / 1 = AllocTestObject\n"
            "               0 / 1 = Named\n"
            "               1 / 2 = [Total]\n"
            "----\n";
        const std::string second =
            "              [~last : Alloc Infomation]\n"
            "               1 / 1 = A\n"
            "               1 / 1 = [Total]\n"
            "----\n";
        EXPECT_NE(report.find(first), std::string::npos) << report;
        EXPECT_NE(report.find(second), std::string::npos) << report;
        EXPECT_EQ(report.find("~empty"), std::string::npos) << report;

        TypeAllocRecorder::GetTotalCount(active, total);
        // In use are the plain object and "A"; the disposed object adds to the existing ones,
        // which makes 3.
        EXPECT_EQ(active - activeBefore, 2);
        EXPECT_EQ(total - totalBefore, 3);
        // Must come before the object is destroyed, so that no count in use is left when the
        // recorder is checked for being empty.
        plain.Dispose();
    }
    EXPECT_TRUE(AllocTestObject::Alloc().IsEmpty());
}

TEST(TypeAllocRecorder, ProcessStatusGoesOnAfterAPropertyThatFails) {
    IO::StringWriter output;
    TypeAllocRecorder::PrintProcessStatus(output, Sample(), "", 16);
    // The lines are sorted by name. A field that fails shows its error message in brackets, and
    // the next ones still follow. PeakWorkingSet fails because "lots" is not a number, and the
    // private Secret is not listed.
    EXPECT_EQ(output.ToString(),
              "        ExitCode = (running)\n"
              "  PeakWorkingSet = (Input was not in a correct format.)\n"
              "    SharedMemory = 20.0k\n"
              "         threads = 3\n");
}

TEST(ProcessInformation, ReadsThisProcess) {
    const auto process = Statistics::ProcessInformation::OfThisProcess();
    // This is the name of the test program, so it has to change along with it.
    EXPECT_EQ(process.Name, "test_framework_core_diag");
    EXPECT_GE(process.Threads, 1);
    EXPECT_GT(process.WorkingSet, 1'000'000);
    EXPECT_GT(process.VirtualMemory, process.WorkingSet);
}
