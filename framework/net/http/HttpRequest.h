#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/stream/Stream.h"
#include "framework/io/Properties.h"
#include "framework/net/http/Certificates.h"
#include "framework/net/http/Url.h"

namespace Varnis::Http {

// Versions of TLS that a server may choose from.
enum class SslProtocols : std::uint8_t { Tls12 = 1, Tls13 = 2, Tls12AndLater = 3 };

// What is asked of a server, and how.
struct HttpRequest {
    static constexpr std::string_view METHOD_GET = "GET";
    static constexpr std::string_view METHOD_POST = "POST";
    static constexpr std::string_view METHOD_HEAD = "HEAD";  // like GET; nobody should read a body then

    static constexpr std::string_view CONTENT_TYPE_OCTET_STREAM = "application/octet-stream";
    static constexpr std::string_view CONTENT_TYPE_WWW_FORM_URLENCODED = "application/x-www-form-urlencoded";
    static constexpr std::string_view CONTENT_TYPE_TEXT_XML = "text/xml";

    HttpRequest();

    std::string Method{METHOD_GET};
    std::string ContentType{CONTENT_TYPE_OCTET_STREAM};  // of a POST
    std::string Referer;
    std::string Accept = "text/html, image/gif, image/jpeg, *; q=.2, */*; q=.2";
    std::string AcceptLanguage = "zh-CN";
    std::string AcceptEncoding = "identity";
    std::string UserAgent =
        "Mozilla/5.0 (Windows NT 6.1; WOW64) AppleWebKit/537.36 (KHTML, like Gecko) "
        "Chrome/39.0.2171.95 Safari/537.36";
    std::string Connection = "keep-alive";
    std::string CacheControl = "no-cache";

    SslProtocols SslProtocol = SslProtocols::Tls12AndLater;
    // What this client can show to a server that asks who it is, and how to choose from it for a host. It
    // shows the first when nobody chooses, and none when null is chosen.
    std::vector<CertificateWithKey> Certificates;
    std::function<const CertificateWithKey*(std::string_view host,
                                            const std::vector<CertificateWithKey>& certificates)>
        OnLocalCertificateValidation;
    // At first WebClient::ValidateServerCertificate.
    CertificateValidation OnRemoteCertificateValidation;

    // Further lines of the head, by name.
    Properties Params;
    // The body of a POST. Without one, the query of the address is sent.
    std::optional<std::vector<std::uint8_t>> Content;

    // Sends the request; nothing for a method other than those above. A line break inside a field raises
    // ArgumentException.
    void Write(IO::Stream& output, const Url& url) const;
};

}  // namespace Varnis::Http
