#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Varnis {

// Proves that somebody knows a secret, without a way to find it out: whoever has the public half can check
// what was signed, and sign nothing himself. All texts are lower-case hexadecimal digits.
class SigningKey {
public:
    // Always the same for this owner and his secret. It takes some milliseconds, so that trying out secrets
    // takes long.
    SigningKey(std::string_view owner, std::string_view secret);
    ~SigningKey();

    std::string Public() const;
    std::string Sign(std::string_view text) const;
    // False also for what is no key or signature at all.
    static bool IsSigned(std::string_view text, std::string_view signature, std::string_view publicKey);

private:
    struct Pair;
    const std::unique_ptr<const Pair> pair_;
};

// Of such secrets as nobody can guess; with 64 lower-case hexadecimal digits.
std::string Sha256(std::string_view text);

}  // namespace Varnis
