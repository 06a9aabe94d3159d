#pragma once

#include <cstdint>
#include <exception>

#include "framework/io/download/DownloaderStream.h"
#include "framework/net/http/WebClient.h"

namespace Varnis::Http {

// Downloads the body of a web address while it is read.
class WWWDownloaderStream : public IO::DownloaderStream {
public:
    // Sends the request and waits for the head of the answer. If there is no answer, the download fails as
    // soon as it starts, and WWWError tells why. The other parameters are those of DownloaderStream.
    static Ref<WWWDownloaderStream> CreateDownlader(const Url& uri, bool leaveOpen, std::int32_t bufferSize,
                                                    std::int32_t downloadTrunkSize);

    WWWDownloaderStream(Ref<WebClient> www, Ref<IO::Stream> src, std::int32_t bufferSize, bool leaveOpen,
                        std::int32_t trunkSize);

    const Ref<HttpResponse>& Response() const { return www_->Response; }
    const HttpRequest& Request() const { return www_->Request; }
    std::exception_ptr WWWError() const { return www_->Error; }

private:
    const Ref<WebClient> www_;
};

}  // namespace Varnis::Http
