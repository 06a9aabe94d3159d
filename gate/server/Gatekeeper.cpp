#include "gate/server/Gatekeeper.h"

#include "framework/core/util/NumberText.h"
#include "framework/core/util/SigningKey.h"
#include "framework/net/IPUtil.h"
#include "framework/net/NetworkOf.h"
#include "gate/server/Connection.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

using Answer = Data::Protocol::ClientEnterGateResponse;
using Data::Passport;

constexpr std::chrono::minutes kAnswerHolds(2);
// Begins a TokenDigest that holds a key in place of a digest.
constexpr std::string_view kKey = "key ";

bool HasKey(const Account& account) {
    return account.TokenDigest.View().starts_with(kKey);
}

// True when the account has no key yet, or this one. The digests of former versions say nothing about keys.
bool MayBe(const Account& account, const Passport& passport) {
    return !HasKey(account) || account.TokenDigest.View().substr(kKey.size()) == passport.Key;
}

bool IsProved(const Account& account, const Passport& passport, const std::string& question) {
    return MayBe(account, passport) && passport.Answers(question) &&
           (account.Salt.IsNullOrEmpty() ||
            passport.Former == Passport::ProveFormer(account.TokenDigest, question, passport.Key));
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

Text Gatekeeper::NewTicket(Clock::time_point now) {
    return std::to_string(now.time_since_epoch().count());
}

Text Gatekeeper::Ask(const Account& account, const Text& ticket) const {
    return Passport::Question{QuestionFor(account, ticket), account.Salt.Str()}.ToText();
}

bool Gatekeeper::Admits(Account& account, const Data::Protocol::ClientEnterServerRequest& request,
                        const Door& door, Clock::time_point now) {
    const auto isKnown = [](const Text& token, const Text& sent) {
        return !token.IsNullOrEmpty() && token == sent;
    };
    // These tokens travel in the clear, so they open no account that has a key.
    if (!HasKey(account) && (isKnown(account.GateToken, request.c2s_gate_token) ||
                             isKnown(account.SessionToken, request.c2s_session_token)))
        return true;
    const auto passport = Passport::Read(request.c2s_login_token);
    if (!passport || MustWait(account, door) || IsForElsewhere(request.c2s_login_token, door)) return false;
    if (!IsProved(account, *passport, QuestionFor(account, request.c2s_gate_token))) {
        account.Wrong.CountWrong(door.Network);
        return false;
    }
    // Only a ticket from NewTicket has a right answer.
    const Clock::time_point asked{Clock::duration(ParseNumber<Clock::rep>(request.c2s_gate_token))};
    answered_.erase(answered_.begin(), answered_.lower_bound(now - kAnswerHolds));
    if (now - asked > kAnswerHolds || !answered_.insert(asked).second) return false;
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

// Nobody else can answer with this ticket, and so use it up.
std::string Gatekeeper::QuestionFor(const Account& account, const Text& ticket) const {
    return Sha256(account.Uuid.Str() + ticket.Str() + secret_);
}

}  // namespace Gate::Server
