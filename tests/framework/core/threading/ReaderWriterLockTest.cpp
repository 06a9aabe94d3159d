/*
 * Checks a lock with plain readers, an upgradeable reader and writers. The first test lets both
 * kinds of reader hold it together. The second mixes threads that write, read, and read before
 * writing, on a pair whose halves must stay equal.
 */
#include <array>
#include <functional>
#include <future>
#include <gtest/gtest.h>
#include <thread>
#include <vector>

#include "framework/core/threading/ReaderWriterLock.h"

using namespace Varnis;
namespace Locker = Varnis::ReaderWriterLockSlimLocker;

TEST(ReaderWriterLockThreads, ReadersShareWithTheUpgradeableReader) {
    ReaderWriterLock lock;
    const auto upgradeable = Locker::EnterUpgradeableRead(lock);
    const auto read = Locker::EnterRead(lock);
    // Waits for the other thread, so the test could not go on if that reader were kept out.
    std::async(std::launch::async, [&] { const auto another = Locker::EnterRead(lock); }).get();
}

TEST(ReaderWriterLockThreads, NoWriterComesBetweenAnUpgradeableReadAndItsWrite) {
    ReaderWriterLock lock;
    std::array<int, 2> pair{};
    const auto write = [&] {
        for (int i = 0; i < 1000; ++i) {
            const auto guard = Locker::EnterWrite(lock);
            ++pair[0];
            ++pair[1];
        }
    };
    const auto upgrade = [&] {
        for (int i = 0; i < 1000; ++i) {
            const auto reading = Locker::EnterUpgradeableRead(lock);
            // `seen` has to stay current until it is written back. A writer coming in between
            // would have its step overwritten, and the total would fall short.
            const int seen = pair[0];
            auto writing = Locker::EnterWrite(lock);
            pair = {seen + 1, seen + 1};
            // Ends the write while the upgradeable read goes on, which still keeps writers out for
            // the check below.
            writing.Dispose();
            EXPECT_EQ(seen + 1, pair[1]);
        }
    };
    const auto read = [&] {
        for (int i = 0; i < 1000; ++i) {
            const auto guard = Locker::EnterRead(lock);
            EXPECT_EQ(pair[0], pair[1]);
        }
    };
    std::vector<std::thread> threads;
    for (const auto& work : std::initializer_list<std::function<void()>>{write, upgrade, upgrade, read})
        threads.emplace_back(work);
    for (auto& thread : threads) thread.join();
    // One plain writer and two upgrading threads add 1000 each.
    EXPECT_EQ(3000, pair[0]);
}
