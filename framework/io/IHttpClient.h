#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"
#include "framework/core/threading/Task.h"

namespace Varnis::IO {

// What a web server answered, perhaps with an error page. The connection stays open as long as this object or
// its stream.
class IHttpResponse {
public:
    virtual ~IHttpResponse() = default;

    virtual std::int32_t StatusCode() const = 0;

    // The body, as a stream or as a whole. Call only one of the two.
    virtual Ref<Stream> InputStream() = 0;
    virtual std::vector<std::uint8_t> ReadContentToEnd() = 0;
};

// Reads resources from the web, on any thread. A request that gets no answer raises an exception.
class IHttpClient {
public:
    virtual ~IHttpClient() = default;

    virtual Ref<IHttpResponse> Get(std::string_view url) = 0;
    virtual Task<Ref<IHttpResponse>> GetAsync(std::string url) = 0;
    virtual bool Exist(std::string_view url) = 0;
};

}  // namespace Varnis::IO
