/*
 * Stacks an optional TLS stream and a read buffer on a TcpClient. StartTls prepares the trust and
 * the expected host and does the handshake; after it, Receive and Write go through tls_, which
 * calls back into the client's read_some and write_some. BeginStep comes before each TLS
 * operation, so that all socket calls within it share one time limit. The trusted authorities are
 * one store for the whole process.
 */
#include "framework/net/http/HttpConnection.h"

#include <algorithm>
#include <asio/ssl.hpp>

namespace Varnis::Http {

namespace {

constexpr std::size_t kBufferSize = 16 << 10;

// ---- Trust

// Loaded once, since a machine trusts more than a hundred authorities.
X509_STORE* TrustedAuthorities() {
    static X509_STORE* const store = [] {
        X509_STORE* made = X509_STORE_new();
        X509_STORE_set_default_paths(made);
        return made;
    }();
    return store;
}

// OpenSSL calls this once for the certificate of a server, with a pointer to the request.
int ValidateServer(X509_STORE_CTX* certificates, void* request) {
    // OpenSSL's own check only supplies the error text. The request's callback has the last word,
    // and its answer decides whether the handshake goes on.
    const bool isValid = X509_verify_cert(certificates) == 1;
    const char* const error =
        isValid ? "" : X509_verify_cert_error_string(X509_STORE_CTX_get_error(certificates));
    // An exception must not pass through the C code of OpenSSL, so it counts as a refusal.
    try {
        std::vector<std::uint8_t> bytes;
        X509* const certificate = X509_STORE_CTX_get0_cert(certificates);
        // Without a target, i2d_X509 only returns the length. A negative result, which means
        // failure, becomes 0.
        bytes.resize(static_cast<std::size_t>(std::max(i2d_X509(certificate, nullptr), 0)));
        // i2d_X509 moves the pointer it is given past the written bytes, hence a separate
        // variable.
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
    // Each version is allowed unless the request names the other one. Tls12 makes both bounds 1.2,
    // Tls13 makes both 1.3, and any other value gives the range from 1.2 to 1.3.
    const bool hasTls12 = request.SslProtocol != SslProtocols::Tls13;
    const bool hasTls13 = request.SslProtocol != SslProtocols::Tls12;
    SSL_CTX_set_min_proto_version(handle, hasTls12 ? TLS1_2_VERSION : TLS1_3_VERSION);
    SSL_CTX_set_max_proto_version(handle, hasTls13 ? TLS1_3_VERSION : TLS1_2_VERSION);
    // Renegotiation would check the server again, when the request may be gone.
    context.set_options(SSL_OP_NO_RENEGOTIATION);
    // The "set1" call takes a reference of its own, so the shared store survives when this context
    // is freed.
    SSL_CTX_set1_cert_store(handle, TrustedAuthorities());
    context.set_verify_mode(asio::ssl::verify_peer);
    // This replaces OpenSSL's check, which is why ValidateServer calls X509_verify_cert itself.
    // Only the address of the request is stored, so the request must live until the handshake is
    // over.
    SSL_CTX_set_cert_verify_callback(handle, ValidateServer, const_cast<HttpRequest*>(&request));

    const std::vector<CertificateWithKey>& own = request.Certificates;
    // The first certificate is the default. The callback, if set, overrides it, and may return
    // null to show none.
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
    // The store takes its own reference, so freeing `authority` at the end is right in both cases.
    // Text that is not PEM leaves it null.
    if (!authority || X509_STORE_add_cert(TrustedAuthorities(), authority.get()) != 1)
        throw FormatException("This is no certificate.");
}

// ---- The connection

struct HttpConnection::Tls {
    Tls(asio::ssl::context made, Net::TcpClient& client)
        : Context(std::move(made)), Stream(client, Context) {}

    // Declared before Stream, since members are built in this order and Stream needs the finished
    // context.
    asio::ssl::context Context;
    asio::ssl::stream<Net::TcpClient&> Stream;
};

HttpConnection::HttpConnection(std::int32_t timeoutMS, std::int32_t bufferSize)
    : client_({.TimeoutMS = timeoutMS, .BufferSize = bufferSize}), buffer_(kBufferSize) {}

// Defined here because Tls is complete only in this file, and unique_ptr needs the complete type
// to delete it.
HttpConnection::~HttpConnection() = default;

void HttpConnection::StartTls(const std::string& host, const HttpRequest& request) {
    tls_ = std::make_unique<Tls>(MakeContext(host, request), client_);
    SSL* const handle = tls_->Stream.native_handle();
    X509_VERIFY_PARAM* const wanted = SSL_get0_param(handle);
    // Succeeds only if `host` is an IP address, which the certificate must then contain. Otherwise
    // the name is checked, and also sent to the server so that it can choose a certificate; that
    // extension does not allow addresses. Both must be set before the handshake.
    if (X509_VERIFY_PARAM_set1_ip_asc(wanted, host.c_str()) != 1) {
        X509_VERIFY_PARAM_set1_host(wanted, host.c_str(), 0);
        SSL_set_tlsext_host_name(handle, host.c_str());
    }
    asio::error_code error;
    client_.BeginStep();
    tls_->Stream.handshake(asio::ssl::stream_base::client, error);
    Net::TcpClient::ThrowIf(error);
}

std::size_t HttpConnection::Read(std::span<std::uint8_t> buffer) {
    if (received_.empty()) {
        // A large read skips the buffer and saves a copy: 32 KiB goes straight to the caller, 1
        // KiB through the 16 KiB buffer.
        if (buffer.size() >= buffer_.size()) return Receive(buffer);
        received_ = std::span(buffer_).first(Receive(buffer_));
    }
    // With 100 bytes buffered and room for 300, this returns the 100 and does not wait for more.
    const std::size_t count = std::min(buffer.size(), received_.size());
    std::ranges::copy(received_.first(count), buffer.begin());
    received_ = received_.subspan(count);
    return count;
}

int HttpConnection::ReadByte() {
    if (received_.empty()) received_ = std::span(buffer_).first(Receive(buffer_));
    // Still empty after Receive means the end of the stream.
    if (received_.empty()) return -1;
    const std::uint8_t byte = received_.front();
    received_ = received_.subspan(1);
    return byte;
}

std::size_t HttpConnection::Receive(std::span<std::uint8_t> buffer) {
    if (!tls_) return client_.Read(buffer);
    client_.BeginStep();
    asio::error_code error;
    const std::size_t count = tls_->Stream.read_some(asio::buffer(buffer.data(), buffer.size()), error);
    // Many servers close the connection without ending TLS first, so that counts as a normal end.
    if (error == asio::error::eof || error == asio::ssl::error::stream_truncated) return 0;
    Net::TcpClient::ThrowIf(error);
    return count;
}

void HttpConnection::Write(std::span<const std::uint8_t> data) {
    if (!tls_) return client_.Write(data);
    while (!data.empty()) {
        client_.BeginStep();
        asio::error_code error;
        const std::size_t count = tls_->Stream.write_some(asio::buffer(data.data(), data.size()), error);
        Net::TcpClient::ThrowIf(error);
        data = data.subspan(count);
    }
}

}  // namespace Varnis::Http
