#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Varnis {

// A pair of keys made from a secret. With the public key, others can check what was signed; they can neither
// sign nor find out the secret. Keys and signatures are lower-case hexadecimal digits.
class SigningKey {
public:
    // The same owner and secret always give the same keys. This takes some milliseconds on purpose, so that
    // trying out many secrets takes long.
    SigningKey(std::string_view owner, std::string_view secret);
    ~SigningKey();

    std::string Public() const;
    std::string Sign(std::string_view text) const;
    // False also when a text is no key or no signature at all.
    static bool IsSigned(std::string_view text, std::string_view signature, std::string_view publicKey);

private:
    struct Pair;
    const std::unique_ptr<const Pair> pair_;
};

// The digest as 64 lower-case hexadecimal digits. It hides only secrets that nobody can guess.
std::string Sha256(std::string_view text);

}  // namespace Varnis
