#include "framework/io/download/DownloaderStream.h"

#include <algorithm>
#include <pthread.h>
#include <utility>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

// ---- On the download thread

DownloaderStream::Download::Download(const Ref<Stream>& source, std::int32_t bufferSize,
                                     std::int32_t trunkSize)
    : Source(source, trunkSize), MaxBufferSize(bufferSize) {
    Source.BytesLoaded.Add([this](std::span<const std::uint8_t> bytes) { Keep(bytes); });
}

void DownloaderStream::Download::Run() {
    // "DownloaderStreamTask" in full, but a thread's name has at most 15 characters.
    pthread_setname_np(pthread_self(), "DownloaderStrea");
    Source.Run();
    Ref<Stream> toClose;
    {
        const std::scoped_lock lock(Lock);
        HasEnded = true;
        toClose = std::move(ToClose);
        Changed.notify_all();
    }
    try {
        if (toClose) toClose->Dispose();
    } catch (const std::exception& error) {
        ExceptionExt::PrintStackTrace(error);
    }
}

void DownloaderStream::Download::Keep(std::span<const std::uint8_t> bytes) {
    std::vector<std::uint8_t> chunk(bytes.begin(), bytes.end());
    std::unique_lock lock(Lock);
    if (IsDisposed) return;
    Chunks.push_back(std::move(chunk));
    CurrentBufferSize += static_cast<std::int32_t>(bytes.size());
    Changed.notify_all();
    Changed.wait(lock, [this] { return CurrentBufferSize < MaxBufferSize || Chunks.empty() || IsDisposed; });
}

// ---- On the threads of the owner

DownloaderStream::DownloaderStream(Ref<Stream> src, std::int32_t bufferSize, bool leaveOpen,
                                   std::int32_t trunkSize)
    : source_(std::move(src)),
      leaveOpen_(leaveOpen),
      download_(std::make_shared<Download>(source_, bufferSize, trunkSize)) {}

DownloaderStream::~DownloaderStream() {
    Stop();
}

void DownloaderStream::Start() {
    if (thread_.joinable()) throw InvalidOperationException("The download runs already.");
    const std::scoped_lock lock(download_->Lock);
    thread_ = std::thread([download = download_] { download->Run(); });
    download_->IsRunning = true;
}

std::size_t DownloaderStream::Read(std::span<std::uint8_t> buffer) {
    Download& from = *download_;
    std::unique_lock lock(from.Lock);
    if (!from.IsRunning) throw InvalidOperationException("Downloader not start !!!");
    from.Changed.wait(lock, [&] { return !from.Chunks.empty() || from.HasEnded || from.IsDisposed; });
    if (from.Chunks.empty()) return 0;
    const std::span<const std::uint8_t> rest = std::span(from.Chunks.front()).subspan(from.HeadReaded);
    const std::size_t count = std::min(buffer.size(), rest.size());
    std::ranges::copy(rest.first(count), buffer.begin());
    from.HeadReaded += count;
    from.CurrentBufferSize -= static_cast<std::int32_t>(count);
    if (count == rest.size()) {
        from.Chunks.pop_front();
        from.HeadReaded = 0;
    }
    from.Changed.notify_all();
    return count;
}

std::int32_t DownloaderStream::CurrentBufferSize() const {
    const std::scoped_lock lock(download_->Lock);
    return download_->CurrentBufferSize;
}

void DownloaderStream::Disposing() {
    Stop();
    if (leaveOpen_ || !source_) return;
    {
        const std::scoped_lock lock(download_->Lock);
        if (download_->IsRunning && !download_->HasEnded) {
            download_->ToClose = source_;
            return;
        }
    }
    source_->Dispose();
}

void DownloaderStream::Stop() {
    download_->Source.Exit();
    {
        const std::scoped_lock lock(download_->Lock);
        download_->IsDisposed = true;
        download_->Chunks.clear();
        download_->CurrentBufferSize = 0;
        download_->Changed.notify_all();
    }
    if (!thread_.joinable()) return;
    if (leaveOpen_) {
        thread_.join();
    } else {
        thread_.detach();
    }
}

}  // namespace Varnis::IO
