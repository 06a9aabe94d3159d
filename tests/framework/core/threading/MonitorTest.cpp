/*
 * Checks a lock that one thread may take several times and on which threads can wait until another
 * thread pulses. Whether the monitor is free is asked from a second thread, because its holder
 * could take it again anyway. The waiting tests check their condition in a loop under the lock.
 */
#include <future>
#include <gtest/gtest.h>
#include <vector>

#include "framework/core/threading/Monitor.h"

using namespace Varnis;

namespace {

// Gives the lock back at once and waits for the helper thread, so the monitor is left as it was
// found.
bool AnotherThreadCanLock(Monitor& monitor) {
    return std::async(std::launch::async,
                      [&] {
                          const bool taken = monitor.try_lock();
                          if (taken) monitor.unlock();
                          return taken;
                      })
        .get();
}

}  // namespace

TEST(MonitorThreads, IsFreeAfterAsManyUnlocksAsLocks) {
    Monitor monitor;
    monitor.lock();
    ASSERT_TRUE(monitor.try_lock());
    monitor.unlock();
    EXPECT_TRUE(monitor.IsHeld());
    EXPECT_FALSE(AnotherThreadCanLock(monitor));
    monitor.unlock();
    EXPECT_FALSE(monitor.IsHeld());
    EXPECT_TRUE(AnotherThreadCanLock(monitor));
}

TEST(MonitorThreads, WaitReleasesEveryLevelAndTakesThemBack) {
    Monitor monitor;
    bool ready = false;
    monitor.lock();
    // Both levels are taken before the other thread starts, so it can set `ready` only while Wait
    // has let go of both. If one level stayed, neither thread could go on.
    monitor.lock();
    const auto other = std::async(std::launch::async, [&] {
        const std::scoped_lock lock(monitor);
        ready = true;
        monitor.Pulse();
    });
    while (!ready) monitor.Wait();
    monitor.unlock();
    // Wait took both levels back, so one unlock is not enough to free the monitor.
    EXPECT_TRUE(monitor.IsHeld());
    monitor.unlock();
    EXPECT_TRUE(AnotherThreadCanLock(monitor));
}

TEST(MonitorThreads, PulseAllWakesEveryWaiter) {
    Monitor monitor;
    int waiting = 0;
    bool go = false;
    std::vector<std::future<void>> waiters;
    for (int i = 0; i < 3; ++i) {
        waiters.push_back(std::async(std::launch::async, [&] {
            const std::scoped_lock lock(monitor);
            ++waiting;
            // Waiters and the test's thread wait on the same monitor, so a single Pulse could wake
            // another waiter instead of the thread that counts them.
            monitor.PulseAll();
            while (!go) monitor.Wait();
        }));
    }
    {
        const std::scoped_lock lock(monitor);
        while (waiting < 3) monitor.Wait();
        // Each waiter keeps the lock from its count until its Wait, so once 3 is seen here, all
        // three are waiting.
        go = true;
        monitor.PulseAll();
    }
    for (auto& waiter : waiters) waiter.get();
}

TEST(Monitor, WaitAndPulseAreRefusedWithoutTheLock) {
    Monitor monitor;
    EXPECT_THROW(monitor.Wait(), InvalidOperationException);
    EXPECT_THROW(monitor.Pulse(), InvalidOperationException);
    EXPECT_THROW(monitor.PulseAll(), InvalidOperationException);
}
