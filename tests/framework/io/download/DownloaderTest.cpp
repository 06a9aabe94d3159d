/*
 * Tests a loader that reads a source block by block and passes what came to its listeners, and a
 * stream that runs such a loader in the background and buffers its chunks for a reader. The source
 * used here yields three bytes per read, so totals can be predicted: stops fall on 3, 9 or 12
 * bytes. Its hook runs ahead of the read and lets a test throw or block at a chosen position.
 * Tests with threads first spin on a counter or flag until the other side has got far enough, and
 * then act.
 */
#include <chrono>
#include <functional>
#include <future>
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/io/download/DownloaderStream.h"
#include "framework/io/files/StreamReads.h"
#include "tests/framework/io/stream/SlowStream.h"

using namespace Varnis;
using namespace Varnis::IO;

using Bytes = std::vector<std::uint8_t>;

namespace {

// Returns three bytes at a time, and calls `before` at each read.
class Source : public SlowStream {
public:
    explicit Source(std::vector<std::uint8_t> bytes,
                    std::function<void(std::int64_t position)> before = nullptr)
        : SlowStream(std::move(bytes)), before_(std::move(before)) {}

    // The hook gets the position before the base class moves it, which is the offset of the next
    // byte. If it throws, nothing of that block is read.
    std::size_t Read(std::span<std::uint8_t> buffer) override {
        if (before_) before_(Position());
        return SlowStream::Read(buffer);
    }

private:
    const std::function<void(std::int64_t)> before_;
};

// Values wrap after 255, so byte 256 of a longer run is 0 again.
Bytes CountUp(std::size_t size) {
    Bytes bytes(size);
    for (std::size_t i = 0; i < size; ++i) bytes[i] = static_cast<std::uint8_t>(i);
    return bytes;
}

}  // namespace

TEST(Downloader, HandsOutChunksUntilItIsStopped) {
    const auto source = MakeRef<Source>(CountUp(100));
    Downloader downloader(source, 50);
    Bytes received;
    // Exit is called from inside the handler, during Run. The sizes seen are 3, 6 and 9, so the
    // equality is met exactly at the third chunk.
    downloader.BytesLoaded.Add([&](std::span<const std::uint8_t> bytes) {
        received.insert(received.end(), bytes.begin(), bytes.end());
        if (received.size() == 9) downloader.Exit();
    });
    downloader.Run();
    EXPECT_EQ(received, CountUp(9));
    EXPECT_EQ(downloader.BytesReaded(), 9);
    EXPECT_TRUE(downloader.IsDone());
    EXPECT_GT(downloader.CurrentBytePerSec(), 0);
    // A stopped downloader stays stopped: the second Run adds nothing although 91 bytes are left.
    downloader.Run();
    EXPECT_EQ(downloader.BytesReaded(), 9);
}

TEST(Downloader, KeepsBelowItsLimit) {
    Downloader downloader(MakeRef<Source>(Bytes(30)), 50);
    downloader.SetBytesLimitPerSec(300);
    const auto start = std::chrono::steady_clock::now();
    downloader.Run();
    // 30 bytes at 300 per second take a tenth of a second, which gives the lower bound.
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(100));
    EXPECT_EQ(downloader.BytesReaded(), 30);
    EXPECT_LE(downloader.CurrentBytePerSec(), 300);

    // The first limit decides the size of the blocks, even if it is lifted later.
    const auto source = MakeRef<Source>(Bytes(5000));
    Downloader released(source, 50);
    released.SetBytesLimitPerSec(7);
    // At 7 bytes per second the 5000 bytes would take about twelve minutes, so the test ends soon
    // because 0 lifts the limit after the first chunk.
    released.BytesLoaded.Add([&](std::span<const std::uint8_t>) { released.SetBytesLimitPerSec(0); });
    released.Run();
    EXPECT_EQ(source->LargestRead, 7u);
}

// Each downloader may wait for up to a second because of its limit.
TEST(DownloaderThreads, StopsAtOnceWhileItKeepsBelowItsLimit) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 20; ++i) {
        Downloader downloader(MakeRef<Source>(Bytes(100)), 50);
        downloader.SetBytesLimitPerSec(3);
        std::thread run([&] { downloader.Run(); });
        while (downloader.BytesReaded() == 0) std::this_thread::yield();
        // The first chunk of 3 bytes uses up a whole second's allowance, so Exit usually finds Run
        // waiting and must wake it.
        downloader.Exit();
        run.join();
        EXPECT_EQ(downloader.BytesReaded(), 3);
    }
    // Waiting out the limit in 20 rounds could take about 20 seconds. Staying under 10 shows that
    // Exit cuts the wait short.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST(DownloaderStreamThreads, GivesWhatCameAndPausesWhenNobodyReads) {
    DownloaderStream stream(MakeRef<Source>(CountUp(1000)), 10, false, 50);
    EXPECT_THROW(stream.ReadByte(), InvalidOperationException);
    stream.Start();
    while (stream.CurrentBufferSize() < 10) std::this_thread::yield();
    // After three chunks the buffer holds 9 bytes, still below 10, so a fourth is fetched and it
    // stops at 12. The pause gives a loader that ignores the limit time to run past that.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(stream.BytesReaded(), 12);

    Bytes buffer(100);
    EXPECT_EQ(stream.Read(std::span(buffer).first(2)), 2u);
    // The first chunk is 0, 1, 2. Two bytes are gone, so a single one is left for this call,
    // however large the buffer.
    EXPECT_EQ(stream.Read(buffer), 1u) << "never across chunks";
    EXPECT_EQ(buffer[0], 2);
    const Bytes all = CountUp(1000);
    EXPECT_TRUE(std::ranges::equal(IOUtil::ReadToEnd(stream), std::span(all).subspan(3)));
    EXPECT_TRUE(stream.IsDone());
    EXPECT_EQ(stream.Error(), nullptr);
    EXPECT_EQ(stream.CurrentBufferSize(), 0);
}

TEST(DownloaderStreamThreads, FailureEndsTheDataEarly) {
    testing::internal::CaptureStdout();
    DownloaderStream stream(MakeRef<Source>(CountUp(100),
                                            [](std::int64_t position) {
                                                // Thrown before the fourth read, after 9 bytes have
                                                // come through. The reader sees an ordinary end of
                                                // data, and the exception has to be fetched from
                                                // Error().
                                                if (position == 9) throw IOException("cut off");
                                            }),
                            1000, true, 50);
    stream.Start();
    EXPECT_EQ(IOUtil::ReadToEnd(stream), CountUp(9));
    EXPECT_THROW(std::rethrow_exception(stream.Error()), IOException);
    EXPECT_TRUE(testing::internal::GetCapturedStdout().starts_with("Exception - cut off"));
}

TEST(DownloaderStreamThreads, DisposingWakesTheReaderAndWaitsForNoSource) {
    struct SilentSource : Source {
        using Source::Source;
        // Setting a promise twice throws, so the source must be closed once at most.
        void Disposing() override { Closed.set_value(); }
        std::promise<void> Closed;
    };
    std::promise<void> release;
    const auto isRead = std::make_shared<std::atomic<bool>>(false);
    // The hook holds its own shares of the flag and the future, so a read still blocked in the
    // background doesn't depend on the test's locals.
    const auto source =
        MakeRef<SilentSource>(Bytes(100), [isRead, blocked = release.get_future().share()](std::int64_t) {
            *isRead = true;
            blocked.wait();
        });
    DownloaderStream stream(source, 10, false, 50);
    stream.Start();
    std::thread reader([&] { EXPECT_EQ(stream.ReadByte(), -1); });
    while (!*isRead) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));  // the reader waits as well by then, mostly
    // Dispose has to return while the source is still blocked, and the waiting reader gets -1 as
    // at the end of the data.
    stream.Dispose();
    reader.join();
    EXPECT_EQ(stream.ReadByte(), -1);
    const std::future<void> closed = source->Closed.get_future();
    EXPECT_EQ(closed.wait_for(std::chrono::seconds(0)), std::future_status::timeout) << "it is being read";
    // Once the read returns, the source is closed in the background. If that didn't happen, the
    // wait below would hang.
    release.set_value();
    closed.wait();

    // A stream that was never started closes at once. It leaves the source open if asked to.
    const auto other = MakeRef<Source>(Bytes(100));
    DownloaderStream(other, 10, true, 50).Dispose();
    EXPECT_EQ(other->DisposeCalls, 0);
    DownloaderStream(other, 10, false, 50).Dispose();
    EXPECT_EQ(other->DisposeCalls, 1);
    // The destructor must not wait either if the buffer is full and nobody reads.
    DownloaderStream full(MakeRef<Source>(Bytes(100)), 1, false, 50);
    full.Start();
    while (full.CurrentBufferSize() == 0) std::this_thread::yield();
}
