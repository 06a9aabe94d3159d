#pragma once

#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <exception>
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
// The end is reached early when the download fails; Error tells. Disposing stops the download, waits for the
// read that the thread is in, and closes the source unless leaveOpen is set. A reader that waits meanwhile,
// or comes later, gets nothing.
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
    std::int32_t BytesLimitPerSec() const noexcept { return downloader_.BytesLimitPerSec(); }
    void SetBytesLimitPerSec(std::int32_t limit) noexcept { downloader_.SetBytesLimitPerSec(limit); }
    float CurrentBytePerSec() const noexcept { return downloader_.CurrentBytePerSec(); }
    std::int64_t BytesReaded() const noexcept { return downloader_.BytesReaded(); }
    bool IsDone() const noexcept { return downloader_.IsDone(); }
    std::exception_ptr Error() const noexcept { return downloader_.Error(); }

protected:
    void Disposing() override;

private:
    void Keep(std::span<const std::uint8_t> bytes);
    void Stop();

    const Ref<Stream> source_;
    const std::int32_t maxBufferSize_;
    const bool leaveOpen_;
    Downloader downloader_;
    std::thread thread_;

    // What both threads use, under the lock.
    mutable std::mutex lock_;
    std::condition_variable changed_;
    std::deque<std::vector<std::uint8_t>> chunks_;
    std::size_t headReaded_ = 0;  // of the first chunk
    std::int32_t currentBufferSize_ = 0;
    bool running_ = false;
    bool ended_ = false;
    bool disposed_ = false;
};

}  // namespace Varnis::IO
