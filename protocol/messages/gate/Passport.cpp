#include "protocol/messages/gate/Passport.h"

#include <algorithm>
#include <utility>

#include "framework/core/util/SigningKey.h"

using namespace Varnis;

namespace Gate::Data {

namespace {

constexpr std::string_view kMark = "key";

// Takes the first word off the text, with the blank behind it.
std::string TakeWord(std::string_view& text) {
    const std::string word(text.substr(0, text.find(' ')));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    return word;
}

}  // namespace

Passport::Question Passport::Question::Read(std::string_view text) {
    std::string question = TakeWord(text);
    return {std::move(question), TakeWord(text)};
}

Passport Passport::Show(std::string_view account, std::string_view token) {
    return {SigningKey(account, token).Public(), "", "", ""};
}

Passport Passport::Answer(std::string_view account, std::string_view token, const Question& question,
                          std::string places) {
    const SigningKey key(account, token);
    Passport passport{key.Public(), std::move(places), "", ""};
    passport.Signature = key.Sign(passport.Signed(question.Text));
    if (!question.Salt.empty())
        passport.Former = ProveFormer(FormerDigest(question.Salt, token), question.Text, passport.Key);
    return passport;
}

Text Passport::ToText() const {
    std::string text(kMark);
    for (const std::string* const word : {&Key, &Places, &Signature, &Former}) (text += ' ') += *word;
    return text;
}

std::optional<Passport> Passport::Read(std::string_view token) {
    if (TakeWord(token) != kMark) return {};
    Passport passport;
    for (std::string* const word : {&passport.Key, &passport.Places, &passport.Signature, &passport.Former})
        *word = TakeWord(token);
    return passport;
}

std::string Passport::Signed(std::string_view question) const {
    return std::string(question) + " " + Places;
}

bool Passport::Answers(std::string_view question) const {
    return SigningKey::IsSigned(Signed(question), Signature, Key);
}

std::string Passport::ProveFormer(std::string_view digest, std::string_view question, std::string_view key) {
    return Sha256(std::string(digest) + std::string(question) + std::string(key));
}

std::string Passport::FormerDigest(std::string_view salt, std::string_view token) {
    return Sha256(std::string(salt) + std::string(token));
}

}  // namespace Gate::Data
