#include <gtest/gtest.h>

#include "gate/server/Gatekeeper.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;

namespace Gate::Server {
namespace {

using Answer = Data::Protocol::ClientEnterGateResponse;
using Data::Passport;

// What a lobby sees when a client logs in.
struct Seen {
    std::int32_t Code = 0;
    std::string Shown;
    std::string Answered;
};

// A lobby where Ann has an account.
class Gate {
public:
    explicit Gate(std::string place = "10.0.0.1:9200") : place_(std::move(place)) {}

    Account& Ann() { return *ann_; }
    Passport::Question Ask() {
        ticket_ = Gatekeeper::NewTicket(Now += std::chrono::milliseconds(1));
        return Passport::Question::Read(keeper_.Ask(*ann_, ticket_));
    }
    std::int32_t Check(const std::string& token, const std::string& network = "home") {
        return keeper_.Check(*ann_, token, {place_, network});
    }
    // What a client sends that was asked last.
    bool Admits(const std::string& answer, const std::string& network = "home") {
        Data::Protocol::ClientEnterServerRequest request;
        request.c2s_gate_token = ticket_;
        request.c2s_login_token = answer;
        return keeper_.Admits(*ann_, request, {place_, network}, Now);
    }
    std::string Answer(const std::string& secret) {
        return Passport::Answer("ann", secret, Ask(), "127.0.0.1:9," + place_).ToText().Str();
    }

    Seen LogIn(const std::string& secret, const std::string& network = "home") {
        Seen seen{.Shown = Passport::Show("ann", secret).ToText().Str()};
        seen.Code = Check(seen.Shown, network);
        if (seen.Code != 200) return seen;
        seen.Answered = Answer(secret);
        if (!Admits(seen.Answered, network)) seen.Code = 500;
        return seen;
    }

    Gatekeeper::Clock::time_point Now = Gatekeeper::Clock::now();

private:
    const std::string place_;
    const Ref<Account> ann_ = MakeRef<Account>();
    Gatekeeper keeper_;
    Text ticket_;
};

TEST(Gatekeeper, WhatOneLobbySeesOpensNoOther) {
    Gate home, others("10.0.0.2:9200");
    ASSERT_EQ(home.LogIn("open sesame").Code, 200);
    const Seen seen = others.LogIn("open sesame");
    ASSERT_EQ(seen.Code, 200);
    EXPECT_FALSE(home.Admits(seen.Shown));
    EXPECT_FALSE(home.Admits(seen.Answered));
    // The owner of the other lobby may pass on the question of this one while Ann logs in there. Her answer
    // does not help them.
    const Passport relayed = Passport::Answer("ann", "open sesame", home.Ask(), "10.0.0.2:9200");
    EXPECT_FALSE(home.Admits(relayed.ToText().Str()));
    EXPECT_EQ(home.LogIn("open sesame").Code, 200);
    EXPECT_EQ(home.LogIn("another").Code, Answer::CODE_ACCOUNT_OR_PASSWORD);
    for (const char* const nonsense : {"", "key", "key  ", "key x y z"}) {
        EXPECT_NE(home.Check(nonsense), 200) << nonsense;
        EXPECT_FALSE(home.Admits(nonsense)) << nonsense;
    }
}

// Somebody may have seen the answer.
TEST(Gatekeeper, AnAnswerCountsOnceAndForTwoMinutes) {
    using namespace std::chrono_literals;
    Gate gate;
    const std::string inTime = gate.Answer("open sesame");
    gate.Now += 119s;
    EXPECT_TRUE(gate.Admits(inTime));
    EXPECT_FALSE(gate.Admits(inTime));
    const std::string late = gate.Answer("open sesame");
    gate.Now += 121s;
    EXPECT_FALSE(gate.Admits(late));
    EXPECT_EQ(gate.LogIn("open sesame").Code, 200);
}

TEST(Gatekeeper, WhoPlayedAFormerVersionStaysWhoHeIs) {
    Gate gate;
    const std::string former = "open sesame";
    ASSERT_TRUE(gate.Ann().KnowsOrLearns(former));
    EXPECT_NE(gate.LogIn("another").Code, 200);
    const Seen seen = gate.LogIn("open sesame");
    EXPECT_EQ(seen.Code, 200);
    EXPECT_EQ(seen.Answered.find(former), std::string::npos);
    EXPECT_EQ(gate.LogIn("open sesame").Code, 200);
    // Others may have seen the former token.
    EXPECT_EQ(gate.Check(former), Answer::CODE_ACCOUNT_OR_PASSWORD);
}

TEST(Gatekeeper, WhoGuessesWaitsAndOthersDoNot) {
    Gate gate;
    ASSERT_EQ(gate.LogIn("open sesame").Code, 200);
    for (int i = 0; i < 9; ++i) EXPECT_NE(gate.Check("a guess", "afar"), 200);
    EXPECT_EQ(gate.LogIn("open sesame", "afar").Code, 200) << "who remembers it in time has not guessed";
    // Wrong answers at the game server count, too.
    for (int i = 0; i < 10; ++i) EXPECT_FALSE(gate.Admits(gate.LogIn("a guess", "afar").Shown, "afar"));
    EXPECT_EQ(gate.LogIn("open sesame", "afar").Code, Answer::CODE_ACCOUNT_OR_PASSWORD);
    EXPECT_EQ(gate.LogIn("open sesame").Code, 200);
}

// He cannot come in, whether he knows the password or not.
TEST(Gatekeeper, WhoComesThroughAForwardedPortHasNotGuessed) {
    Gate gate;
    ASSERT_EQ(gate.LogIn("open sesame").Code, 200);
    for (int i = 0; i < 20; ++i) {
        const Passport answer =
            Passport::Answer("ann", i % 2 == 0 ? "open sesame" : "a guess", gate.Ask(), "203.0.113.1:9200");
        EXPECT_FALSE(gate.Admits(answer.ToText().Str()));
    }
    EXPECT_EQ(gate.LogIn("open sesame").Code, 200);
}

TEST(Guesses, EachFurtherOneTakesLonger) {
    using namespace std::chrono_literals;
    Guesses guesses;
    auto now = Guesses::Clock::now();
    const auto wait = [&] {
        guesses.CountWrong("afar", now);
        const auto begun = now;
        while (guesses.MustWait("afar", now)) now += 1s;
        return now - begun;
    };
    for (int i = 0; i < 9; ++i) EXPECT_EQ(wait(), 0s);
    for (const auto seconds : {1s, 2s, 4s, 8s}) EXPECT_EQ(wait(), seconds);
    for (int i = 0; i < 30; ++i) wait();
    EXPECT_EQ(wait(), 1h);
    // Guesses from many other addresses do not make it forget this one.
    for (int i = 0; i < 1000; ++i) guesses.CountWrong(std::to_string(i), now);
    EXPECT_TRUE(guesses.MustWait("afar", now - 1s));
}

}  // namespace
}  // namespace Gate::Server
