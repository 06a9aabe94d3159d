/*
 * Checks when the two kinds of log listener hear a message: one at once on the writing thread, the
 * other on the main thread only.
 */
#include <gtest/gtest.h>
#include <thread>

#include "platform/engine/Application.h"

namespace Engine {
namespace {

TEST(LogThreads, TellsTheMainThreadWhatOthersWrite) {
    Application application({.log = [](auto, const std::string&) {}});
    std::string everywhere, onMainThread;
    auto anyThread = application.Log().Listen([&](const LogMessage& message) { everywhere += message.Text; });
    auto mainThread = application.Log().ListenOnMainThread([&](const LogMessage& message) {
        EXPECT_TRUE(application.Loop().MainThread()->IsCurrent());
        onMainThread += message.Text + message.Stack;
    });
    const auto writeElsewhere = [](const std::string& text) {
        // The join ends the write before the test goes on, so the plain strings need no lock.
        std::thread([&] { Application::CurrentLog()->Write(LogLevel::Exception, text, "!"); }).join();
    };
    application.Log().Warning("a");
    writeElsewhere("b");
    EXPECT_EQ(everywhere, "ab");
    // "a" was written on the main thread and arrived at once, while "b" waits for the next frame.
    EXPECT_EQ(onMainThread, "a");
    application.Loop().Step(std::chrono::milliseconds(10));
    EXPECT_EQ(onMainThread, "ab!");

    // The message is already waiting when the listener goes, and must be dropped then.
    writeElsewhere("c");
    mainThread = nullptr;
    application.Loop().Step(std::chrono::milliseconds(10));
    EXPECT_EQ(onMainThread, "ab!") << "Who listens no more hears nothing that is on its way";
}

}  // namespace
}  // namespace Engine
