/*
 * Checks the recorder that gathers times by name and prints count, shortest, longest and average
 * time. The recorders are created with new and stay alive, and PrintAllStatus finds them by
 * itself. Each test therefore disables its recorder at the end, which keeps it out of the common
 * report.
 */
#include <gtest/gtest.h>
#include <thread>
#include <vector>

#include "framework/core/diag/TimeStatisticsRecoder.h"
#include "framework/core/stream/StringWriter.h"

using namespace Varnis;
using Statistics::TimeStatisticsRecoder;
using SortField = TimeStatisticsRecoder::SortField;

TEST(TimeStatisticsRecoder, ReportOfItsSamples) {
    auto& recorder = *new TimeStatisticsRecoder("Events");
    auto& silent = *new TimeStatisticsRecoder("Silent");
    // A disabled recorder ignores LogTime, so its own report shows Total=0, and the common report
    // leaves it out.
    silent.SetEnable(false);
    for (const int time : {5, 2, 8}) {
        recorder.LogTime("Start", time);
        silent.LogTime("Start", time);
    }
    // A time of 0 counts as a sample like any other.
    recorder.LogTime("Idle", 0);
    recorder.LogTime("A long way", 123456789);

    IO::StringWriter output;
    TimeStatisticsRecoder::PrintAllStatus(output, SortField::NAME, "  ", 50, 10);
    // Total counts the names, not the samples. Start has the average (5 + 2 + 8) / 3 = 5. Lines
    // are padded on the left to 2 + 50 columns; that of "A long way" has 56 characters before its
    // equals sign, so it only gets the indent of 2.
    EXPECT_EQ(output.ToString(),
              "----------\n"
              "                                             [Events : Total=3]\n"
              "----------\n"
              "  COUNT=1        MIN=123456789 MAX=123456789 AVG=123456789 = A long way\n"
              "     COUNT=1        MIN=0      MAX=0      AVG=0      = Idle\n"
              "     COUNT=3        MIN=2      MAX=8      AVG=5      = Start\n"
              "----------\n");

    IO::StringWriter empty;
    silent.PrintStatus(empty, SortField::NAME, "", 9, 2);
    EXPECT_EQ(empty.ToString(), "--\n  [Silent : Total=0]\n--\n--\n");
    recorder.SetEnable(false);
}

TEST(TimeStatisticsRecoder, LinesInTheAskedOrder) {
    auto& recorder = *new TimeStatisticsRecoder("Sorted");
    const std::pair<const char*, std::vector<int>> samples[] = {
        {"b", {3, 3}}, {"A", {1, 10, 4}}, {"c", {2}}, {"a", {7, 5, 5, 7}}};
    for (const auto& [name, times] : samples)
        for (const int time : times) recorder.LogTime(name, time);

    // The order by count: 1 c, 2 b, 3 A, 4 a. By shortest time: 1 A, 2 c, 3 b, 5 a. By longest: 2 c, 3 b, 7
    // a, 10 A. By average: 2 c, 3 b, 5 A, 6 a.
    const std::pair<int, const char*> cases[] = {{0, "aAbc"}, {1, "cbAa"}, {2, "Acba"},  {3, "cbaA"},
                                                 {4, "cbAa"}, {5, "cbAa"}, {6, "aAbc"},  {7, "abcA"},
                                                 {8, "Aabc"}, {9, "aAbc"}, {10, "bAca"}, {-1, "bAca"}};
    for (const auto& [sort, expected] : cases) {
        IO::StringWriter output;
        recorder.PrintStatus(output, static_cast<SortField>(sort), "", 0, 0);
        std::string order;
        // Takes the first letter of the name after each " = ". The title has "Total=" without
        // spaces and so adds nothing.
        for (std::size_t at = 0; (at = output.ToString().find(" = ", at)) != std::string::npos; ++at)
            order += output.ToString()[at + 3];
        EXPECT_EQ(order, expected) << sort;
    }
    recorder.SetEnable(false);
}

TEST(TimeStatisticsRecoderThreads, EveryThreadMayLog) {
    auto& recorder = *new TimeStatisticsRecoder("Shared");
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&] {
            // Even steps log 0 and 2 in turn, odd ones 1 and 3. Each of the 4 threads logs 1000
            // times per name, which makes 4000 samples with averages of 1 and 2.
            for (int i = 0; i < 2000; ++i) recorder.LogTime(i % 2 == 0 ? "even" : "odd", i % 4);
        });
    IO::StringWriter output;
    // Prints while the threads may still be logging, so these texts can differ from run to run.
    // They are cleared after the join, and only the final report is compared.
    for (int i = 0; i < 50; ++i) recorder.PrintStatus(output, SortField::AVG, "", 0, 0);
    for (std::thread& thread : threads) thread.join();

    output.Output().clear();
    recorder.PrintStatus(output, SortField::NAME, "", 0, 0);
    EXPECT_EQ(output.ToString(),
              "\n[Shared : Total=2]\n\n"
              "COUNT=4000     MIN=0      MAX=2      AVG=1      = even\n"
              "COUNT=4000     MIN=1      MAX=3      AVG=2      = odd\n\n");
    recorder.SetEnable(false);
}
