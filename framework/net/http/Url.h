#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Varnis::Http {

// An address such as "https://host:8443/a folder/file.bin?key=1". Letters that are not allowed in an address
// are percent-escaped, as UTF-8; existing escapes stay. A user name before the host and a "#part" at the end
// are left out, since they are not sent to the server.
class Url {
public:
    // Raises FormatException if the text is no whole address.
    explicit Url(std::string_view text);

    // Returns the address to which a link leads that stands in the page at this address. The link is a whole
    // address, or only its end, such as "/folder/file", "../file", "?key=1" or "//host/file".
    Url Follow(std::string_view link) const;

    // In lower case: "https".
    const std::string& Scheme() const noexcept { return scheme_; }
    // A name, or an IP address. An IPv6 address has no brackets here.
    const std::string& Host() const noexcept { return host_; }
    // The host as it stands in an address: an IPv6 address has brackets, and the port follows unless it is
    // the usual one.
    std::string HostText() const;
    // The usual port of the scheme if the address names none. 0 if the scheme is neither HTTP nor HTTPS.
    std::int32_t Port() const noexcept { return port_; }
    // Never empty: at least "/".
    const std::string& Path() const noexcept { return path_; }
    // Includes the "?". Empty if there is no query.
    const std::string& Query() const noexcept { return query_; }

    std::string ToString() const { return WithoutQuery() + query_; }
    // The address for logs: a query may hold secrets.
    std::string WithoutQuery() const;

private:
    void ReadAuthority(std::string_view authority);

    std::string scheme_;
    std::string host_;
    std::int32_t port_ = 0;
    std::string path_;
    std::string query_;
};

}  // namespace Varnis::Http
