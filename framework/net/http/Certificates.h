#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

// Certificates for connections over TLS. Certificates and keys are PEM texts.
namespace Varnis::Http {

struct CertificateWithKey {
    std::string Certificate;  // may be followed by those of the authorities above it
    std::string PrivateKey;
};

// Decides whether to trust the server that showed this certificate (in DER form). `error` is empty if a
// trusted authority issued the certificate for that host.
using CertificateValidation =
    std::function<bool(std::span<const std::uint8_t> certificate, std::string_view error)>;

// Trusts one more authority, for the life of the process.
void TrustAuthority(std::string_view certificate);

}  // namespace Varnis::Http
