/*
 * Drives the log console through a scripted window, with real taps and frames, and reads the
 * result from logText. Open puts a console into the scene and shows it, the tests write to the
 * application's log, and FirstLine taps the top row of the list to select a message. Other taps
 * hit the buttons above the list, which filter or clear it. The last test checks the message store
 * alone, without a window.
 */
#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "framework/engine/tools/ConsoleLogOutput.h"
#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"

namespace Varnis::Engine3D {
namespace {

using ::Engine::LogLevel;

// A window of 1000 × 1000 pixels. The console covers it from x = 300 on, with its list from y = 60 to y =
// 560, counted from the top.
class ConsoleLogOutputTest : public testing::Test {
protected:
    void Frame() { application.Loop().Step(std::chrono::milliseconds(50)); }
    void Tap(float x, float y) {
        // The tests count y from the top and the window counts it from the bottom, so 35 becomes
        // 965.
        window->Tap({x, 1000 - y});
        Frame();
    }
    template <class Console>
    ::Engine::Handle<Console> Open() {
        const auto console = application.Scenes().Create("console")->AddComponent<Console>();
        // Switches the console on directly, without the five taps.
        console->isDrawGui = true;
        Frame();
        Frame();
        return console;
    }
    // Returns the text of the first row in the list, without its call stack.
    std::string FirstLine(const ConsoleLog& console) {
        // The list begins at y = 60, so 75 lies in its first row. If the text has no line break,
        // find returns npos and substr keeps all of it.
        Tap(400, 75);
        return console.logText().substr(0, console.logText().find('\n'));
    }

    // Declared before the application, whose initialiser uses it.
    const std::shared_ptr<Window::ScriptedWindow> window =
        std::make_shared<Window::ScriptedWindow>(Window::Screen{.size = {1000, 1000}});
    ::Engine::Application application{
        {.isDebugBuild = true, .window = window, .log = [](auto, const std::string&) {}}};
    ::Engine::Log& log = application.Log();
};

TEST_F(ConsoleLogOutputTest, FiveQuickTapsShowAndHideIt) {
    const auto console = application.Scenes().Create("console")->AddComponent<ConsoleLogOutput>();
    for (int i = 0; i < 4; ++i) Tap(500, 500);
    EXPECT_FALSE(console->isDrawGui);
    Tap(500, 500);
    EXPECT_TRUE(console->isDrawGui);
    // Ten frames of 50 ms put half a second between the two series of taps.
    for (int i = 0; i < 10; ++i) Frame();
    for (int i = 0; i < 5; ++i) Tap(500, 500);
    EXPECT_FALSE(console->isDrawGui);
}

TEST_F(ConsoleLogOutputTest, ShowsTheNewestMessageAndAllOfTheOneThatIsClicked) {
    const auto console = Open<ConsoleLogOutput>();
    log.Error("broken");
    log.Information("fine");
    log.Warning("careful");
    Frame();
    EXPECT_EQ(FirstLine(*console), "careful");
    EXPECT_NE(console->logText().find("   at Engine::Log::Warning("), std::string::npos)
        << console->logText();
    // The buttons are given by their distance from the console's left edge at 300. This one leaves
    // the errors, the one at 230 the plain messages, and the one at 10 clears the list.
    Tap(300 + 340 + 50, 35);
    EXPECT_EQ(FirstLine(*console), "broken");
    Tap(300 + 230 + 50, 35);
    EXPECT_EQ(FirstLine(*console), "fine");
    Tap(300 + 10 + 50, 35);
    EXPECT_EQ(console->logText(), "");
    log.Error("again");
    EXPECT_EQ(FirstLine(*console), "") << "The list still shows plain messages only";
    // The stack passed here appears below the text in place of a list of calls.
    log.Write(LogLevel::Exception, "thrown", "its stack");
    Tap(300 + 120 + 50, 35);
    FirstLine(*console);
    EXPECT_EQ(console->logText(), "thrown\nits stack");
}

TEST_F(ConsoleLogOutputTest, ThatOfTheGameKeepsErrorsAndPlainMessages) {
    const auto console = Open<Kavra::Client::Engine::ConsoleLogOutput>();
    log.Information("fine");
    log.Warning("careful");
    log.Write(LogLevel::Exception, "thrown");
    // The two newer messages, a warning and an exception, are not listed, so the oldest of the
    // three is in the first row.
    EXPECT_EQ(FirstLine(*console), "fine");
}

class ConsoleLogOutputThreads : public ConsoleLogOutputTest {};

TEST_F(ConsoleLogOutputThreads, HearsAllThreadsUntilItEnds) {
    const auto console = Open<ConsoleLogOutput>();
    std::atomic<int> left = 3;
    std::vector<std::thread> writers;
    for (int i = 0; i < 3; ++i)
        writers.emplace_back([&] {
            // Fetched inside the thread, so each writer finds the log by itself.
            const auto log = ::Engine::Application::CurrentLog();
            for (int line = 0; line < 300; ++line) log->Warning("careful");
            --left;
        });
    while (left > 1) Frame();
    // All writers send the same text, so it doesn't matter whose message is the newest. A fatal
    // assertion here would leave the function before the joins, and destroying a joinable thread
    // ends the program.
    EXPECT_EQ(FirstLine(*console), "careful");
    console->Object().Destroy();
    Frame();
    for (std::thread& writer : writers) writer.join();
}

TEST(ConsoleLogOutputInPlayTest, PlayersNeverSeeIt) {
    const auto window = std::make_shared<Window::ScriptedWindow>();
    ::Engine::Application application({.window = window});
    const auto console = application.Scenes().Create("console")->AddComponent<ConsoleLogOutput>();
    for (int i = 0; i < 5; ++i) {
        window->Tap({100, 100});
        application.Loop().Step(std::chrono::milliseconds(50));
    }
    EXPECT_FALSE(console->isDrawGui);
}

TEST(LogMessagesTest, KeepsTheNewestWithWholeCharacters) {
    LogMessages messages;
    messages.Add({LogLevel::Error, "old", "", {}});
    // A text is cut to 100 bytes. The emoji takes bytes 100 to 103, so it would be split and is
    // dropped as a whole, which leaves the 99 letters.
    messages.Add({LogLevel::Information, std::string(99, 'a') + "😀b", "", {}});
    EXPECT_EQ(messages.logMsg().back()->condition, std::string(99, 'a'));
    // With the two before, this makes Most + 1 messages, so the oldest has to go. That is the
    // error, which must also vanish from the list of errors, while the plain message stays.
    for (std::size_t i = 0; i < LogMessages::Most - 1; ++i)
        messages.Add({LogLevel::Warning, std::string(101, 'c'), "", {}});
    EXPECT_EQ(messages.logAllMsg().size(), LogMessages::Most);
    EXPECT_EQ(messages.logAllMsg().back()->condition.size(), 100u);
    EXPECT_TRUE(messages.logErrMsg().empty());
    EXPECT_EQ(messages.logMsg().size(), 1u);
}

}  // namespace
}  // namespace Varnis::Engine3D
