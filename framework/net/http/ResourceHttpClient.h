#pragma once

#include <string>
#include <string_view>

#include "framework/io/IHttpClient.h"

namespace Varnis::Http {

// Lets IO::Resource read from the web:
//
//     IO::DefaultResourceLoader::SetHttp(MakeRef<Http::ResourceHttpClient>());
class ResourceHttpClient : public IO::IHttpClient {
public:
    Ref<IO::IHttpResponse> Get(std::string_view url) override;
    Task<Ref<IO::IHttpResponse>> GetAsync(std::string url) override;
    bool Exist(std::string_view url) override;
};

}  // namespace Varnis::Http
