#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"

namespace Gate::Data {

// Proves who a player is, in a way that nobody who sees the proof can use elsewhere or again. At the gate,
// the client shows its public key and gets a question. It signs the question together with the address at
// which it has found the game server, and shows the signature there. From the first login on, the account
// belongs to the key.
struct Passport {
    struct Question {
        std::string Text;  // another one for each login
        // Set for accounts of a former version, which had a digest in place of the key.
        std::string Salt;

        std::string ToText() const { return Salt.empty() ? Text : Text + " " + Salt; }
        static Question Read(std::string_view text);
    };

    std::string Key;
    std::string Places;     // "address:port", several of them with commas between them
    std::string Signature;  // empty at the gate
    std::string Former;     // see ProveFormer

    // `token` is the client's secret. Clients of a former version sent it; now it never leaves the client.
    static Passport Show(std::string_view account, std::string_view token);
    static Passport Answer(std::string_view account, std::string_view token, const Question& question,
                           std::string places);

    // The text that travels in place of a token.
    Varnis::Text ToText() const;
    // Nothing when the token is no passport.
    static std::optional<Passport> Read(std::string_view token);

    bool Answers(std::string_view question) const;
    // Proves that the client knows the digest of a former version, without sending it.
    static std::string ProveFormer(std::string_view digest, std::string_view question, std::string_view key);
    // The digest by which a former version knew the account.
    static std::string FormerDigest(std::string_view salt, std::string_view token);

private:
    std::string Signed(std::string_view question) const;
};

}  // namespace Gate::Data
