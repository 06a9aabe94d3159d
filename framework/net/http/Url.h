#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Varnis::Http {

// An address such as "https://host:8443/a folder/file.bin?key=1". What cannot stand in an address travels
// percent-escaped, as UTF-8; what is escaped already stays so. A user name before the host and a "#part" at
// the end are left out, since no server is told of them.
class Url {
public:
    // FormatException for a text that is no whole address.
    explicit Url(std::string_view text);

    // Where a link leads that stands in the page at this address: a whole address, or one without its
    // beginning, such as "/folder/file", "../file", "?key=1" or "//host/file".
    Url Follow(std::string_view link) const;

    // In lower case: "https".
    const std::string& Scheme() const noexcept { return scheme_; }
    // A name, or an IP address without brackets.
    const std::string& Host() const noexcept { return host_; }
    // As it stands in an address: an IPv6 address in its brackets, and the port unless it is the usual one.
    std::string HostText() const;
    // The usual one of the scheme when the address names none; 0 for a scheme that is neither HTTP nor HTTPS.
    std::int32_t Port() const noexcept { return port_; }
    // At least "/".
    const std::string& Path() const noexcept { return path_; }
    // With its "?"; empty when there is none.
    const std::string& Query() const noexcept { return query_; }

    std::string ToString() const { return WithoutQuery() + query_; }
    // For logs: a query may hold secrets.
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
