#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/net/http/Certificates.h"

namespace Varnis::Http {

// Makes certificates for local servers, good for a day. Who trusts the authority accepts them:
//
//     const CertificateAuthority authority;
//     TrustAuthority(authority.Certificate());
//     HttpServer server({.Folder = "data", .Tls = authority.Issue({"localhost", "127.0.0.1"})});
class CertificateAuthority {
public:
    // With a key of its own that never leaves this object.
    CertificateAuthority();
    ~CertificateAuthority();

    const std::string& Certificate() const noexcept { return certificate_; }

    // For a server that is reached under any of these names and IP addresses.
    CertificateWithKey Issue(const std::vector<std::string>& hosts) const;

private:
    struct Identity;
    const std::unique_ptr<const Identity> identity_;
    const std::string certificate_;
};

}  // namespace Varnis::Http
