#include "framework/net/http/server/HttpServer.h"

#include <algorithm>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/read_until.hpp>
#include <asio/ssl.hpp>
#include <asio/steady_timer.hpp>
#include <asio/use_awaitable.hpp>
#include <asio/write.hpp>
#include <charconv>
#include <limits>
#include <map>
#include <mutex>
#include <thread>

#include "framework/core/stream/FileStream.h"
#include "framework/core/util/NumberText.h"
#include "framework/net/SocketException.h"
#include "framework/net/TcpListener.h"
#include "framework/net/http/WebClient.h"
#include "platform/engine/Escapes.h"

namespace Varnis::Http {

using asio::awaitable;
using asio::use_awaitable;
using asio::ip::tcp;

namespace {

constexpr std::size_t kMaxRequest = 1 << 20;
constexpr std::int64_t kBlock = 256 << 10;

// Returns the value of a head line. Null if the head has no such line.
Text ValueIn(std::string_view head, std::string_view key) {
    Text value;
    while (!head.empty() && !WebClient::TryGetResponseValue(head.substr(0, head.find('\r')), key, value))
        head.remove_prefix(std::min(head.find('\n'), head.size() - 1) + 1);
    return value;
}

// Returns the file that a path names. Empty if there is none, or if the path leads out of the folder.
std::filesystem::path FileOf(const std::filesystem::path& folder, const std::string& path) {
    const bool leadsUp = std::ranges::any_of(std::filesystem::path(path),
                                             [](const std::filesystem::path& step) { return step == ".."; });
    if (leadsUp || path.find('\0') != std::string::npos) return {};
    std::filesystem::path file = folder.string() + "/" + path;
    std::error_code error;
    return std::filesystem::is_regular_file(file, error) ? file : std::filesystem::path();
}

// The bytes of a file that are sent: from Begin up to, but not including, End.
struct Part {
    std::int64_t Begin = 0;
    std::int64_t End = 0;
    bool IsRange = false;
};

// Accepts "bytes=5-", "bytes=5-9" and "bytes=-5"; any other text stands for the whole file.
Part ReadRange(std::string_view range, std::int64_t size) {
    constexpr std::string_view kUnit = "bytes=";
    const Part whole{0, size, false};
    const std::size_t dash = range.find('-');
    if (!range.starts_with(kUnit) || dash == std::string_view::npos) return whole;
    const std::string_view first = range.substr(kUnit.size(), dash - kUnit.size());
    const std::string_view last = range.substr(dash + 1);
    std::int64_t from = 0;
    std::int64_t to = 0;
    if ((!first.empty() && !TryParseNumber(first, from)) || (!last.empty() && !TryParseNumber(last, to)) ||
        (first.empty() && last.empty()))
        return whole;
    if (first.empty()) return {std::max<std::int64_t>(size - to, 0), size, true};
    return {from, last.empty() ? size : std::min(to, size - 1) + 1, true};
}

}  // namespace

std::string_view HttpServer::Request::Method() const {
    return std::string_view(Head).substr(0, Head.find(' '));
}

std::string_view HttpServer::Request::Target() const {
    const std::string_view line = std::string_view(Head).substr(0, Head.find('\r'));
    const std::size_t begin = std::min(line.find(' '), line.size() - 1) + 1;
    return line.substr(begin, line.rfind(' ') - begin);
}

class HttpServer::Service {
public:
    explicit Service(Settings settings) : settings_(std::move(settings)) {
        if (settings_.Tls) {
            tls_.use_certificate_chain(asio::buffer(settings_.Tls->Certificate));
            tls_.use_private_key(asio::buffer(settings_.Tls->PrivateKey), asio::ssl::context::pem);
        }
        if (!settings_.ClientAuthority.empty()) {
            tls_.add_certificate_authority(asio::buffer(settings_.ClientAuthority));
            tls_.set_verify_mode(asio::ssl::verify_peer | asio::ssl::verify_fail_if_no_peer_cert);
        }
        thread_ = std::thread([this] { context_.run(); });
    }

    ~Service() {
        context_.stop();
        thread_.join();
    }

    std::string Origin() const {
        const tcp::endpoint& place = listener_.Place();
        const std::string host = place.address().to_string();
        return (settings_.Tls ? "https://" : "http://") +
               (place.address().is_v6() ? "[" + host + "]" : host) + ":" + std::to_string(place.port());
    }
    std::uint16_t Port() const { return listener_.Place().port(); }

    void SetAnswer(const std::string& path, Answer answer) {
        const std::scoped_lock lock(lock_);
        answers_[path] = std::move(answer);
    }

private:
    void Take(tcp::socket socket) {
        if (settings_.Tls) {
            asio::co_spawn(context_, ServeOverTls(std::move(socket)), asio::detached);
        } else {
            asio::co_spawn(context_, Serve(std::move(socket)), asio::detached);
        }
    }

    awaitable<void> ServeOverTls(tcp::socket socket) {
        asio::ssl::stream<tcp::socket> connection(std::move(socket), tls_);
        co_await connection.async_handshake(asio::ssl::stream_base::server, use_awaitable);
        co_await Serve(std::move(connection));
    }

    // An error only ends this connection.
    template <class Connection>
    awaitable<void> Serve(Connection connection) {
        std::string received;
        auto buffer = asio::dynamic_buffer(received, kMaxRequest);
        bool isOpen = true;
        while (isOpen) {
            const std::size_t headSize =
                co_await asio::async_read_until(connection, buffer, "\r\n\r\n", use_awaitable);
            Request request{received.substr(0, headSize), ""};
            buffer.consume(headSize);
            std::size_t bodySize = 0;
            TryParseNumber(ValueIn(request.Head, "Content-Length"), bodySize);
            if (bodySize > kMaxRequest) co_return;
            if (bodySize > received.size())
                co_await asio::async_read(connection, buffer,
                                          asio::transfer_exactly(bodySize - received.size()), use_awaitable);
            request.Body = received.substr(0, bodySize);
            buffer.consume(bodySize);

            if (settings_.OnRequest) settings_.OnRequest(request);
            isOpen = co_await Reply(connection, request);
        }
    }

    // Returns false if the connection is to be closed.
    template <class Connection>
    awaitable<bool> Reply(Connection& connection, const Request& request) {
        const bool isHeadOnly = request.Method() == "HEAD";
        if (settings_.Respond) {
            const std::string body = settings_.Respond(request);
            co_await Send(connection, "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) +
                                          "\r\n\r\n" + (isHeadOnly ? "" : body));
            co_return true;
        }
        const std::string_view target = request.Target();
        const std::string path = Engine::DecodeEscapes(target.substr(0, target.find('?')));
        const Answer answer = AnswerTo(path);
        if (answer.Raw) {
            co_await Send(connection, *answer.Raw);
            co_return false;
        }
        if (!answer.Redirect.empty()) {
            co_await Send(connection, "HTTP/1.1 302 Found\r\nLocation: " + answer.Redirect +
                                          "\r\nContent-Length: 0\r\n\r\n");
            co_return true;
        }
        const std::filesystem::path file = FileOf(settings_.Folder, path);
        if (file.empty()) {
            const std::string head = "HTTP/1.1 404 Not Found\r\nContent-Length: 9\r\n\r\n";
            co_await Send(connection, head + (isHeadOnly ? "" : "Not Found"));
            co_return true;
        }

        IO::FileStream content(file, IO::FileMode::Read);
        const std::int64_t size = content.Length();
        const Part part = ReadRange(ValueIn(request.Head, "Range"), size);
        if (part.IsRange && part.Begin >= part.End) {
            co_await Send(connection, "HTTP/1.1 416 Range Not Satisfiable\r\nContent-Range: bytes */" +
                                          std::to_string(size) + "\r\nContent-Length: 0\r\n\r\n");
            co_return true;
        }
        std::string head = part.IsRange
                               ? "HTTP/1.1 206 Partial Content\r\nContent-Range: bytes " +
                                     std::to_string(part.Begin) + "-" + std::to_string(part.End - 1) + "/" +
                                     std::to_string(size) + "\r\n"
                               : "HTTP/1.1 200 OK\r\n";
        head += "Accept-Ranges: bytes\r\nContent-Type: application/octet-stream\r\n";
        head += answer.IsChunked
                    ? "Transfer-Encoding: chunked"
                    : "Content-Length: " + std::to_string(part.End - part.Begin + answer.LengthError);
        co_await Send(connection, head + "\r\n\r\n");
        if (isHeadOnly) co_return true;
        content.SetPosition(part.Begin);
        co_return co_await SendBody(connection, content, part.End - part.Begin, answer);
    }

    template <class Connection>
    awaitable<bool> SendBody(Connection& connection, IO::Stream& content, std::int64_t left,
                             const Answer& answer) {
        const std::int64_t rate = answer.BytesPerSecond;
        const std::int64_t most = rate > 0 ? std::clamp<std::int64_t>(rate / 20, 1, kBlock) : kBlock;
        std::int64_t untilCut = answer.CutAfter.value_or(std::numeric_limits<std::int64_t>::max());
        std::vector<std::uint8_t> block(static_cast<std::size_t>(std::min(left, most)));
        while (left > 0) {
            const std::size_t size = content.Read(block);
            const auto count = std::min(static_cast<std::int64_t>(size), left);
            if (count == 0) co_return false;  // The file has become shorter.
            if (rate > 0) {
                asio::steady_timer pause(context_, std::chrono::microseconds(count * 1'000'000 / rate));
                co_await pause.async_wait(use_awaitable);
            }
            if (answer.IsChunked) co_await Send(connection, ChunkHead(count));
            const std::int64_t sent = std::min(count, untilCut);
            co_await asio::async_write(connection, asio::buffer(block.data(), static_cast<std::size_t>(sent)),
                                       use_awaitable);
            left -= count;
            untilCut -= sent;
            if (untilCut == 0) co_return false;
            if (answer.IsChunked) co_await Send(connection, "\r\n");
        }
        if (answer.IsChunked) co_await Send(connection, "0\r\n\r\n");
        co_return answer.LengthError == 0;
    }

    static std::string ChunkHead(std::int64_t size) {
        char digits[16];
        const auto end = std::to_chars(std::begin(digits), std::end(digits), size, 16).ptr;
        return std::string(std::begin(digits), end) + "\r\n";
    }

    template <class Connection>
    awaitable<void> Send(Connection& connection, std::string text) {
        co_await asio::async_write(connection, asio::buffer(text), use_awaitable);
    }

    Answer AnswerTo(const std::string& path) {
        const std::scoped_lock lock(lock_);
        const auto found = answers_.find(path);
        return found != answers_.end() ? found->second : Answer();
    }

    const Settings settings_;
    std::mutex lock_;
    std::map<std::string, Answer> answers_;

    asio::io_context context_{1};
    asio::ssl::context tls_{asio::ssl::context::tls_server};
    Net::TcpListener listener_{context_, settings_.Address, settings_.Port,
                               [this](tcp::socket socket) { Take(std::move(socket)); }};
    std::thread thread_;
};

HttpServer::HttpServer(Settings settings) try : service_(std::make_unique<Service>(std::move(settings))) {
} catch (const asio::system_error& error) {
    throw Net::SocketException(error.what());
}
HttpServer::~HttpServer() = default;

std::uint16_t HttpServer::Port() const noexcept {
    return service_->Port();
}

std::string HttpServer::AddressOf(std::string_view path) const {
    return service_->Origin() + std::string(path);
}

void HttpServer::SetAnswer(const std::string& path, Answer answer) {
    service_->SetAnswer(path, std::move(answer));
}

}  // namespace Varnis::Http
