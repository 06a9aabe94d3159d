#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/threading/Task.h"
#include "framework/net/http/HttpRequest.h"
#include "framework/net/http/HttpResponse.h"
#include "framework/net/http/Url.h"

namespace Varnis::Net::IPUtil {
struct ResolvedHost;
}

namespace Varnis::Http {

class HttpConnection;

// Asks a web server for one thing, over a connection of its own:
//
//     const auto client = MakeRef<WebClient>(Url("https://host/folder/all.bin"));
//     client->Request.Params.Put("Range", "bytes=500-");
//     if (const Ref<IO::Stream> body = client->Connect()) Read(*body);
//
// An error page is an answer too: whoever cares looks at the response. Redirects are followed, at most 20;
// what a POST leads to is fetched by GET. The server of an https address has to show a certificate that is
// valid for it.
//
// Any thread may use a client, one at a time, and waits meanwhile. Whole texts and files come by one call of
// the functions below.
class WebClient : public std::enable_shared_from_this<WebClient> {
public:
    // Called on the thread that did the work.
    using HttpConnectHandler = std::function<void(WebClient& client)>;
    using HttpGetHandler = std::function<void(std::optional<std::vector<std::uint8_t>> body)>;
    using HttpPostHandler = std::function<void(Text answer)>;

    // Turns the bytes of a body into text. Null means UTF-8.
    using Encoding = std::function<std::string(std::span<const std::uint8_t> bytes)>;

    static constexpr std::string_view LINE_BREAK = "\r\n";

    // Sends nothing yet.
    explicit WebClient(Url url);
    // The connection lives on as long as the body is held.
    ~WebClient();

    HttpRequest Request;
    // Null before a request and after one without an answer; Error then tells why.
    Ref<HttpResponse> Response;
    std::exception_ptr Error;

    // For each step: to connect, to agree on TLS, and every read and write.
    std::int32_t TimeoutMS = 30000;
    // The least size of the machine's buffers for the connection.
    std::int32_t BufferSize = 32768;

    // The body, or null without an answer; Error then tells why.
    Ref<IO::Stream> Connect();
    // The same on the thread pool. These need a client that is held by Ref, and hold it meanwhile.
    Task<Ref<IO::Stream>> ConnectAsync();
    void ConnectAsync(HttpConnectHandler handler);

    // Whether a request brings an answer with status 200, and whether the last one did.
    bool Exist();
    bool IsExist() const;

    // Closes the connection, and with it the body.
    void Dispose();
    // Ends at once whatever another thread waits for here, also for the body, and lets every later request
    // fail with an OperationCanceledException.
    void Stop();

    // ---- One request each. Those that return what they read raise what fails; the handlers get null then.

    static std::vector<std::uint8_t> Get(const Url& url);
    static void GetAsync(const Url& url, HttpGetHandler handler);
    static std::string DownloadString(const Url& url, const Encoding& enc = nullptr);
    static bool Exist(const Url& url);

    // Sends the query of the address as a form. A null referer means the address itself.
    static std::string Post(const Url& url, const Text& referer = nullptr, const Encoding& enc = nullptr);
    static void PostAsync(const Url& url, const Text& referer, Encoding enc, HttpPostHandler handler);
    static void PostAsync(const Url& url, Encoding enc, HttpPostHandler handler);
    static void PostAsync(const Url& url, HttpPostHandler handler);

    // ---- Parts of the protocol

    // With "/" in the place of every "\".
    static std::string FormatPath(std::string_view path);

    // The next line without its last two bytes, which are the line break unless the stream ends before. Null
    // at the end of the stream and when it cannot be read.
    static Text ReadLine(IO::Stream& input);

    // What a head line such as "Content-Length: 5" says, if it begins with the key, whatever the case.
    static bool TryGetResponseValue(std::string_view line, std::string_view key, Text& value);

    // Accepts a certificate without an error.
    static bool ValidateServerCertificate(std::span<const std::uint8_t> certificate, std::string_view error);

private:
    Ref<HttpResponse> RequestAll();
    Ref<HttpConnection> Open(const Url& url, bool isOverIPv6);
    Net::IPUtil::ResolvedHost LookUp(const Url& url);
    // What Stop does from here on. Raises OperationCanceledException after a stop.
    void SetStop(std::function<void()> stop);

    const Url url_;
    Ref<HttpConnection> connection_;

    std::mutex stopping_;
    bool isStopped_ = false;
    std::function<void()> stop_;
};

}  // namespace Varnis::Http
