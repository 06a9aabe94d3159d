#include "app/core/AskInTime.h"

#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Utf16.h"

namespace Quen {

using Varnis::Text;
using Varnis::Http::HttpRequest;
using Varnis::Http::WebClient;

namespace {

constexpr std::size_t kLongestReply = 64 << 10;

// Blocks, so it runs on a thread of the pool.
Text Ask(WebClient& client) {
    const auto body = client.Connect();
    if (client.Error) std::rethrow_exception(client.Error);
    if (client.Response->StatusCode() != 200) return nullptr;
    if (client.Request.Method == HttpRequest::METHOD_HEAD) return "";
    std::vector<std::uint8_t> reply(kLongestReply + 1);
    std::size_t size = 0;
    while (const std::size_t read = body->Read(std::span(reply).subspan(size))) size += read;
    if (size > kLongestReply) throw Varnis::IOException("the service has too much to say");
    return std::string(Varnis::AsText(std::span(reply).first(size)));
}

}  // namespace

Varnis::Task<Text> AskInTime(Varnis::Ref<WebClient> client, std::chrono::milliseconds longest) {
    Varnis::ThreadPool::Post([client] { client->Stop(); }, longest);
    co_return co_await Varnis::ThreadPool::Run([client] { return Ask(*client); });
}

}  // namespace Quen
