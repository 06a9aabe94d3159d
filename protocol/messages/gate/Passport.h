#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"

namespace Gate::Data {

// How a player proves who he is, so that nobody who sees it can pass for him elsewhere. At the gate he shows
// his key, and is asked something. He signs this together with the place at which he has found the game
// server, and shows it there. From the first time on, the account belongs to the key.
struct Passport {
    struct Question {
        std::string Text;  // another one every minute
        // Of an account that a former version has made: it had a digest in place of the key.
        std::string Salt;

        std::string ToText() const { return Salt.empty() ? Text : Text + " " + Salt; }
        static Question Read(std::string_view text);
    };

    std::string Key;
    std::string Places;     // "address:port", several of them with commas between them
    std::string Signature;  // empty at the gate
    std::string Former;     // see ProveFormer

    // The token is the digest that former clients have sent, and stays with the client now.
    static Passport Show(std::string_view account, std::string_view token);
    static Passport Answer(std::string_view account, std::string_view token, const Question& question,
                           std::string places);

    // What travels in the place of a token.
    Varnis::Text ToText() const;
    // Empty for any other token.
    static std::optional<Passport> Read(std::string_view token);

    bool Answers(std::string_view question) const;
    // Knows the digest of a former version, without telling it.
    static std::string ProveFormer(std::string_view digest, std::string_view question, std::string_view key);
    // That digest.
    static std::string FormerDigest(std::string_view salt, std::string_view token);

private:
    std::string Signed(std::string_view question) const;
};

}  // namespace Gate::Data
