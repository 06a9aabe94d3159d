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

// A request to a web server.
struct HttpRequest {
    static constexpr std::string_view METHOD_GET = "GET";
    static constexpr std::string_view METHOD_POST = "POST";
    static constexpr std::string_view METHOD_HEAD = "HEAD";  // as GET, but the answer has no body to read

    static constexpr std::string_view CONTENT_TYPE_OCTET_STREAM = "application/octet-stream";
    static constexpr std::string_view CONTENT_TYPE_WWW_FORM_URLENCODED = "application/x-www-form-urlencoded";
    static constexpr std::string_view CONTENT_TYPE_TEXT_XML = "text/xml";

    HttpRequest();

    std::string Method{METHOD_GET};
    std::string ContentType{CONTENT_TYPE_OCTET_STREAM};  // only sent with a POST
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
    // The certificates that this client can show to a server, and a function that chooses one for a host.
    // Without the function, the client shows the first; if the function returns null, it shows none.
    std::vector<CertificateWithKey> Certificates;
    std::function<const CertificateWithKey*(std::string_view host,
                                            const std::vector<CertificateWithKey>& certificates)>
        OnLocalCertificateValidation;
    // WebClient::ValidateServerCertificate, unless set.
    CertificateValidation OnRemoteCertificateValidation;

    // Further lines of the head, by name.
    Properties Params;
    // The body of a POST. If empty, the query of the address is sent.
    std::optional<std::vector<std::uint8_t>> Content;

    // Sends the request. Does nothing for a method other than GET, HEAD and POST. Raises ArgumentException if
    // a field contains a line break.
    void Write(IO::Stream& output, const Url& url) const;
};

}  // namespace Varnis::Http
