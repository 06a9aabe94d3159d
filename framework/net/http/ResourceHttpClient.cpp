#include "framework/net/http/ResourceHttpClient.h"

#include <utility>

#include "framework/core/threading/ThreadPool.h"
#include "framework/net/http/WebClient.h"

namespace Varnis::Http {

namespace {

Ref<IO::IHttpResponse> Request(std::string_view url) {
    WebClient client{Url(url)};
    client.Connect();
    if (client.Error) std::rethrow_exception(client.Error);
    return client.Response;
}

}  // namespace

Ref<IO::IHttpResponse> ResourceHttpClient::Get(std::string_view url) {
    return Request(url);
}

Task<Ref<IO::IHttpResponse>> ResourceHttpClient::GetAsync(std::string url) {
    return ThreadPool::Run(Request, std::move(url));
}

bool ResourceHttpClient::Exist(std::string_view url) {
    return WebClient::Exist(Url(url));
}

}  // namespace Varnis::Http
