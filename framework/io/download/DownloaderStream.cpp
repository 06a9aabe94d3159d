#include "framework/io/download/DownloaderStream.h"

#include <algorithm>
#include <pthread.h>
#include <utility>

#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

DownloaderStream::DownloaderStream(Ref<Stream> src, std::int32_t bufferSize, bool leaveOpen,
                                   std::int32_t trunkSize)
    : source_(std::move(src)),
      maxBufferSize_(bufferSize),
      leaveOpen_(leaveOpen),
      downloader_(source_, trunkSize) {
    downloader_.BytesLoaded.Add([this](std::span<const std::uint8_t> bytes) { Keep(bytes); });
}

DownloaderStream::~DownloaderStream() {
    Stop();
}

void DownloaderStream::Start() {
    if (thread_.joinable()) throw InvalidOperationException("The download runs already.");
    const std::scoped_lock lock(lock_);
    thread_ = std::thread([this] {
        // The machine takes no more letters of "DownloaderStreamTask".
        pthread_setname_np(pthread_self(), "DownloaderStrea");
        downloader_.Run();
        const std::scoped_lock ending(lock_);
        ended_ = true;
        changed_.notify_all();
    });
    running_ = true;
}

std::size_t DownloaderStream::Read(std::span<std::uint8_t> buffer) {
    std::unique_lock lock(lock_);
    if (!running_) throw InvalidOperationException("Downloader not start !!!");
    changed_.wait(lock, [this] { return !chunks_.empty() || ended_ || disposed_; });
    if (chunks_.empty()) return 0;
    const std::span<const std::uint8_t> rest = std::span(chunks_.front()).subspan(headReaded_);
    const std::size_t count = std::min(buffer.size(), rest.size());
    std::ranges::copy(rest.first(count), buffer.begin());
    headReaded_ += count;
    currentBufferSize_ -= static_cast<std::int32_t>(count);
    if (count == rest.size()) {
        chunks_.pop_front();
        headReaded_ = 0;
    }
    changed_.notify_all();
    return count;
}

// On the download thread.
void DownloaderStream::Keep(std::span<const std::uint8_t> bytes) {
    std::vector<std::uint8_t> chunk(bytes.begin(), bytes.end());
    std::unique_lock lock(lock_);
    if (disposed_) return;
    chunks_.push_back(std::move(chunk));
    currentBufferSize_ += static_cast<std::int32_t>(bytes.size());
    changed_.notify_all();
    changed_.wait(lock,
                  [this] { return currentBufferSize_ < maxBufferSize_ || chunks_.empty() || disposed_; });
}

std::int32_t DownloaderStream::CurrentBufferSize() const {
    const std::scoped_lock lock(lock_);
    return currentBufferSize_;
}

void DownloaderStream::Disposing() {
    Stop();
    if (!leaveOpen_ && source_) source_->Dispose();
}

void DownloaderStream::Stop() {
    downloader_.Exit();
    {
        const std::scoped_lock lock(lock_);
        disposed_ = true;
        chunks_.clear();
        currentBufferSize_ = 0;
        changed_.notify_all();
    }
    if (thread_.joinable()) thread_.join();
}

}  // namespace Varnis::IO
