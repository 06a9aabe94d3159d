// Some system headers and build flags define these names as macros, which must not break the logger.
#define ERROR 0
// Both macros stand before the includes, so Logger.h itself is compiled while they are in effect.
#define DEBUG 1

#include <gtest/gtest.h>
#include <stdexcept>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/Logger.h"
#include "tests/base/events/CountedNew.h"
#include "tests/framework/core/log/RecordingLogger.h"

using namespace Varnis;
using namespace Varnis::Log;

namespace {

// Writes one entry of every level.
void WriteAll(Logger& log) {
    // The calls go from the lowest bit to the highest, 1 for Fine up to 256 for BI. The mask test
    // relies on this order when it compares the recorded levels.
    log.Fine("fine");
    log.Debug("debug");
    log.Trace("trace");
    log.Log("log");
    log.Info("info");
    log.Warn("warn");
    log.Error("error");
    log.Fatal("fatal");
    log.BI("bi");
}

}  // namespace

TEST(Logger, MaskDecidesWhichLevelsArePrinted) {
    RecordingLogger log;
    WriteAll(log);
    std::vector<LoggerLevel> all;
    for (std::uint32_t bit = 1; bit <= 256; bit *= 2) all.push_back(static_cast<LoggerLevel>(bit));
    EXPECT_EQ(log.levels,
              (std::vector{all[0], all[1], all[2], all[3], all[4], all[5], all[6], all[7], all[8]}));
    // Empties texts and levels, or the next Take would return these nine entries, too.
    log.Take();

    log.SetLevelFlag(LoggerLevel::RELEASE);
    WriteAll(log);
    EXPECT_EQ(log.Take(), "log - info\nlog - warn\nlog - error\nlog - fatal\nlog - bi\n");
    // Info 16, Warn 32, Error 64, Fatal 128 and BI 256 add up to 496.
    EXPECT_EQ(log.Level(), 496u);
    EXPECT_FALSE(log.IsDebugEnabled());
    EXPECT_TRUE(log.IsBIEnabled());

    // Disabling and enabling change single bits and leave the others: 496 - 32 - 256 - 16 + 2 =
    // 194, which is Error, Fatal and Debug.
    log.SetLevelDisable(LoggerLevel::WARNNING | LoggerLevel::BI | LoggerLevel::INFO);
    log.SetLevelEnable(LoggerLevel::DEBUG_);
    WriteAll(log);
    EXPECT_EQ(log.Take(), "log - debug\nlog - error\nlog - fatal\n");
}

TEST(Logger, MessagesBecomeText) {
    RecordingLogger log;
    // Of the values below, the TimeSpan alone goes through the decoder. Numbers, booleans, strings
    // and exceptions have a text already, a vector gives one entry per element, and null becomes
    // "null".
    log.SetDecoder([](const Value& value) { return "decoded " + value.ToString(); });
    log.Info(42);
    log.Info(true);
    log.Info(std::string("text"));
    log.Info(TimeSpan());
    log.Info(std::runtime_error("failed"));
    log.Info(std::vector<Value>{"first", 2});
    log.Error(Value());
    EXPECT_EQ(log.Take(), "log - 42\nlog - True\nlog - text\nlog - decoded " + TimeSpan().ToString() +
                              "\nlog - failed\nlog - first\nlog - 2\nlog - null\n");
}

TEST(Logger, ErrorsBringTheirStackAndWhatCausedThem) {
    RecordingLogger log;
    const auto innermost = std::make_exception_ptr(std::runtime_error("innermost"));
    const Exception inner("inner", innermost);
    const Exception outer("outer", std::make_exception_ptr(inner));

    log.Error("message", outer);
    // A given message replaces the text of the outer error, so "outer" does not appear. The causes
    // follow with their own texts, down to the innermost, which brings no stack.
    EXPECT_EQ(log.Take(), "log - message" + ExceptionExt::StackTrim(outer) + "\nInnerException : inner" +
                              ExceptionExt::StackTrim(inner) + "\nInnerException : innermost\n");
    log.Fatal(innermost);
    log.Warn(std::runtime_error("alone"));
    log.BI("number", innermost);
    // A null error beside a message is ignored. Without a message there is nothing to write, and
    // the call below throws.
    log.Error("no error", std::exception_ptr());
    EXPECT_EQ(log.Take(), "log - innermost\nlog - alone\nlog - number\nlog - no error\n");
    EXPECT_THROW(log.Error(std::exception_ptr()), NullReferenceException);
    EXPECT_THROW(RecordingLogger(Value(nullptr)), NullReferenceException);
}

TEST(Logger, FormatsWithArguments) {
    RecordingLogger log;
    const std::vector<Value> none;
    const std::vector<Value> one{7};
    // With no arguments the format is written as it stands, so a text with braces does not fail.
    log.InfoFormat("a {0}", none);
    log.InfoFormat("b {0}");
    log.WarnFormat("c {0}", one);
    log.DebugFormat("{1} and {0}", "x", 2.5);
    EXPECT_EQ(log.Take(), "log - a {0}\nlog - b {0}\nlog - c 7\nlog - 2.5 and x\n");
    EXPECT_THROW(log.ErrorFormat("{1}", 1), FormatException);
    // Formatting comes before printing, so the failed call leaves no partial entry.
    EXPECT_EQ(log.Take(), "");
}

TEST(Logger, PrintReceivesTheMessageAsGiven) {
    // Overrides the step before PrintText, where the original value and the finished text are both
    // still available.
    struct Printing : RecordingLogger {
        void Print(LoggerLevel, const Value& format, std::string_view text, const std::exception*) override {
            given = format;
            last = text;
        }
        Value given;
        std::string last;
    } log;
    log.Info(std::int16_t{5});
    // The value keeps its 16-bit type and is not turned into text or a wider number on the way.
    EXPECT_EQ(log.given, Value(std::int16_t{5}));
    EXPECT_EQ(log.last, "5");
    log.InfoFormat("{0}!", 5);
    EXPECT_EQ(log.given, Value("{0}!"));
    EXPECT_EQ(log.last, "5!");
}

TEST(Logger, AttachedLoggersReceiveTheSameText) {
    RecordingLogger log("first");
    const auto a = MakeRef<RecordingLogger>("a");
    const auto b = MakeRef<RecordingLogger>("b");
    log.Attach(a);
    log.Attach(b);
    // Attached twice, a receives each text twice. Detach below removes one of the two, and
    // detaching an unknown logger does nothing.
    log.Attach(a);
    log.Info("x");
    EXPECT_EQ(a->Take(), "first - x\nfirst - x\n");
    EXPECT_EQ(b->Take(), "first - x\n");
    log.Detach(a);
    log.Detach(MakeRef<RecordingLogger>());
    log.Info("y");
    EXPECT_EQ(a->Take(), "first - y\n");
    EXPECT_EQ(b->Take(), "first - y\n");
}

TEST(Logger, DisabledLevelTakesNoMemory) {
    RecordingLogger log;
    log.SetLevelFlag(0u);
    // Long enough that a copy of the string would have to allocate. The objects are all made
    // before counting starts, since making them takes memory.
    const std::string text(100, 'x');
    const Exception error("error");
    const std::exception_ptr thrown = std::make_exception_ptr(error);
    const std::int64_t before = CountedNew();
    // Shows that allocations are really counted. With a counter that stays at 0, the comparison at
    // the end would prove nothing.
    ASSERT_GT(before, 0);
    log.Debug("a literal that is too long for the small buffer of a string");
    log.Info(text);
    log.Error(text, error);
    log.Error(thrown);
    log.WarnFormat("{0} {1}", text, 5);
    EXPECT_EQ(CountedNew(), before);
    EXPECT_TRUE(log.texts.empty());
}
