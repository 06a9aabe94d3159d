#include "gate/server/Gatekeeper.h"

#include <algorithm>
#include <utility>

#include "framework/net/IPUtil.h"
#include "framework/net/NetworkOf.h"
#include "gate/server/Connection.h"
#include "gate/server/Players.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

using Answer = Data::Protocol::ClientEnterGateResponse;
using Data::Passport;

constexpr std::chrono::minutes kQuestionHolds(1);
// Begins a TokenDigest that holds a key in place of a digest.
constexpr std::string_view kKey = "key ";

bool HasKey(const Account& account) {
    return account.TokenDigest.View().starts_with(kKey);
}

// True when the account has no key yet, or this one. The digests of former versions say nothing about keys.
bool MayBe(const Account& account, const Passport& passport) {
    return !HasKey(account) || account.TokenDigest.View().substr(kKey.size()) == passport.Key;
}

bool IsOneOf(std::string_view place, std::string_view places) {
    return ("," + std::string(places) + ",").find("," + std::string(place) + ",") != std::string::npos;
}

}  // namespace

Gatekeeper::Door Gatekeeper::DoorOf(const Connection& connection) {
    const asio::ip::tcp::endpoint place = connection.Place();
    return {place.address().is_loopback() ? "" : Net::IPUtil::ToText(place),
            Net::NetworkOf(connection.Address())};
}

bool Gatekeeper::MustWait(const Account& account, const Door& door) {
    return account.Wrong.MustWait(door.Network);
}

std::int32_t Gatekeeper::Check(Account& account, const Text& token, const Door& door) const {
    if (MustWait(account, door)) return Answer::CODE_ACCOUNT_OR_PASSWORD;
    const auto passport = Passport::Read(token);
    const bool isGood =
        passport ? MayBe(account, *passport) : !HasKey(account) && account.KnowsOrLearns(token);
    if (!isGood) account.Wrong.CountWrong(door.Network);
    // A wrong try is only forgotten for a right token, since anybody can show a key.
    if (isGood && !passport) account.Wrong.Forget(door.Network);
    return isGood ? Answer::CODE_OK : Answer::CODE_ACCOUNT_OR_PASSWORD;
}

Text Gatekeeper::Ask(const Account& account, Clock::time_point now) {
    Question& present = questions_[0];
    if (present.Text.empty() || now >= present.Asked + kQuestionHolds)
        questions_[1] = std::exchange(present, {Players::NewToken(), now});
    return Passport::Question{present.Text, account.Salt.Str()}.ToText();
}

bool Gatekeeper::Admits(Account& account, const Text& answer, const Door& door, Clock::time_point now) const {
    const auto passport = Passport::Read(answer);
    if (!passport || MustWait(account, door) || IsForElsewhere(answer, door)) return false;
    if (!MayBe(account, *passport) || !IsProved(account, *passport, now)) {
        account.Wrong.CountWrong(door.Network);
        return false;
    }
    account.TokenDigest = std::string(kKey) + passport->Key;
    account.Salt = nullptr;
    account.Wrong.Forget(door.Network);
    return true;
}

// Another lobby could have got the answer from a client, and use it here.
bool Gatekeeper::IsForElsewhere(const Text& answer, const Door& door) {
    const auto passport = Passport::Read(answer);
    return passport && !door.Place.empty() && !IsOneOf(door.Place, passport->Places);
}

bool Gatekeeper::IsProved(const Account& account, const Passport& passport, Clock::time_point now) const {
    const auto question = std::ranges::find_if(questions_, [&](const Question& one) {
        // Who was asked last has a minute, too.
        return !one.Text.empty() && now < one.Asked + 2 * kQuestionHolds && passport.Answers(one.Text);
    });
    if (question == questions_.end()) return false;
    return account.Salt.IsNullOrEmpty() ||
           passport.Former == Passport::ProveFormer(account.TokenDigest, question->Text, passport.Key);
}

}  // namespace Gate::Server
