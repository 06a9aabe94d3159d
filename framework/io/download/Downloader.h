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

// Reads a stream to its end in chunks of up to bufferSize bytes and hands each to its listeners; can keep the
// average rate below a limit. Any thread may look at it and stop it while one runs it.
class Downloader {
public:
    // The input stays the caller's and is never closed here.
    Downloader(Ref<Stream> input, std::int32_t bufferSize);
    virtual ~Downloader() = default;

    // Called where Run runs; the bytes are good for the length of the call. Listeners come before Run.
    Event<std::span<const std::uint8_t>> BytesLoaded;

    // Returns when the input has ended, after Exit, or after a failure, which goes to the log and to Error.
    void Run();
    // Ends the run as soon as the input has given what it is asked for at this moment.
    void Exit();

    // In bytes; 0 or less is no limit. A run that begins without one stays without. Later changes switch the
    // limit off and on again, but not to another rate.
    std::int32_t BytesLimitPerSec() const noexcept { return bytesLimitPerSec_; }
    void SetBytesLimitPerSec(std::int32_t limit) noexcept { bytesLimitPerSec_ = limit; }

    // The rate of the last chunk.
    float CurrentBytePerSec() const noexcept { return currentBytesPerSec_; }
    std::int64_t BytesReaded() const noexcept { return totalReaded_; }
    bool IsDone() const noexcept { return done_; }
    // What ended the run too early; null otherwise and as long as it lasts.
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
