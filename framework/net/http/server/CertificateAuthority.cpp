#include "framework/net/http/server/CertificateAuthority.h"

#include <asio/ip/address.hpp>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>

#include "framework/core/base/Exceptions.h"

namespace Varnis::Http {

namespace {

template <auto Free>
struct Freeing {
    void operator()(auto* object) const { Free(object); }
};
using Key = std::unique_ptr<EVP_PKEY, Freeing<EVP_PKEY_free>>;
using X509Certificate = std::unique_ptr<X509, Freeing<X509_free>>;
using Memory = std::unique_ptr<BIO, Freeing<BIO_free>>;

void Require(bool done) {
    if (!done) throw InvalidOperationException("The certificate could not be made.");
}

Key MakeKey() {
    Key key(EVP_EC_gen("P-256"));
    Require(key != nullptr);
    return key;
}

template <class Write>
std::string PemOf(Write write) {
    const Memory memory(BIO_new(BIO_s_mem()));
    Require(write(memory.get()) == 1);
    char* text = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &text);
    return {text, static_cast<std::size_t>(size)};
}

std::string PemOf(X509* certificate) {
    return PemOf([&](BIO* memory) { return PEM_write_bio_X509(memory, certificate); });
}

void AddExtension(X509* certificate, int kind, const std::string& value) {
    const std::unique_ptr<X509_EXTENSION, Freeing<X509_EXTENSION_free>> extension(
        X509V3_EXT_conf_nid(nullptr, nullptr, kind, value.c_str()));
    Require(extension && X509_add_ext(certificate, extension.get(), -1) == 1);
}

// Makes a certificate without extensions and signature. Each gets a name of its own, by which clients tell
// authorities apart.
X509Certificate MakeCertificate(std::string name, EVP_PKEY* key) {
    constexpr long kHour = 3600;
    X509Certificate certificate(X509_new());
    std::uint32_t serial = 0;
    Require(RAND_bytes(reinterpret_cast<unsigned char*>(&serial), sizeof(serial)) == 1);
    X509_set_version(certificate.get(), X509_VERSION_3);
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate.get()), serial);
    // Valid since an hour ago, because clocks differ.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -kHour);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 24 * kHour);
    X509_set_pubkey(certificate.get(), key);
    name += " " + std::to_string(serial);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>(name.c_str()), -1, -1, 0);
    return certificate;
}

}  // namespace

struct CertificateAuthority::Identity {
    Identity() : Certificate(MakeCertificate("Authority of a local server", Own.get())) {
        X509_set_issuer_name(Certificate.get(), X509_get_subject_name(Certificate.get()));
        AddExtension(Certificate.get(), NID_basic_constraints, "critical,CA:TRUE");
        AddExtension(Certificate.get(), NID_key_usage, "critical,keyCertSign");
        Require(X509_sign(Certificate.get(), Own.get(), EVP_sha256()) != 0);
    }

    const Key Own = MakeKey();
    const X509Certificate Certificate;
};

CertificateAuthority::CertificateAuthority()
    : identity_(std::make_unique<Identity>()), certificate_(PemOf(identity_->Certificate.get())) {}
CertificateAuthority::~CertificateAuthority() = default;

CertificateWithKey CertificateAuthority::Issue(const std::vector<std::string>& hosts) const {
    const Key key = MakeKey();
    const X509Certificate certificate = MakeCertificate("Local server", key.get());
    X509_set_issuer_name(certificate.get(), X509_get_subject_name(identity_->Certificate.get()));
    std::string names;
    for (const std::string& host : hosts) {
        asio::error_code isName;
        asio::ip::make_address(host, isName);
        names += (names.empty() ? "" : ",") + std::string(isName ? "DNS:" : "IP:") + host;
    }
    AddExtension(certificate.get(), NID_subject_alt_name, names);
    Require(X509_sign(certificate.get(), identity_->Own.get(), EVP_sha256()) != 0);
    return {PemOf(certificate.get()), PemOf([&](BIO* memory) {
                return PEM_write_bio_PrivateKey(memory, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
            })};
}

}  // namespace Varnis::Http
