/*
 * Checks where each kind of logger sends its entries and what text arrives there: console, text
 * writer, stream, file, list, and a lazy logger that makes its real one later. The current factory
 * and the console switch of ListLogger are static, so tests that change them put them back for the
 * tests that follow. Most tests write through Info, Warn or Error and compare the complete text,
 * which makes prefixes and line ends part of the check. The thread tests compare after joining,
 * when no writer is left.
 */
#include <gtest/gtest.h>
#include <stdexcept>
#include <thread>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/ConsoleLogger.h"
#include "framework/core/log/FileLogger.h"
#include "framework/core/log/FileStreamLogger.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/log/ListLogger.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/log/TextWriterLogger.h"
#include "framework/core/stream/MemoryStream.h"
#include "tests/framework/core/log/RecordingLogger.h"
#include "tests/framework/core/stream/TempFolder.h"

using namespace Varnis;
using namespace Varnis::Log;

namespace {

std::string TextOf(const IO::MemoryStream& stream) {
    return {stream.Data().begin(), stream.Data().end()};
}

// Installs itself as the factory, and restores the standard factory at the end.
class RecordingFactory : public LoggerFactory {
public:
    // Keeps a typed reference beside the one it returns, so that a test can count the loggers made
    // and read their texts.
    Ref<Logger> CreateLogger(const Value& owner) override {
        made.push_back(MakeRef<RecordingLogger>(owner));
        return made.back();
    }
    std::vector<Ref<RecordingLogger>> made;
};

class LoggerFactoryTest : public testing::Test {
protected:
    // Runs after a failed assertion as well, so the recording factory or the null one does not
    // reach the next test.
    void TearDown() override { LoggerFactory::SetFactory(MakeRef<LoggerFactory>()); }
    Ref<RecordingFactory> factory = MakeRef<RecordingFactory>();
};

// Hands out the same static object on each call, so the stack text in a log equals what StackTrim
// gives for the expected text.
const Exception& ErrorWithCause() {
    static const Exception error("outer", std::make_exception_ptr(std::runtime_error("inner")));
    return error;
}

}  // namespace

TEST_F(LoggerFactoryTest, LoggersComeFromTheCurrentFactory) {
    const Ref<Logger> before = LoggerFactory::GetLogger("name");
    EXPECT_EQ(before->Name(), "name");
    EXPECT_TRUE(before.As<ConsoleLogger>());
    EXPECT_EQ(LoggerFactory::GetLogger(12)->Name(), "12");

    LoggerFactory::SetFactory(factory);
    const Ref<Logger> after = LoggerFactory::GetLogger("other");
    EXPECT_EQ(after, factory->made.at(0));
    // Dummy makes a new logger for each of the two calls.
    EXPECT_NE(LoggerFactory::Dummy(), LoggerFactory::Dummy());

    // Setting null is accepted. The error comes at the next GetLogger, which has no factory to
    // ask.
    LoggerFactory::SetFactory(nullptr);
    EXPECT_THROW(LoggerFactory::GetLogger("name"), NullReferenceException);
}

TEST_F(LoggerFactoryTest, LazyLoggerAsksAtItsFirstEntry) {
    LazyLogger log("lazy");
    // The mask is set on the lazy logger while no real one exists. The disabled Info below must
    // not ask the factory, or made would hold an entry too early.
    log.SetLevelDisable(LoggerLevel::INFO);
    LoggerFactory::SetFactory(factory);
    log.Info("dropped");
    EXPECT_TRUE(factory->made.empty());
    log.Warn("first");
    // The real logger is kept once it is made, so this change has no effect on log: "second" still
    // goes to made[0].
    LoggerFactory::SetFactory(MakeRef<LoggerFactory>());
    log.Warn("second");
    ASSERT_EQ(factory->made.size(), 1u);
    EXPECT_EQ(factory->made[0]->Take(), "lazy - first\nlazy - second\n");
}

TEST(LazyLogger, TriesItsCreationAgainAfterAFailure) {
    int calls = 0;
    const auto real = MakeRef<RecordingLogger>();
    LazyLogger log("lazy", [&](const Value&) -> Ref<Logger> {
        if (++calls == 1) throw InvalidOperationException();
        return real;
    });
    // The exception from the creation does not leave Info, and entry "a" is lost. calls is 1 here,
    // becomes 2 at "b", and stays 2 at "c", which uses the logger that "b" obtained.
    log.Info("a");
    log.Info("b");
    log.Info("c");
    EXPECT_EQ(calls, 2);
    // The real logger is named "log", but the lines start with "lazy": the lazy logger makes the
    // text and hands it over finished.
    EXPECT_EQ(real->Take(), "lazy - b\nlazy - c\n");
}

TEST(LazyLogger, MayBeWrittenToWhileItsRealLoggerIsMade) {
    std::vector<Ref<RecordingLogger>> made;
    LazyLogger log("lazy", [&](const Value&) {
        const auto real = MakeRef<RecordingLogger>();
        made.push_back(real);
        // Writes to the lazy logger while it is still being made. This starts a second creation,
        // and the test of the size keeps that one from starting a third.
        if (made.size() == 1) log.Warn("inside");
        return real;
    });
    log.Info("a");
    log.Info("b");
    // The inner creation ends first, so made[1] becomes the real logger and takes "inside". The
    // outer one then finds a logger in place, and "a" goes to made[1] as well, not to made[0].
    EXPECT_EQ(made.at(1)->Take(), "lazy - inside\nlazy - a\nlazy - b\n");
}

TEST(LazyLoggerThreads, FirstEntriesMakeOneRealLogger) {
    std::atomic<int> made{0};
    LazyLogger log("lazy", [&](const Value&) -> Ref<Logger> {
        ++made;
        return MakeRef<ListLogger>("real");
    });
    // The switch holds for all list loggers, so it is turned on again after the threads have
    // ended.
    ListLogger::SetEnableConsole(false);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) threads.emplace_back([&] { log.Info("x"); });
    for (std::thread& thread : threads) thread.join();
    ListLogger::SetEnableConsole(true);
    EXPECT_EQ(made, 1);
}

TEST(BlankLogger, IsSilentOnlyForItsOwnEntries) {
    testing::internal::CaptureStdout();
    const Ref<Logger> dummy = LoggerFactory::Dummy();
    dummy->Error("unseen");
    ConsoleLogger log("log");
    log.Attach(dummy);
    log.Info("x");
    // The line appears twice: once from log, once from the dummy, which prints what it receives as
    // an attached logger although its own Error stays unseen.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "log - x\nlog - x\n");
}

TEST(TextWriterLogger, WritesMessageAndWholeChain) {
    const auto stream = MakeRef<IO::MemoryStream>();
    TextWriterLogger log(MakeRef<IO::StreamWriter>(stream), "log");
    log.Info("plain");
    log.Error(ErrorWithCause());
    // Without a separate message the error's own text takes that place, hence "outer : outer". The
    // stack follows, then one line for the cause.
    EXPECT_EQ(TextOf(*stream), "log - plain\nlog - outer : outer" +
                                   ExceptionExt::StackTrim(ErrorWithCause()) + "\nInnerException : inner\n");
}

TEST(FileStreamLogger, SharesOneWriterAndLetsAttachedLoggersFormat) {
    const auto stream = MakeRef<IO::MemoryStream>();
    FileStreamLogFactory factory(stream);
    const Ref<Logger> a = factory.CreateLogger("a");
    const auto attached = MakeRef<RecordingLogger>("own");
    a->Attach(attached);
    a->Error("x", ErrorWithCause());
    factory.CreateLogger("b")->Info("y");
    // The stream receives message, error text and stack, but no InnerException line for the cause.
    EXPECT_EQ(TextOf(*stream), "a - x : outer" + ExceptionExt::StackTrim(ErrorWithCause()) + "\nb - y\n");
    // The attached logger uses its own name and format. "own - x\n" is 8 characters long; what
    // follows it is left out of the comparison.
    EXPECT_EQ(attached->Take().substr(0, 8), "own - x\n");
    EXPECT_THROW(factory.CreateLogger(Value()), NullReferenceException);
}

TEST(FileStreamLogger, TakesTheEntriesOfLazyLoggers) {
    const auto stream = MakeRef<IO::MemoryStream>();
    FileStreamLogFactory factory(stream);
    LazyLogger("a", [&](const Value& owner) { return factory.CreateLogger(owner); }).Info("x");
    EXPECT_EQ(TextOf(*stream), "a - x\n");
}

// Every entry would fail, so the logger stops writing after the first failure.
TEST(FileStreamLogger, GivesUpAFullDiskAndSaysSoOnce) {
    testing::internal::CaptureStdout();
    {
        // On Linux this device can be opened, but each write to it fails as if the disk were full.
        FileStreamLogFactory factory(MakeRef<IO::FileStream>("/dev/full", IO::FileMode::Write));
        const Ref<Logger> a = factory.CreateLogger("a");
        const auto attached = MakeRef<RecordingLogger>();
        a->Attach(attached);
        a->Error("x");
        a->Error("y");
        // Logger b belongs to the same factory, so it must stay quiet as well after the failure of
        // a.
        factory.CreateLogger("b")->Info("z");
        // Attached loggers still receive both entries, since giving up concerns the file alone.
        EXPECT_EQ(attached->Take(), "log - x\nlog - y\n");
    }
    // Read after the block, so that anything printed while the factory and its loggers are
    // destroyed would count, too.
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "The log ends here, since it cannot be written: No space left on device: /dev/full\n");
}

// The file stays open all the time, since that locks the player's folder.
TEST(FileStreamLogger, KeepsTheNewestLinesOfALogThatIsTooLong) {
    const TempFolder folder;
    constexpr std::int64_t longest = 1000;
    FileStreamLogFactory factory(MakeRef<IO::FileStream>(folder / "log.txt", IO::FileMode::Create), longest);
    const Ref<Logger> log = factory.CreateLogger("log");
    for (int i = 1; i <= 1000; ++i) {
        log->Info("entry " + std::to_string(i));
        const std::string text = folder.Read("log.txt");
        ASSERT_LE(std::ssize(text), longest);
        // The leading line break proves that the newest entry is a whole line. After the first
        // entry there is no earlier line that could supply it, hence the exception for i == 1.
        ASSERT_TRUE(text.ends_with("\nlog - entry " + std::to_string(i) + "\n") || i == 1) << text;
    }
    const std::string text = folder.Read("log.txt");
    EXPECT_TRUE(text.starts_with("The log was too long, and lost its older half\nlog - entry ")) << text;
    // Entries 975 to 999 take 16 bytes each and entry 1000 takes 17, together 417. That is less
    // than half of 1000, so a cut that keeps the newer half keeps them.
    EXPECT_NE(text.find("log - entry 975\n"), text.npos) << text;
    EXPECT_THROW(IO::FileStream(folder / "log.txt", IO::FileMode::Write), IO::FileInUseException);
}

TEST(FileStreamLoggerThreads, LinesDoNotMix) {
    const auto stream = MakeRef<IO::MemoryStream>();
    FileStreamLogFactory factory(stream);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        // Each thread has a logger of its own, so a lock inside one logger would not be enough:
        // the lines meet in the stream that they share.
        threads.emplace_back([log = factory.CreateLogger("log")] {
            for (int k = 0; k < 50; ++k) log->Info("message");
        });
    }
    for (std::thread& thread : threads) thread.join();
    std::string expected;
    // 4 threads with 50 equal messages give 200 equal lines. Their order cannot matter, so a
    // difference means a torn or lost line.
    for (int i = 0; i < 200; ++i) expected += "log - message\n";
    EXPECT_EQ(TextOf(*stream), expected);
}

TEST(ListLogger, CollectsUntilTaken) {
    testing::internal::CaptureStdout();
    ListLogger log("log");
    log.Info("a");
    ListLogger::SetEnableConsole(false);
    log.Info("b");
    ListLogger::SetEnableConsole(true);
    // The text ends with its own line break and the console adds another. "b" is missing here, but
    // it is still collected for PopLogs.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "log - a\n\n");

    std::vector<std::string> taken{"old"};
    log.PopLogs(taken);
    // PopLogs appends behind "old" and empties the logger, so the second call adds nothing.
    log.PopLogs(taken);
    EXPECT_EQ(taken, (std::vector<std::string>{"old", "log - a\n", "log - b\n"}));
}

TEST(FileLogger, WritesOverAnOldFileAndHasItAlone) {
    const TempFolder folder;
    const auto path = folder / "logs" / "today" / "client.log";
    testing::internal::CaptureStdout();
    {
        FileLogger log(path, "log");
        log.Info("a");
        log.Info("b");
        // Read while the logger is still open, so each entry has to reach the file without waiting
        // for Dispose.
        EXPECT_EQ(folder.Read("logs/today/client.log"), "log - a\nlog - b\n");
        EXPECT_THROW(FileLogger(path, "second"), IOException);
        log.Dispose();
        log.Dispose();
    }
    FileLogger(path, "log").Info("c");
    // The old file is not cut when it is opened again. "log - c\n" covers the 8 bytes of "log -
    // a\n", and the line of b stays behind it.
    EXPECT_EQ(folder.Read("logs/today/client.log"), "log - c\nlog - b\n");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "log - a\nlog - b\nlog - c\n");
    // path is a file by now, so no folder can be made below it.
    EXPECT_THROW(FileLogger(path / "below a file" / "x.log", "log"), IOException);
}
