#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/net/http/Certificates.h"

namespace Varnis::Http {

// Makes certificates for local servers, valid for a day. Clients that trust the authority accept them:
//
//     const CertificateAuthority authority;
//     TrustAuthority(authority.Certificate());
//     HttpServer server({.Folder = "data", .Tls = authority.Issue({"localhost", "127.0.0.1"})});
class CertificateAuthority {
public:
    // Makes a new key, which never leaves this object.
    CertificateAuthority();
    ~CertificateAuthority();

    const std::string& Certificate() const noexcept { return certificate_; }

    // Makes a certificate for a server that is reached under these names and IP addresses.
    CertificateWithKey Issue(const std::vector<std::string>& hosts) const;

private:
    struct Identity;
    const std::unique_ptr<const Identity> identity_;
    const std::string certificate_;
};

}  // namespace Varnis::Http
