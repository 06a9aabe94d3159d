#include "framework/net/http/WebClient.h"

#include <algorithm>
#include <thread>
#include <utility>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/log/Console.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/threading/TaskExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/TextUtils.h"
#include "framework/core/util/Utf16.h"
#include "framework/net/IPUtil.h"
#include "framework/net/http/HttpConnection.h"
#include "framework/net/http/HttpLines.h"

namespace Varnis::Http {

using Net::AddressFamily;
using Net::IPAddress;

namespace {

constexpr int kMaxRedirects = 20;

Log::Logger& Log() {
    static auto& log = *new Log::LazyLogger("WebClient");
    return log;
}

// True if a POST was redirected to the page that shows its result. That page is fetched by GET.
bool IsPageBehindForm(const HttpRequest& request, const HttpResponse& response) {
    const std::int32_t code = response.StatusCode();
    return request.Method == HttpRequest::METHOD_POST && code >= 301 && code <= 303;
}

std::string NameOf(AddressFamily family) {
    return family == AddressFamily::IPv6 ? "IPv6" : "IPv4";
}

// Returns an address of the host for a connection over IPv6: its own IPv6 address, or else its IPv4 address
// in the mapped form.
IPAddress OverIPv6(const Net::IPUtil::ResolvedHost& host) {
    const auto found = std::ranges::find(host.Entry, AddressFamily::IPv6, Net::FamilyOf);
    if (found != host.Entry.end()) return *found;
    const IPAddress& address = host.Addresses.front();
    const IPAddress mapped = Net::IPUtil::MapToIPv6(address);
    Log().Trace("ipv4 to ipv6 : " + address.to_string() + " - " + mapped.to_string());
    return mapped;
}

Ref<WebClient> MakeClient(const Url& url, const Text& referer = nullptr) {
    const auto client = MakeRef<WebClient>(url);
    client->Request.Referer = referer.IsNull() ? url.ToString() : referer.Str();
    return client;
}

Ref<WebClient> MakePost(const Url& url, const Text& referer) {
    const Ref<WebClient> client = MakeClient(url, referer);
    client->Request.Method = HttpRequest::METHOD_POST;
    client->Request.ContentType = HttpRequest::CONTENT_TYPE_WWW_FORM_URLENCODED;
    return client;
}

std::vector<std::uint8_t> Download(WebClient& client) {
    client.Connect();
    if (client.Error) std::rethrow_exception(client.Error);
    return client.Response->ReadContentToEnd();
}

std::string Decode(const WebClient::Encoding& enc, std::span<const std::uint8_t> bytes) {
    return enc ? enc(bytes) : ReplaceInvalidUtf8(AsText(bytes));
}

// Returns make(body), or null if there was no answer or reading it failed.
template <class Result, class Make>
Result TakeAnswer(WebClient& client, Make make) {
    if (!client.Response) return Result();
    try {
        return make(client.Response->ReadContentToEnd());
    } catch (const std::exception& error) {
        Log().Error(error);
        return Result();
    }
}

}  // namespace

WebClient::WebClient(Url url) : url_(std::move(url)) {}
WebClient::~WebClient() = default;

// ---- One request

Ref<IO::Stream> WebClient::Connect() {
    Response = nullptr;
    Error = nullptr;
    try {
        Response = RequestAll();
        return Response->InputStream();
    } catch (const std::exception& error) {
        Log().Error(error);
        Error = std::current_exception();
        Dispose();
        return nullptr;
    }
}

Ref<HttpResponse> WebClient::RequestAll() {
    Url url = url_;
    bool isOverIPv6 = false;
    std::optional<HttpRequest> forPage;
    for (int redirects = 0; redirects <= kMaxRedirects; ++redirects) {
        connection_ = Open(url, isOverIPv6);
        Log().Trace("send request : " + url.WithoutQuery());
        (forPage ? *forPage : Request).Write(*connection_, url);
        auto response = MakeRef<HttpResponse>(connection_);
        Log().Trace("response : " + response->Status);
        if (response->Location.empty()) return response;

        if (!forPage && IsPageBehindForm(Request, *response)) {
            forPage = Request;
            forPage->Method = HttpRequest::METHOD_GET;
        }
        isOverIPv6 = isOverIPv6 || connection_->Family() == AddressFamily::IPv6;
        Dispose();
        url = url.Follow(response->Location);
        Log().Trace(" redirect to : " + url.WithoutQuery());
    }
    throw IOException("The server redirects without end.");
}

// A look-up cannot be interrupted. So a thread of its own does it, and Stop only ends the wait for that
// thread.
Net::IPUtil::ResolvedHost WebClient::LookUp(const Url& url) {
    asio::error_code isName;
    asio::ip::make_address(url.Host(), isName);
    if (!isName) return Net::IPUtil::GetIPAddress(url.Host(), url.Port());

    const TaskCompletionSource<Net::IPUtil::ResolvedHost> found;
    SetStop([found] { found.TrySetCanceled(); });
    std::thread([found, host = std::string(url.Host()), port = url.Port()] {
        try {
            found.TrySetResult(Net::IPUtil::GetIPAddress(host, port));
        } catch (...) {
            found.TrySetException(std::current_exception());
        }
    }).detach();
    return TaskExt::WaitForResult(found.GetTask());
}

Ref<HttpConnection> WebClient::Open(const Url& url, bool isOverIPv6) {
    const bool isSecure = url.Scheme() == "https";
    if (!isSecure && url.Scheme() != "http") throw ArgumentException("url must start with HTTP or HTTPS.");

    const Net::IPUtil::ResolvedHost host = LookUp(url);
    const bool isName = !host.Entry.empty();
    Log().Trace((isName ? "dns : " : "ip : ") + url.WithoutQuery() + "  " +
                (isName ? "Dns" : NameOf(host.Family)));
    std::vector<IPAddress> addresses = host.Addresses;
    if (isOverIPv6 && host.Family == AddressFamily::IPv4) addresses = {OverIPv6(host)};

    std::vector<Net::IPEndPoint> endPoints;
    for (const IPAddress& address : addresses)
        endPoints.emplace_back(address, static_cast<std::uint16_t>(url.Port()));
    auto connection = MakeRef<HttpConnection>(TimeoutMS, BufferSize);
    SetStop([connection] { connection->Dispose(); });
    connection->Connect(endPoints);
    Log().Trace("RemoteEndPoint AddressFamily : " + NameOf(connection->Family()));
    if (isSecure) connection->StartTls(url.Host(), Request);
    return connection;
}

Task<Ref<IO::Stream>> WebClient::ConnectAsync() {
    return ThreadPool::Run([](const std::shared_ptr<WebClient>& client) { return client->Connect(); },
                           shared_from_this());
}

void WebClient::ConnectAsync(HttpConnectHandler handler) {
    ThreadPool::Post([client = shared_from_this(), handler = std::move(handler)] {
        client->Connect();
        handler(*client);
    });
}

bool WebClient::Exist() {
    Connect();
    return IsExist();
}

bool WebClient::IsExist() const {
    return Response && Response->Status.find("200") != std::string::npos;
}

void WebClient::Dispose() {
    if (!connection_) return;
    try {
        connection_->Dispose();
    } catch (const std::exception& error) {
        Log().Error(error);
    }
    connection_ = nullptr;
}

void WebClient::SetStop(std::function<void()> stop) {
    const std::scoped_lock lock(stopping_);
    if (isStopped_) throw OperationCanceledException();
    stop_ = std::move(stop);
}

void WebClient::Stop() {
    const std::scoped_lock lock(stopping_);
    isStopped_ = true;
    if (stop_) stop_();
}

// ---- Whole answers

std::vector<std::uint8_t> WebClient::Get(const Url& url) {
    return Download(*MakeClient(url));
}

void WebClient::GetAsync(const Url& url, HttpGetHandler handler) {
    MakeClient(url)->ConnectAsync([handler = std::move(handler)](WebClient& client) {
        handler(TakeAnswer<std::optional<std::vector<std::uint8_t>>>(client, std::identity()));
    });
}

std::string WebClient::DownloadString(const Url& url, const Encoding& enc) {
    return Decode(enc, Get(url));
}

bool WebClient::Exist(const Url& url) {
    const Ref<WebClient> client = MakeClient(url);
    client->Connect();
    if (client->Error) ExceptionExt::PrintStackTrace(client->Error);
    return client->IsExist();
}

std::string WebClient::Post(const Url& url, const Text& referer, const Encoding& enc) {
    return Decode(enc, Download(*MakePost(url, referer)));
}

void WebClient::PostAsync(const Url& url, const Text& referer, Encoding enc, HttpPostHandler handler) {
    MakePost(url, referer)
        ->ConnectAsync([enc = std::move(enc), handler = std::move(handler)](WebClient& client) {
            handler(TakeAnswer<Text>(
                client, [&](const std::vector<std::uint8_t>& body) { return Text(Decode(enc, body)); }));
        });
}
void WebClient::PostAsync(const Url& url, Encoding enc, HttpPostHandler handler) {
    PostAsync(url, nullptr, std::move(enc), std::move(handler));
}
void WebClient::PostAsync(const Url& url, HttpPostHandler handler) {
    PostAsync(url, nullptr, std::move(handler));
}

// ---- Parts of the protocol

std::string WebClient::FormatPath(std::string_view path) {
    std::string formatted(path);
    std::ranges::replace(formatted, '\\', '/');
    return formatted;
}

Text WebClient::ReadLine(IO::Stream& input) {
    try {
        const std::string line = TakeLine(input);
        if (line.size() < 2) return nullptr;
        return line.substr(0, line.size() - 2);
    } catch (const std::exception&) {
        return nullptr;
    }
}

bool WebClient::TryGetResponseValue(std::string_view line, std::string_view key, Text& value) {
    value = nullptr;
    if (!StartsWithIgnoreCase(line, key)) return false;
    value = CUtils::Trim(line.substr(line.find(':') + 1));
    return true;
}

bool WebClient::ValidateServerCertificate(std::span<const std::uint8_t>, std::string_view error) {
    if (error.empty()) return true;
    Log::Console::Write("Certificate error: " + std::string(error) + "\n");
    return false;
}

}  // namespace Varnis::Http
