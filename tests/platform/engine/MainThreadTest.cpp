/*
 * Checks posting to the main thread from other threads, while the loop runs and while it is
 * destroyed.
 */
#include <array>
#include <atomic>
#include <gtest/gtest.h>
#include <optional>
#include <thread>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/MainThread.h"

namespace Engine {
namespace {

TEST(MainThreadThreads, RunsWhatOtherThreadsPostInTheirOrder) {
    constexpr int kPosts = 1000;
    FrameLoop loop({.frameRate = 1000});
    const auto mainThread = loop.MainThread();
    // The next number expected from each thread. Only posted work touches it, and that runs on one
    // thread, so it need not be atomic.
    std::array<int, 3> next{};
    std::array<std::thread, 3> threads;
    std::atomic<int> running = 3;
    for (std::size_t t = 0; t < threads.size(); ++t) {
        threads[t] = std::thread([&, t] {
            EXPECT_FALSE(mainThread->IsCurrent());
            for (int i = 0; i < kPosts; ++i) {
                mainThread->Post([&, t, i] {
                    EXPECT_TRUE(mainThread->IsCurrent());
                    EXPECT_EQ(next[t]++, i);
                });
            }
            // The last thread to finish posts the end of the loop, so it runs after all other posts. Stop is
            // called from yet another thread.
            if (--running == 0) mainThread->Post([&] { std::thread([&] { loop.Stop(); }).join(); });
        });
    }
    // Posts made before this call are kept and run as well. Run returns only after the last thread
    // has posted its end.
    loop.Run();
    for (std::thread& thread : threads) thread.join();
    // Each thread's count reaches 1000 only if no post was lost.
    EXPECT_EQ(next, (std::array<int, 3>{kPosts, kPosts, kPosts}));
}

TEST(MainThreadThreads, PostsWhileTheLoopIsDestroyedAreDropped) {
    std::optional<FrameLoop> loop(std::in_place);
    std::atomic<bool> posting = false, destroyed = false;
    // The thread holds its own pointer, which stays valid after the loop is gone. No frame is ever
    // run, so any posted work that runs is an error.
    std::thread poster([&, mainThread = loop->MainThread()] {
        while (!destroyed) {
            mainThread->Post([] { ADD_FAILURE() << "ran without a frame"; });
            posting = true;
        }
    });
    while (!posting) std::this_thread::yield();
    loop.reset();
    // Is set only after the destruction, so the thread posts before, during and perhaps after it.
    destroyed = true;
    poster.join();
}

}  // namespace
}  // namespace Engine
