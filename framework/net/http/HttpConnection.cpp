#include "framework/net/http/HttpConnection.h"

#include <algorithm>
#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ssl.hpp>
#include <chrono>
#include <poll.h>

#include "framework/core/util/Clock.h"
#include "framework/net/SocketException.h"

namespace Varnis::Http {

using asio::ip::tcp;

namespace {

constexpr std::size_t kBufferSize = 16 << 10;

void ThrowIf(const asio::error_code& error) {
    if (!error) return;
    if (error == asio::error::timed_out) throw TimeoutException();
    throw Net::SocketException(error.message());
}

// ---- Trust

// Read once, since a machine trusts more than a hundred authorities.
X509_STORE* TrustedAuthorities() {
    static X509_STORE* const store = [] {
        X509_STORE* made = X509_STORE_new();
        X509_STORE_set_default_paths(made);
        return made;
    }();
    return store;
}

// Called once for the certificate of a server, with a pointer to the request.
int ValidateServer(X509_STORE_CTX* certificates, void* request) {
    const bool isValid = X509_verify_cert(certificates) == 1;
    const char* const error =
        isValid ? "" : X509_verify_cert_error_string(X509_STORE_CTX_get_error(certificates));
    try {
        std::vector<std::uint8_t> bytes;
        X509* const certificate = X509_STORE_CTX_get0_cert(certificates);
        bytes.resize(static_cast<std::size_t>(std::max(i2d_X509(certificate, nullptr), 0)));
        std::uint8_t* place = bytes.data();
        i2d_X509(certificate, &place);
        return static_cast<const HttpRequest*>(request)->OnRemoteCertificateValidation(bytes, error) ? 1 : 0;
    } catch (const std::exception&) {
        return 0;
    }
}

asio::ssl::context MakeContext(const std::string& host, const HttpRequest& request) {
    asio::ssl::context context(asio::ssl::context::tls_client);
    SSL_CTX* const handle = context.native_handle();
    const bool hasTls12 = request.SslProtocol != SslProtocols::Tls13;
    const bool hasTls13 = request.SslProtocol != SslProtocols::Tls12;
    SSL_CTX_set_min_proto_version(handle, hasTls12 ? TLS1_2_VERSION : TLS1_3_VERSION);
    SSL_CTX_set_max_proto_version(handle, hasTls13 ? TLS1_3_VERSION : TLS1_2_VERSION);
    // A server is checked once, while the request is there.
    context.set_options(SSL_OP_NO_RENEGOTIATION);
    SSL_CTX_set1_cert_store(handle, TrustedAuthorities());
    context.set_verify_mode(asio::ssl::verify_peer);
    SSL_CTX_set_cert_verify_callback(handle, ValidateServer, const_cast<HttpRequest*>(&request));

    const std::vector<CertificateWithKey>& own = request.Certificates;
    const CertificateWithKey* shown = own.empty() ? nullptr : &own.front();
    if (request.OnLocalCertificateValidation) shown = request.OnLocalCertificateValidation(host, own);
    if (shown != nullptr) {
        context.use_certificate_chain(asio::buffer(shown->Certificate));
        context.use_private_key(asio::buffer(shown->PrivateKey), asio::ssl::context::pem);
    }
    return context;
}

}  // namespace

void TrustAuthority(std::string_view certificate) {
    const std::unique_ptr<BIO, int (*)(BIO*)> text(
        BIO_new_mem_buf(certificate.data(), static_cast<int>(certificate.size())), BIO_free);
    const std::unique_ptr<X509, void (*)(X509*)> authority(
        PEM_read_bio_X509(text.get(), nullptr, nullptr, nullptr), X509_free);
    if (!authority || X509_STORE_add_cert(TrustedAuthorities(), authority.get()) != 1)
        throw FormatException("This is no certificate.");
}

// ---- The socket

// Waits until the deadline and no longer. Has what TLS asks of the layer below it.
class HttpConnection::Socket {
public:
    using lowest_layer_type = tcp::socket::lowest_layer_type;
    using executor_type = tcp::socket::executor_type;

    lowest_layer_type& lowest_layer() { return Plain.lowest_layer(); }
    executor_type get_executor() { return Plain.get_executor(); }

    void WaitAtMost(std::int32_t timeoutMS) { deadline_ = CUtils::TickTimeMS() + timeoutMS; }

    template <class Buffers>
    std::size_t read_some(const Buffers& buffers, asio::error_code& error) {
        return Try(POLLIN, error, [&] { return Plain.read_some(buffers, error); });
    }
    template <class Buffers>
    std::size_t write_some(const Buffers& buffers, asio::error_code& error) {
        return Try(POLLOUT, error, [&] { return Plain.write_some(buffers, error); });
    }

    // Its own, so that none of the shared threads wakes up for bytes that only this thread waits for.
    asio::io_context Context{1};
    tcp::socket Plain{Context};

private:
    template <class Operation>
    std::size_t Try(short event, asio::error_code& error, Operation operation) {
        while (true) {
            const std::size_t count = operation();
            if (error != asio::error::would_block) return count;
            const std::int64_t left = std::max<std::int64_t>(deadline_ - CUtils::TickTimeMS(), 0);
            pollfd waited{Plain.native_handle(), event, 0};
            if (::poll(&waited, 1, static_cast<int>(left)) == 0) {
                error = asio::error::timed_out;
                return 0;
            }
        }
    }

    std::int64_t deadline_ = 0;
};

struct HttpConnection::Tls {
    Tls(asio::ssl::context made, Socket& socket) : Context(std::move(made)), Stream(socket, Context) {}

    asio::ssl::context Context;
    asio::ssl::stream<Socket&> Stream;
};

// ---- The connection

HttpConnection::HttpConnection(const std::vector<Net::IPEndPoint>& endPoints, std::int32_t timeoutMS,
                               std::int32_t bufferSize)
    : timeoutMS_(timeoutMS), socket_(std::make_unique<Socket>()), buffer_(kBufferSize) {
    asio::error_code error = asio::error::timed_out;
    asio::async_connect(socket_->Plain, endPoints,
                        [&](const asio::error_code& result, const Net::IPEndPoint& reached) {
                            error = result;
                            family_ = Net::FamilyOf(reached.address());
                        });
    socket_->Context.run_for(std::chrono::milliseconds(timeoutMS));
    ThrowIf(error);
    socket_->Plain.non_blocking(true);
    // A short body goes out at once behind its head.
    socket_->Plain.set_option(tcp::no_delay(true));

    asio::socket_base::send_buffer_size sending;
    asio::socket_base::receive_buffer_size receiving;
    socket_->Plain.get_option(sending);
    socket_->Plain.get_option(receiving);
    if (sending.value() < bufferSize)
        socket_->Plain.set_option(asio::socket_base::send_buffer_size(bufferSize));
    if (receiving.value() < bufferSize)
        socket_->Plain.set_option(asio::socket_base::receive_buffer_size(bufferSize));
}

HttpConnection::~HttpConnection() = default;

void HttpConnection::StartTls(const std::string& host, const HttpRequest& request) {
    tls_ = std::make_unique<Tls>(MakeContext(host, request), *socket_);
    SSL* const handle = tls_->Stream.native_handle();
    X509_VERIFY_PARAM* const wanted = SSL_get0_param(handle);
    if (X509_VERIFY_PARAM_set1_ip_asc(wanted, host.c_str()) != 1) {
        X509_VERIFY_PARAM_set1_host(wanted, host.c_str(), 0);
        SSL_set_tlsext_host_name(handle, host.c_str());
    }
    asio::error_code error;
    socket_->WaitAtMost(timeoutMS_);
    tls_->Stream.handshake(asio::ssl::stream_base::client, error);
    ThrowIf(error);
}

std::size_t HttpConnection::Read(std::span<std::uint8_t> buffer) {
    if (received_.empty()) {
        if (buffer.size() >= buffer_.size()) return Receive(buffer);
        received_ = std::span(buffer_).first(Receive(buffer_));
    }
    const std::size_t count = std::min(buffer.size(), received_.size());
    std::ranges::copy(received_.first(count), buffer.begin());
    received_ = received_.subspan(count);
    return count;
}

int HttpConnection::ReadByte() {
    if (received_.empty()) received_ = std::span(buffer_).first(Receive(buffer_));
    if (received_.empty()) return -1;
    const std::uint8_t byte = received_.front();
    received_ = received_.subspan(1);
    return byte;
}

std::size_t HttpConnection::Receive(std::span<std::uint8_t> buffer) {
    socket_->WaitAtMost(timeoutMS_);
    const auto place = asio::buffer(buffer.data(), buffer.size());
    asio::error_code error;
    const std::size_t count = tls_ ? tls_->Stream.read_some(place, error) : socket_->read_some(place, error);
    // Whoever reads knows how much has to come, so an end without a farewell is an end like any other.
    if (error == asio::error::eof || error == asio::ssl::error::stream_truncated) return 0;
    ThrowIf(error);
    return count;
}

void HttpConnection::Write(std::span<const std::uint8_t> data) {
    while (!data.empty()) {
        socket_->WaitAtMost(timeoutMS_);
        const auto bytes = asio::buffer(data.data(), data.size());
        asio::error_code error;
        const std::size_t count =
            tls_ ? tls_->Stream.write_some(bytes, error) : socket_->write_some(bytes, error);
        ThrowIf(error);
        data = data.subspan(count);
    }
}

void HttpConnection::Disposing() {
    asio::error_code error;
    socket_->Plain.close(error);
    ThrowIf(error);
}

}  // namespace Varnis::Http
