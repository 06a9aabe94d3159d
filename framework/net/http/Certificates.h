#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

// Who is who in connections over TLS. Certificates and keys are PEM texts.
namespace Varnis::Http {

struct CertificateWithKey {
    std::string Certificate;  // may be followed by those of the authorities above it
    std::string PrivateKey;
};

// Whether to go on with a server that showed this certificate (in its binary form, DER). `error` is empty
// when it was issued for that host by an authority that is trusted here.
using CertificateValidation =
    std::function<bool(std::span<const std::uint8_t> certificate, std::string_view error)>;

// Trusts an authority besides those that the machine trusts, for the life of the process.
void TrustAuthority(std::string_view certificate);

}  // namespace Varnis::Http
