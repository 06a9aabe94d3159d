/*
 * Checks that loggers write to the log of the running application with the right levels, and to
 * standard output once there is none.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/engine/tools/EngineLogger.h"
#include "platform/engine/Application.h"

namespace Varnis::Engine3D {
namespace {

using ::Engine::LogLevel;
using ::Engine::LogMessage;
using Log::LoggerLevel;

TEST(EngineLoggerTest, WritesToTheLogOfTheApplication) {
    ::Engine::Application application({.log = [](auto, const std::string&) {}});
    std::vector<LogMessage> written;
    const auto listening =
        application.Log().Listen([&](const LogMessage& message) { written.push_back(message); });
    const Ref<Log::Logger> log = EngineLoggerFactory().CreateLogger("Somebody");
    log->Info("hello");
    log->Warn("careful");
    // An error with an exception makes two messages, the text and then the exception, so the four
    // calls that write make five.
    log->Error("broken", InvalidOperationException("No way."));
    log->SetLevelDisable(LoggerLevel::WARNNING);
    // The level is disabled, but PrintText still writes the text, as plain information.
    log->PrintText("a warning that nobody wants", LoggerLevel::WARNNING);

    // Fatal, because the loop below uses the same index for the five expected entries.
    ASSERT_EQ(written.size(), 5u);
    const std::pair<LogLevel, std::string> expected[] = {
        {LogLevel::Information, "hello"},
        {LogLevel::Warning, "careful"},
        {LogLevel::Error, "broken"},
        {LogLevel::Exception, "No way."},
        {LogLevel::Information, "a warning that nobody wants"}};
    for (std::size_t i = 0; i < written.size(); ++i) {
        EXPECT_EQ(written[i].Level, expected[i].first);
        EXPECT_EQ(written[i].Text, expected[i].second);
        // Only the exception has a stack of its own, while the calls are recorded for each
        // message.
        EXPECT_EQ(written[i].Stack.empty(), written[i].Level != LogLevel::Exception);
        EXPECT_FALSE(written[i].Calls.empty());
    }
}

TEST(EngineLoggerTest, OutlivesTheApplication) {
    // Created before any application exists, so it can't be tied to one and has to look for the
    // log when it writes.
    const Ref<Log::Logger> log = EngineLoggerFactory().CreateLogger("Somebody");
    int lines = 0;
    {
        const ::Engine::Application application({.log = [&](auto, const std::string&) { ++lines; }});
        log->Info("1");
    }
    testing::internal::CaptureStdout();
    log->Info("2");
    // The name of the logger appears only here, where no application takes the message.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Somebody - 2\n");
    EXPECT_EQ(lines, 1);
}

}  // namespace
}  // namespace Varnis::Engine3D
