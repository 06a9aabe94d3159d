/*
 * Checks a queue that tells its tasks the time at which a call was due. The fixture turns calls
 * and ends into a text: Add hangs a logging handler and an exit listener on a task, and Update
 * clears the log, advances the queue and returns what was written. Comparing that text fixes the
 * calls, their due times and their order at once.
 */
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "framework/core/pool/CollectionPool.h"
#include "framework/core/time/TimeSpanTaskQueue.h"

using namespace Varnis;

namespace {

TimeSpan MS(std::int32_t milliseconds) {
    return TimeSpan::FromMilliseconds(milliseconds);
}

class TimeSpanTaskQueueTest : public testing::Test {
protected:
    // Logs each call as the task's letter with the due time in milliseconds, and the end of the task as its
    // letter in upper case.
    TimeSpanTickHandler Log(char name) {
        return [this, name](TimeSpanTask&, TimeSpan time) {
            log_ += name + std::to_string(time.Ticks() / TimeSpan::TicksPerMillisecond) + ' ';
        };
    }
    Ref<TimeSpanTask> Add(char name, std::int32_t interval, std::int32_t delay, std::int32_t repeat,
                          bool missFire) {
        const auto task = queue_.AddTimeTask(MS(interval), MS(delay), repeat, missFire, Log(name));
        task->OnExit.Add([this, name](TimeSpanTask&) { log_ += static_cast<char>(std::toupper(name)); });
        return task;
    }

    std::string Update(std::int32_t milliseconds) {
        log_.clear();
        queue_.Update(MS(milliseconds));
        return log_;
    }

    // The pool stands before the queue, which is built from it, and so is destroyed after it.
    SingleThreadCollectionPool pool_;
    TimeSpanTaskQueue queue_{pool_};
    std::string log_;
};

}  // namespace

TEST_F(TimeSpanTaskQueueTest, HandlersHearWhenTheirCallsWereDue) {
    struct Case {
        std::int32_t interval, delay, repeat;
        bool missFire;
        std::vector<std::int32_t> updates;
        std::vector<std::string> calls;
    };
    // With an interval of 30 and two updates of 50, missFire makes up the calls due at 60 and 90.
    // Without it, the next call is due 30 after the update at 50, thus at 80. A repeat of 1 after
    // a delay gives two calls, here at 100 and 150.
    const Case cases[] = {
        {30, 0, 0, false, {50, 50}, {"a30 ", "a80 "}}, {30, 0, 0, true, {50, 50}, {"a30 ", "a60 a90 "}},
        {50, 100, 1, true, {200}, {"a100 a150 A"}},    {0, 40, 0, false, {39, 5, 100}, {"", "a40 A", ""}},
        {0, 0, 3, true, {100, 100}, {"A", ""}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.interval << "/" << c.delay << "/" << c.missFire);
        Add('a', c.interval, c.delay, c.repeat, c.missFire);
        for (std::size_t i = 0; i < c.updates.size(); ++i) EXPECT_EQ(c.calls[i], Update(c.updates[i]));
        queue_.Dispose();
    }
}

// The order follows the interval, not the due time: c was due first and is called last.
TEST_F(TimeSpanTaskQueueTest, LongestIntervalComesFirst) {
    Add('a', 5'000, 0, 0, false);
    Add('b', 600'000, 0, 0, false);
    Add('c', 1'000, 0, 0, false);
    EXPECT_EQ("b600000 a5000 c1000 ", Update(600'000));
}

TEST_F(TimeSpanTaskQueueTest, DisposedTaskLeavesInSilence) {
    Add('a', 10, 0, 0, true)->Dispose();
    EXPECT_EQ("", Update(100));
    // The first update after the disposal still counts its 100 ms. From then on the queue has no
    // task, and its time stands still.
    EXPECT_EQ(MS(100), queue_.TotalTime());
    Update(100);
    EXPECT_EQ(MS(100), queue_.TotalTime());
}

TEST_F(TimeSpanTaskQueueTest, FailureLosesTheRestOfItsUpdateOnly) {
    // The longer interval puts this task before a, so its failure costs a the calls due at 10 and
    // 20, although missFire is set. The failed call is counted, so the next one sees a TickCount
    // of 1 and passes.
    const auto failing = queue_.AddTimePeriodic(MS(20), true, [](TimeSpanTask& task, TimeSpan) {
        if (task.TickCount() == 0) throw IOException();
    });
    Add('a', 10, 0, 0, true);
    EXPECT_THROW(Update(20), IOException);
    EXPECT_EQ("", log_);
    EXPECT_EQ(1, failing->TickCount());
    EXPECT_EQ("a30 a40 ", Update(20));
}

TEST(TimeSpanTask, TextNamesItsTimes) {
    const TimeSpanTask task(TimeSpan::FromMinutes(90), MS(-1500), 3, false, nullptr);
    EXPECT_EQ("d--00:00:01.5000000 i-01:30:00 r-3", task.ToString());
}
