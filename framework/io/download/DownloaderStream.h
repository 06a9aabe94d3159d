#pragma once

#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

#include "framework/core/stream/IncomingStream.h"
#include "framework/io/download/Downloader.h"

namespace Varnis::IO {

// Downloads a stream on a thread of its own and offers what has come as a stream to read. The download pauses
// while bufferSize bytes or more wait for the reader.
//
// The end is reached early when the download fails; Error tells. Disposing stops the download. A reader that
// waits meanwhile, or comes later, gets nothing.
//
// The source is closed as soon as the thread has come back from its last read; nobody waits for that. Only
// with leaveOpen, which gives the source back to its owner, does disposing take as long as that read.
class DownloaderStream : public IncomingStream {
public:
    DownloaderStream(Ref<Stream> src, std::int32_t bufferSize, bool leaveOpen, std::int32_t trunkSize);
    // Stops the download.
    ~DownloaderStream() override;

    // Once, before the first Read.
    void Start();

    // Waits only while there is nothing at all.
    std::size_t Read(std::span<std::uint8_t> buffer) override;

    std::int32_t CurrentBufferSize() const;

    // See Downloader.
    std::int32_t BytesLimitPerSec() const noexcept { return download_->Source.BytesLimitPerSec(); }
    void SetBytesLimitPerSec(std::int32_t limit) noexcept { download_->Source.SetBytesLimitPerSec(limit); }
    float CurrentBytePerSec() const noexcept { return download_->Source.CurrentBytePerSec(); }
    std::int64_t BytesReaded() const noexcept { return download_->Source.BytesReaded(); }
    bool IsDone() const noexcept { return download_->Source.IsDone(); }
    std::exception_ptr Error() const noexcept { return download_->Source.Error(); }

protected:
    void Disposing() override;

private:
    // What the thread shares with the stream, and may need for longer.
    struct Download {
        Download(const Ref<Stream>& source, std::int32_t bufferSize, std::int32_t trunkSize);

        void Run();
        void Keep(std::span<const std::uint8_t> bytes);

        Downloader Source;
        const std::int32_t MaxBufferSize;

        // The rest is under the lock.
        std::mutex Lock;
        std::condition_variable Changed;
        std::deque<std::vector<std::uint8_t>> Chunks;
        std::size_t HeadReaded = 0;  // of the first chunk
        std::int32_t CurrentBufferSize = 0;
        bool IsRunning = false;  // from Start on
        bool HasEnded = false;
        bool IsDisposed = false;
        Ref<Stream> ToClose;  // when the thread has ended
    };

    void Stop();

    const Ref<Stream> source_;
    const bool leaveOpen_;
    const std::shared_ptr<Download> download_;
    std::thread thread_;
};

}  // namespace Varnis::IO
