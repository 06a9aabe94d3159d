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

// Sends one request to a web server, over a connection of its own:
//
//     const auto client = MakeRef<WebClient>(Url("https://host/folder/all.bin"));
//     client->Request.Params.Put("Range", "bytes=500-");
//     if (const Ref<IO::Stream> body = client->Connect()) Read(*body);
//
// An error page is an answer too: look at the status of the response. At most 20 redirects are followed.
// After a POST, a redirect with the status 301, 302 or 303 is followed by a GET. The server of an https
// address has to show a valid certificate.
//
// Any thread may use a client, but only one at a time; calls block. To read a whole text or file, use the
// static functions below.
class WebClient : public std::enable_shared_from_this<WebClient> {
public:
    // All handlers are called on the thread that did the work.
    using HttpConnectHandler = std::function<void(WebClient& client)>;
    using HttpGetHandler = std::function<void(std::optional<std::vector<std::uint8_t>> body)>;
    using HttpPostHandler = std::function<void(Text answer)>;

    // Turns the bytes of a body into text. A null function stands for UTF-8.
    using Encoding = std::function<std::string(std::span<const std::uint8_t> bytes)>;

    static constexpr std::string_view LINE_BREAK = "\r\n";

    // Does not connect yet.
    explicit WebClient(Url url);
    // The connection stays open as long as the body is held.
    ~WebClient();

    HttpRequest Request;
    // Null before a request, and if there was no answer; Error tells why.
    Ref<HttpResponse> Response;
    std::exception_ptr Error;

    // In milliseconds, for each step: connecting, the TLS handshake, and every read and write.
    std::int32_t TimeoutMS = 30000;
    // The least size of the operating system's buffers for the connection, in bytes.
    std::int32_t BufferSize = 32768;

    // Sends the request and returns the body. Null if there was no answer; Error tells why.
    Ref<IO::Stream> Connect();
    // As Connect, on the thread pool. The client must be held by a Ref; the call keeps it alive until it is
    // done.
    Task<Ref<IO::Stream>> ConnectAsync();
    void ConnectAsync(HttpConnectHandler handler);

    // Exist sends the request and tells whether the status is 200; IsExist tells it of the last request.
    bool Exist();
    bool IsExist() const;

    // Closes the connection; the body can no longer be read.
    void Dispose();
    // Ends whatever another thread waits for in this client, also while it reads the body. Every later
    // request fails with OperationCanceledException.
    void Stop();

    // ---- One request each. Functions that return the answer raise errors; handlers get null instead.

    static std::vector<std::uint8_t> Get(const Url& url);
    static void GetAsync(const Url& url, HttpGetHandler handler);
    static std::string DownloadString(const Url& url, const Encoding& enc = nullptr);
    static bool Exist(const Url& url);

    // Sends the query of the address as a form. A null referer stands for the address itself.
    static std::string Post(const Url& url, const Text& referer = nullptr, const Encoding& enc = nullptr);
    static void PostAsync(const Url& url, const Text& referer, Encoding enc, HttpPostHandler handler);
    static void PostAsync(const Url& url, Encoding enc, HttpPostHandler handler);
    static void PostAsync(const Url& url, HttpPostHandler handler);

    // ---- Parts of the protocol

    // Returns the path with "/" in place of every "\".
    static std::string FormatPath(std::string_view path);

    // Returns the next line without its last two bytes, which are the line break unless the stream ends
    // earlier. Null at the end of the stream, and if reading fails.
    static Text ReadLine(IO::Stream& input);

    // Reads the value of a head line such as "Content-Length: 5". False if the line has another key; case
    // does not matter.
    static bool TryGetResponseValue(std::string_view line, std::string_view key, Text& value);

    // Accepts the certificate if `error` is empty.
    static bool ValidateServerCertificate(std::span<const std::uint8_t> certificate, std::string_view error);

private:
    Ref<HttpResponse> RequestAll();
    Ref<HttpConnection> Open(const Url& url, bool isOverIPv6);
    Net::IPUtil::ResolvedHost LookUp(const Url& url);
    // Sets what Stop will do. Raises OperationCanceledException if Stop was called already.
    void SetStop(std::function<void()> stop);

    const Url url_;
    Ref<HttpConnection> connection_;

    std::mutex stopping_;
    bool isStopped_ = false;
    std::function<void()> stop_;
};

}  // namespace Varnis::Http
