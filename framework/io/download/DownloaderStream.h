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

// Downloads a stream on a thread of its own, and is itself a stream of the data that has arrived. The
// download pauses while `bufferSize` bytes or more wait to be read; `trunkSize` bytes are read from the
// source at once.
//
// If the download fails, the stream ends early, and Error has the reason. Disposing stops the download; a
// Read that waits meanwhile, or comes later, gets 0 bytes.
//
// The source is closed when the thread has finished its last read, and disposing does not wait for that. With
// `leaveOpen` the source stays open, and disposing waits for the last read, because the owner may use the
// source afterwards.
class DownloaderStream : public IncomingStream {
public:
    DownloaderStream(Ref<Stream> src, std::int32_t bufferSize, bool leaveOpen, std::int32_t trunkSize);
    // Stops the download.
    ~DownloaderStream() override;

    // Call this once, before the first Read.
    void Start();

    // Waits only while no data has arrived.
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
    // The state that the thread shares with the stream, and may need for longer than the stream exists.
    struct Download {
        Download(const Ref<Stream>& source, std::int32_t bufferSize, std::int32_t trunkSize);

        void Run();
        void Keep(std::span<const std::uint8_t> bytes);

        Downloader Source;
        const std::int32_t MaxBufferSize;

        // Lock guards all members below.
        std::mutex Lock;
        std::condition_variable Changed;
        std::deque<std::vector<std::uint8_t>> Chunks;
        std::size_t HeadReaded = 0;  // bytes of the first chunk that are read already
        std::int32_t CurrentBufferSize = 0;
        bool IsRunning = false;  // true from Start on
        bool HasEnded = false;
        bool IsDisposed = false;
        Ref<Stream> ToClose;  // disposed by the thread when it ends
    };

    void Stop();

    const Ref<Stream> source_;
    const bool leaveOpen_;
    const std::shared_ptr<Download> download_;
    std::thread thread_;
};

}  // namespace Varnis::IO
