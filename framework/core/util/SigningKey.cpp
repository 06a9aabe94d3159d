/*
 * Derives an Ed25519 key from an owner and a secret, signs texts with it and checks signatures
 * through OpenSSL. The constructor stretches the secret into a seed that serves as the raw private
 * key, and Public and Sign work from that key alone. IsSigned needs no secret and is therefore
 * static. Failures while making a key or signing throw, whereas a malformed key or signature only
 * makes the check false.
 */
#include "framework/core/util/SigningKey.h"

#include <array>
#include <cstdint>
#include <openssl/evp.h>
#include <openssl/sha.h>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Hex.h"
#include "framework/core/util/Utf16.h"

namespace Varnis {

namespace {

// Sizes in bytes, as Ed25519 has them.
constexpr std::size_t kKeySize = 32;
constexpr std::size_t kSignatureSize = 64;
// Part of the derivation: another count gives other keys for the same owner and secret.
constexpr int kRounds = 10'000;

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Context = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

Context NewContext() {
    return {EVP_MD_CTX_new(), EVP_MD_CTX_free};
}

void Require(int result) {
    // OpenSSL reports failure as 0 or as a negative number, so only 1 passes.
    if (result != 1) throw NotSupportedException("This machine cannot sign.");
}

}  // namespace

struct SigningKey::Pair {
    Key Secret;
};

SigningKey::SigningKey(std::string_view owner, std::string_view secret)
    : pair_([&] {
          std::array<std::uint8_t, kKeySize> seed;
          // The owner serves as the salt, so two owners with the same secret get different keys.
          Require(PKCS5_PBKDF2_HMAC(secret.data(), static_cast<int>(secret.size()), BytesOf(owner).data(),
                                    static_cast<int>(owner.size()), kRounds, EVP_sha256(), seed.size(),
                                    seed.data()));
          return new Pair{{EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, seed.data(), seed.size()),
                           EVP_PKEY_free}};
      }()) {
    // OpenSSL returns a null key on failure.
    Require(pair_->Secret != nullptr);
}
// Defined here because the unique_ptr needs the complete Pair to delete it.
SigningKey::~SigningKey() = default;

std::string SigningKey::Public() const {
    std::array<std::uint8_t, kKeySize> key;
    std::size_t size = key.size();
    Require(EVP_PKEY_get_raw_public_key(pair_->Secret.get(), key.data(), &size));
    return CUtils::BinToHex(key);
}

std::string SigningKey::Sign(std::string_view text) const {
    std::array<std::uint8_t, kSignatureSize> signature;
    std::size_t size = signature.size();
    const Context context = NewContext();
    // No digest is named, since Ed25519 does its own hashing and OpenSSL refuses one here. It also
    // takes the whole text in a single call, not piece by piece.
    Require(EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, pair_->Secret.get()));
    Require(EVP_DigestSign(context.get(), signature.data(), &size, BytesOf(text).data(), text.size()));
    return CUtils::BinToHex(signature);
}

bool SigningKey::IsSigned(std::string_view text, std::string_view signature, std::string_view publicKey) {
    // Demands exactly 128 digits of signature and 64 of key before anything is decoded.
    if (signature.size() != 2 * kSignatureSize || publicKey.size() != 2 * kKeySize) return false;
    std::vector<std::uint8_t> signedBytes, keyBytes;
    try {
        signedBytes = CUtils::HexToBin(signature);
        keyBytes = CUtils::HexToBin(publicKey);
    } catch (const FormatException&) {
        return false;
    }
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, keyBytes.data(), keyBytes.size()),
                  EVP_PKEY_free);
    const Context context = NewContext();
    // The null test must come first, as the key is used right after it. Any result but 1, errors
    // included, counts as not signed.
    return key != nullptr && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), signedBytes.data(), signedBytes.size(), BytesOf(text).data(),
                            text.size()) == 1;
}

std::string Sha256(std::string_view text) {
    std::array<std::uint8_t, SHA256_DIGEST_LENGTH> digest;
    SHA256(BytesOf(text).data(), text.size(), digest.data());
    return CUtils::BinToHex(digest);
}

}  // namespace Varnis
