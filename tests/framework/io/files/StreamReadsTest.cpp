/*
 * Tests helpers that read a stream to its end, copy part of it with progress calls, unpack data up
 * to a limit and chain text output. Most inputs come from a source that returns a few bytes per
 * read, so the helpers have to loop until they have enough. Too little data is an exception when
 * an exact count was asked for, while damaged or oversized packed data is logged and gives no
 * value.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/io/files/StreamReads.h"
#include "framework/io/files/TextAppend.h"
#include "framework/io/files/Zip.h"
#include "tests/framework/io/stream/SlowStream.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

TEST(StreamReads, TakeWhatIsLeft) {
    SlowStream slow({'a', 'b', 'c', 0xFF, 'd'});
    slow.SetPosition(1);
    // Reading starts at the current position, so the "a" is left out.
    EXPECT_EQ(IOUtil::ReadAllText(slow), "bc\uFFFDd");
    EXPECT_TRUE(IOUtil::ReadToEnd(slow).empty());
}

TEST(StreamReads, CopyAsksBeforeAndAfterEachBlock) {
    const Bytes data{1, 2, 3, 4, 5, 6, 7};
    std::vector<int> calls;
    // Copies `total` bytes. The call of `progress` with the number `stop` ends the copy.
    const auto copy = [&](int total, std::size_t stop) {
        SlowStream input(data);
        MemoryStream output;
        calls.clear();
        const auto progress = [&](std::int32_t bytes) {
            calls.push_back(bytes);
            return calls.size() != stop;
        };
        const bool isDone = IOUtil::ReadTo(input, output, total, progress, 4);
        EXPECT_EQ(isDone, calls.size() < stop);
        return output.ToArray();
    };
    EXPECT_EQ(copy(5, 100), (Bytes{1, 2, 3, 4, 5}));
    // Progress gets 0 before a block and the bytes read after it. Blocks may have 4 bytes, but the
    // source gives 3, and then the 2 that are left.
    EXPECT_EQ(calls, (std::vector<int>{0, 3, 0, 2}));
    // The fourth call comes after the second block was read but before it is written, so refusing
    // there drops bytes 4 and 5.
    EXPECT_EQ(copy(5, 4), (Bytes{1, 2, 3}));
    EXPECT_EQ(copy(0, 1), Bytes());
    // Refusing the first call ends the copy before anything is written.
    EXPECT_EQ(copy(1, 1), Bytes());
    EXPECT_THROW(copy(8, 100), EOFException);
}

TEST(StreamReadsThreads, AsynchronousReadsEndLikeTheOthers) {
    const auto input = MakeRef<SlowStream>(Bytes{1, 2, 3, 4, 5, 6, 7});
    // The calls share one position: two bytes, two more, then the remaining three. Asking for
    // another one fails.
    EXPECT_EQ(TaskExt::WaitForResult(IOUtil::ReadExpectAsync(input, 2)), (Bytes{1, 2}));
    Bytes place(2);
    TaskExt::WaitForResult(IOUtil::ReadToEndAsync(input, place));
    EXPECT_EQ(place, (Bytes{3, 4}));
    EXPECT_EQ(TaskExt::WaitForResult(IOUtil::ReadToEndAsync(input)), (Bytes{5, 6, 7}));
    EXPECT_THROW(TaskExt::WaitForResult(IOUtil::ReadExpectAsync(input, 1)), EOFException);
}

TEST(Zip, GivesNothingForDamagedOrEndlessData) {
    EXPECT_EQ(IOUtil::Unzip(*IOUtil::Zip(Bytes())), Bytes());
    const std::int64_t limit = IOUtil::UnzipLimit();
    EXPECT_EQ(limit, 64 << 20);
    const Bytes bomb = *IOUtil::Zip(Bytes(1'000'000));
    EXPECT_LT(bomb.size(), 2000u);

    testing::internal::CaptureStdout();
    // The limit is one byte below the unpacked size, and the next one equals it, so the limit
    // itself is still allowed.
    IOUtil::SetUnzipLimit(999'999);
    EXPECT_EQ(IOUtil::Unzip(bomb), std::nullopt);
    IOUtil::SetUnzipLimit(1'000'000);
    EXPECT_TRUE(IOUtil::Unzip(bomb) == Bytes(1'000'000));
    // The setting outlives this test, so the old value has to be put back for those that follow.
    IOUtil::SetUnzipLimit(limit);
    EXPECT_EQ(IOUtil::Unzip(Bytes{1, 2, 3}), std::nullopt);
    const std::string logged = testing::internal::GetCapturedStdout();
    EXPECT_TRUE(logged.starts_with("Exception - Unzip overflow : 999999")) << logged;
    EXPECT_NE(logged.find("The compressed data is damaged."), std::string::npos) << logged;
}

TEST(TextAppend, ChainsValues) {
    StringWriter writer;
    // Append returns the writer, so the innermost call runs first. The second AppendLine adds just
    // an empty line.
    IOUtil::AppendLine(IOUtil::Append(IOUtil::Append(writer, 1.5F), ","), Text("x"));
    IOUtil::AppendLine(writer);
    EXPECT_EQ(writer.ToString(), "1.5,x\n\n");
}
