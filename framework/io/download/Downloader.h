#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <exception>
#include <mutex>
#include <span>
#include <vector>

#include "base/events/Event.h"
#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Reads a stream to its end in chunks of up to bufferSize bytes and passes each to BytesLoaded. Can keep the
// average rate below a limit. While one thread runs it, others may read its state and stop it.
class Downloader {
public:
    // The caller keeps `input`, which is never closed here.
    Downloader(Ref<Stream> input, std::int32_t bufferSize);
    virtual ~Downloader() = default;

    // Called on the thread of Run; the bytes are valid only during the call. Add listeners before Run.
    Event<std::span<const std::uint8_t>> BytesLoaded;

    // Returns when the input has ended, after Exit, or after a failure, which goes to the log and to Error.
    void Run();
    // Ends the run after the read that is going on at the moment.
    void Exit();

    // In bytes per second; 0 or less means no limit. A run that begins without a limit stays without one.
    // Later changes can switch the limit off and on again, but do not change its rate.
    std::int32_t BytesLimitPerSec() const noexcept { return bytesLimitPerSec_; }
    void SetBytesLimitPerSec(std::int32_t limit) noexcept { bytesLimitPerSec_ = limit; }

    // In bytes per second, over the last chunk.
    float CurrentBytePerSec() const noexcept { return currentBytesPerSec_; }
    std::int64_t BytesReaded() const noexcept { return totalReaded_; }
    bool IsDone() const noexcept { return done_; }
    // The error that ended the run; null while it lasts, and after a run without an error.
    std::exception_ptr Error() const noexcept { return IsDone() ? error_ : nullptr; }

protected:
    virtual void ProcessBytes(std::span<const std::uint8_t> bytes) { BytesLoaded(bytes); }

private:
    void Download();

    const Ref<Stream> input_;
    std::vector<std::uint8_t> buffer_;
    std::exception_ptr error_;  // written before done_
    std::atomic<std::int32_t> bytesLimitPerSec_{0};
    std::atomic<float> currentBytesPerSec_{0};
    std::atomic<std::int64_t> totalReaded_{0};
    std::mutex exiting_;
    std::condition_variable exited_;
    std::atomic<bool> exit_{false};
    std::atomic<bool> done_{false};
};

}  // namespace Varnis::IO
