#include "framework/net/http/WWWDownloaderStream.h"

#include <utility>

namespace Varnis::Http {

WWWDownloaderStream::WWWDownloaderStream(Ref<WebClient> www, Ref<IO::Stream> src, std::int32_t bufferSize,
                                         bool leaveOpen, std::int32_t trunkSize)
    : DownloaderStream(std::move(src), bufferSize, leaveOpen, trunkSize), www_(std::move(www)) {}

Ref<WWWDownloaderStream> WWWDownloaderStream::CreateDownlader(const Url& uri, bool leaveOpen,
                                                              std::int32_t bufferSize,
                                                              std::int32_t downloadTrunkSize) {
    const auto www = MakeRef<WebClient>(uri);
    const Ref<IO::Stream> body = www->Connect();
    return MakeRef<WWWDownloaderStream>(www, body, bufferSize, leaveOpen, downloadTrunkSize);
}

}  // namespace Varnis::Http
