#include "framework/io/download/Downloader.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

namespace {

using Clock = std::chrono::steady_clock;

// At least 1, because a rate is divided by it.
std::int64_t MillisecondsSince(Clock::time_point start) {
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start);
    return std::max<std::int64_t>(passed.count(), 1);
}

}  // namespace

Downloader::Downloader(Ref<Stream> input, std::int32_t bufferSize) : input_(std::move(input)) {
    if (bufferSize < 1) throw ArgumentException("A download needs a buffer.");
    buffer_.resize(static_cast<std::size_t>(bufferSize));
}

void Downloader::Run() {
    try {
        Download();
    } catch (...) {
        error_ = std::current_exception();
        ExceptionExt::PrintStackTrace(error_);
    }
    done_ = true;
}

void Downloader::Exit() {
    const std::scoped_lock lock(exiting_);
    exit_ = true;
    exited_.notify_all();
}

void Downloader::Download() {
    const std::int32_t limit = BytesLimitPerSec();
    const std::size_t chunkSize =
        limit > 0 ? std::min(buffer_.size(), static_cast<std::size_t>(limit)) : buffer_.size();
    while (!exit_) {
        const Clock::time_point start = Clock::now();
        const std::size_t count = input_->Read(std::span(buffer_).first(chunkSize));
        if (count == 0) return;
        totalReaded_ += static_cast<std::int64_t>(count);
        ProcessBytes(std::span(buffer_).first(count));
        if (limit > 0 && BytesLimitPerSec() > 0) {
            const std::chrono::duration<double> least(static_cast<double>(count) / limit);
            std::unique_lock lock(exiting_);
            exited_.wait_until(lock, start + std::chrono::duration_cast<Clock::duration>(least),
                               [this] { return exit_.load(); });
        }
        currentBytesPerSec_ = static_cast<float>(count) * 1000 / static_cast<float>(MillisecondsSince(start));
    }
}

}  // namespace Varnis::IO
