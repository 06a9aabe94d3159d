/*
 * Checks two kinds of socket sessions against real local connections, running most of the tests
 * once for each kind. A test opens the session towards a local server, accepts the other end as a
 * peer, and the two exchange trunks: a 4-byte little-endian length followed by the encoded body.
 * The session reports its events to a writer, which keeps them as lines in a diary that is shared
 * between threads. Tests wait for lines there, and taking lines removes them, so a later check
 * does not see them again. After the rough treatment the typed tests open the session once more to
 * show that it still works.
 */
#include <future>
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Hex.h"
#include "framework/io/stream/FixedEdian.h"
#include "framework/net/sockets/NetSession.h"
#include "framework/net/sockets/NetSessionAsync.h"
#include "tests/framework/core/threading/StepUntil.h"
#include "tests/framework/net/sockets/Notes.h"
#include "tests/framework/net/wire/TestServer.h"

namespace Varnis::Net::Sockets {

using namespace Samples::Talk;
using WireClient::ClosedServer;
using WireClient::FullServer;
using WireClient::TestPeer;
using WireClient::TestServer;

namespace {

using Bytes = std::vector<std::uint8_t>;
using Lines = std::vector<std::string>;

Bytes operator+(Bytes a, const Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

// Encodes the type number and the fields only. The length in front is added by TrunkOf, so tests
// can also build trunks whose length and content do not fit together.
Bytes BodyOf(const Ref<Object>& note) {
    IO::MemoryStream stream;
    Codec()->doEncode(stream, note);
    return stream.ToArray();
}
// The length counts the body without its own four bytes: a body of 14 bytes gives 0e 00 00 00 and
// a trunk of 18 bytes.
Bytes TrunkOf(const Bytes& body) {
    Bytes trunk(4);
    std::size_t position = 0;
    IO::LittleEdian::PutS32(trunk, position, static_cast<std::int32_t>(body.size()));
    return trunk + body;
}
Bytes TrunkOf(const char* text) {
    return TrunkOf(BodyOf(Say(text)));
}

// The two kinds of sessions report errors and ends differently.
template <class Session>
constexpr bool IsAsync = std::is_same_v<Session, NetSessionAsync>;

}  // namespace

// These run under the thread sanitizer, too.
template <class Session>
class NetSessionThreads : public ::testing::Test {
protected:
    // The body of a destructor runs before the members are destroyed, so the session is disposed
    // while the server and the writer still exist.
    ~NetSessionThreads() override { session->Dispose(); }

    std::string Address(std::int32_t port) const { return "127.0.0.1:" + std::to_string(port); }
    bool Open() { return session->Open(Address(server.Port()), Codec(), writer); }
    // Connects and returns the server's end. Waiting for "opened" also removes it and all older
    // lines from the diary, so the caller starts with the events that follow.
    std::unique_ptr<TestPeer> Enter() {
        EXPECT_TRUE(Open());
        auto peer = server.Accept();
        EXPECT_EQ(writer->Heard.TakeUntil("opened").back(), "opened");
        return peer;
    }
    // The report of a failed connection.
    std::string Failure(const std::string& text) const {
        return "error " + std::string(IsAsync<Session> ? "endReceive: " : "") + text;
    }
    // Expects that the session can be opened and used, whatever has happened before.
    void ExpectWorks() {
        // A session that failed or is still connected refuses Open until it is closed, so Close
        // comes first. Its result does not matter here, because the session may be closed already.
        session->Close();
        const auto peer = Enter();
        session->Send(Say("again"));
        EXPECT_EQ(peer->ReadBytes(TrunkOf("again").size()), TrunkOf("again"));
        peer->Write(TrunkOf("yes"));
        EXPECT_EQ(writer->Heard.TakeUntil("received yes").back(), "received yes");
    }

    TestServer server{nullptr};
    const Ref<Session> session = MakeRef<Session>();
    const Ref<Writer> writer = MakeRef<Writer>();
};
using Kinds = ::testing::Types<NetSession, NetSessionAsync>;
TYPED_TEST_SUITE(NetSessionThreads, Kinds);

TYPED_TEST(NetSessionThreads, CarryMessagesBothWays) {
    auto& session = *this->session;
    auto& heard = this->writer->Heard;
    // Sending without a connection is neither an error nor remembered: the lines and the counter
    // checked below begin with "hi".
    session.Send(Say("nobody hears this"));
    EXPECT_FALSE(session.Close());
    EXPECT_EQ(session.RemoteAddress(), std::nullopt);

    const auto peer = this->Enter();
    EXPECT_TRUE(session.IsConnected());
    EXPECT_EQ(session.RemoteAddress()->port(), this->server.Port());
    // A second Open on a connected session is refused and changes nothing, so the URL is still
    // that of the first one.
    EXPECT_FALSE(session.Open("elsewhere:1", Codec(), MakeRef<Writer>()));
    EXPECT_EQ(session.URL(), this->Address(this->server.Port()));

    session.Send(Say("hi", 5));
    // The codec knows no type number for Unknown. The message is left out without a "sent" line,
    // is not counted, and the connection goes on with "b".
    session.Send(Say<Unknown>("nothing of this"));
    session.Send(Say("b"));
    // 0e000000 is the length 14, 01030000 the type 0x301, 05000000 the id 5, 0200 the number of
    // characters, and 6800 6900 are "hi" with two bytes for each character.
    EXPECT_EQ(CUtils::BinToHex(peer->ReadBytes(18)), "0e0000000103000005000000020068006900");
    EXPECT_EQ(peer->ReadBytes(TrunkOf("b").size()), TrunkOf("b"));
    EXPECT_EQ(heard.Take(2), (Lines{"sent hi", "sent b"}));
    EXPECT_EQ(session.TotalSentPackages(), 2);

    // First in single bytes, then several messages at once.
    for (const std::uint8_t byte : TrunkOf("x")) peer->Write({&byte, 1});
    const std::string much(30000, 'm');
    // One write carries three trunks, among them one of about 60000 bytes and one with an empty
    // text. The session must cut them apart by their lengths, however the network splits them.
    peer->Write(TrunkOf(much.c_str()) + TrunkOf("") + TrunkOf("y"));
    EXPECT_EQ(heard.Take(4), (Lines{"received x", "received " + much, "received ", "received y"}));
    EXPECT_EQ(session.TotalRecvPackages(), 4);
    // Received bytes include the four length bytes of each trunk.
    EXPECT_EQ(session.TotalRecvBytes(),
              std::ssize(TrunkOf("x") + TrunkOf(much.c_str()) + TrunkOf("") + TrunkOf("y")));

    EXPECT_TRUE(session.Close());
    EXPECT_EQ(heard.Take(1).front(), "closed");
    EXPECT_FALSE(session.IsConnected());
    this->ExpectWorks();
    // The answer can overtake the counter.
    StepUntil([&] { return session.TotalSentPackages() == 3; }, [] {});
}

TYPED_TEST(NetSessionThreads, BrokenTrunksEndTheConnection) {
    const Bytes body = BodyOf(Say("broken"));
    // The trunk with the extra zero byte announces one byte more than the note needs. Decoding
    // succeeds but leaves that byte over, which is an error of its own.
    const std::string size = std::to_string(body.size() + 1);
    const struct {
        Bytes bytes;
        std::string error;
        bool isCut = false;
    } cases[] = {
        {{0, 0, 0, 0}, "received negative trunk size=0"},
        {{0xFE, 0xFF, 0xFF, 0xFF}, "received negative trunk size=-2"},
        {{1, 0, 0xA0, 0}, "received too long trunk size=10485761"},
        {TrunkOf(body + Bytes{0}), "can not decode full trunk size=" + size + " type=Samples.Talk.Note"},
        // The codec must not read on in the next message.
        {TrunkOf({body.begin(), body.end() - 1}) + TrunkOf("next"), "EOF of stream"},
        {{}, IsAsync<TypeParam> ? "Receive 0 bytes!" : "EOF of stream", true},
        {{5}, IsAsync<TypeParam> ? "Receive 0 bytes!" : "EOF of stream", true},
        {{5, 0, 0, 0, 1}, IsAsync<TypeParam> ? "Receive 0 bytes!" : "EOF of stream", true},
    };
    // A whole message goes ahead of the broken bytes in the same write, so each case also shows
    // that messages before the error are still delivered.
    for (const auto& one : cases) {
        const auto peer = this->Enter();
        peer->Write(TrunkOf("whole") + one.bytes);
        // Only the cut cases need the peer to close. In the others the session must end the
        // connection by itself, while the peer is still there.
        if (one.isCut) peer->Close();
        EXPECT_EQ(this->writer->Heard.Take(3), (Lines{"received whole", this->Failure(one.error), "closed"}));
        EXPECT_FALSE(this->session->IsConnected());
        // A session with threads cannot be opened again before its owner has called Close.
        if (!IsAsync<TypeParam>) EXPECT_FALSE(this->Open());
        // Close returns true if there was still something to close. The asynchronous session has
        // closed itself after the error, while the threaded one waits for its owner.
        EXPECT_EQ(this->session->Close(), !IsAsync<TypeParam>);
    }
    this->ExpectWorks();
}

// Closes and reopens the session from inside each kind of event. The old connection must end with
// exactly one "closed" before the new one reports "opened".
TYPED_TEST(NetSessionThreads, ListenersMayCloseAndOpenAgain) {
    for (const std::string place : {"opened", "received x", "sent a", "error", "closed", "an event"}) {
        // The flag is shared by all copies of this lambda. Without it the second connection would
        // trigger the action again, for example with its own "opened", and the session would be
        // reopened endlessly.
        const auto act = [this, isDone = std::make_shared<std::atomic<bool>>()](INetSession& session) {
            if (isDone->exchange(true)) return;
            session.Close();
            EXPECT_TRUE(this->Open());
        };
        this->writer->Do([=](INetSession& session, const std::string& line) {
            if (line.starts_with(place)) act(session);
        });
        const Listener<INetSession&, const Ref<Object>&> byEvent(
            [=](INetSession& session, const Ref<Object>&) { act(session); });
        if (place == "an event") this->session->OnMessageReceived.Add(byEvent);

        EXPECT_TRUE(this->Open());
        const auto first = this->server.Accept();
        this->session->Send(Say("a"));
        first->Write(TrunkOf("x"));
        // These two events occur only if the connection ends, so here the peer has to end it. In
        // the other cases the action itself closes the session.
        if (place == "error" || place == "closed") first->Close();
        const auto second = this->server.Accept();
        second->Write(TrunkOf("second"));
        // Events of the second connection come only after the end of the first one.
        Lines lines = this->writer->Heard.TakeUntil("received second");
        // Whether errors and "sent a" are reported depends on how far the first connection got
        // before it was closed, so they are removed before the order is compared.
        std::erase_if(lines,
                      [](const std::string& line) { return line.starts_with("error") || line == "sent a"; });
        ASSERT_GE(lines.size(), 3) << place;
        EXPECT_EQ(Lines(lines.end() - 3, lines.end()), (Lines{"closed", "opened", "received second"}))
            << place;
        EXPECT_EQ(std::ranges::count(lines, "closed"), 1) << place;

        this->session->OnMessageReceived.Remove(byEvent);
        this->session->Close();
        this->writer->Heard.TakeUntil("closed");
    }
    this->ExpectWorks();
}

// An exception from "received" is reported and the connection goes on, whereas one from "sent" or
// "opened" ends it. The listener also throws while it is told of an error, which must not lead to
// further reports.
TYPED_TEST(NetSessionThreads, ErrorsOfListeners) {
    this->writer->Do([](INetSession&, const std::string& line) {
        if (line == "received x" || line == "sent a" || line.starts_with("error")) throw Exception("oh");
    });
    {
        const auto peer = this->Enter();
        peer->Write(TrunkOf("x") + TrunkOf("y"));
        EXPECT_EQ(this->writer->Heard.Take(3), (Lines{"received x", "error oh", "received y"}));
        this->session->Send(Say("a"));
        EXPECT_EQ(this->writer->Heard.TakeUntil("closed"), (Lines{"sent a", this->Failure("oh"), "closed"}));
        this->session->Close();
    }
    this->writer->Do([](INetSession&, const std::string& line) {
        if (line == "opened") throw Exception("no");
    });
    EXPECT_TRUE(this->Open());
    const auto peer = this->server.Accept();
    const Lines lines = this->writer->Heard.TakeUntil("closed");
    // The last line is "closed", so the one before it must be the report of the exception.
    EXPECT_NE(lines[lines.size() - 2].find("no"), std::string::npos);
    // The action would throw at the next "opened" as well, so it is removed before the session is
    // used again.
    this->writer->Do(nullptr);
    this->ExpectWorks();
}

// About 18 MB are sent, 300 messages of some 60000 bytes, and nobody reads them. Neither Send nor
// Close may wait for the peer, or this test would hang.
TYPED_TEST(NetSessionThreads, PeerThatDoesNotRead) {
    const auto peer = this->Enter();
    const Ref<Note> much = Say(std::string(30000, 'm'));
    for (int i = 0; i < 300; ++i) this->session->Send(much);
    EXPECT_TRUE(this->session->Close());
    EXPECT_EQ(this->writer->Heard.TakeUntil("closed").back(), "closed");
    this->ExpectWorks();
}

TYPED_TEST(NetSessionThreads, AddressesThatDoNotWork) {
    const ClosedServer closed;
    // In turn: no port, a port that is not a number, too many colons, and a port above 65535.
    for (const std::string address : {"127.0.0.1", "127.0.0.1:http", "::1:80", "127.0.0.1:70000"}) {
        EXPECT_FALSE(this->session->Open(address, Codec(), this->writer));
        const std::string report = this->writer->Heard.Take(1).front();
        const std::string lineBreak = IsAsync<TypeParam> ? "\n" : "/n";
        EXPECT_TRUE(report.starts_with("error " + lineBreak + "[Open:]" + address + lineBreak +
                                       "[InnerException:]" + lineBreak + "[Exception:]"))
            << report;
        // Even a failed attempt must be closed before the next Open, and Close returns true for
        // it.
        EXPECT_FALSE(this->Open());
        EXPECT_TRUE(this->session->Close());
        // Without a connection there is no "closed", except from asynchronous sessions.
        EXPECT_EQ(this->writer->Heard.Take(0), IsAsync<TypeParam> ? Lines{"closed"} : Lines{});
    }
    // A refused connection may show up in Open itself or only after Open has returned true. Both
    // are accepted, each with its own report.
    if (this->session->Open(this->Address(closed.Port()), Codec(), this->writer)) {
        EXPECT_EQ(this->writer->Heard.Take(2), (Lines{"error endReceive: Connection refused", "closed"}));
    } else {
        EXPECT_NE(this->writer->Heard.Take(1).front().find("Connection refused"), std::string::npos);
    }
    EXPECT_THROW(this->session->Open("127.0.0.1:1", Codec(), nullptr), ArgumentNullException);
    this->ExpectWorks();
}

TYPED_TEST(NetSessionThreads, CloseEndsAnAttempt) {
    const FullServer full;
    // Open may block until the attempt ends, so it has a thread of its own. Close returns false as
    // long as the attempt has not begun, which is why it is repeated until it returns true.
    std::thread opening([&] { this->session->Open(full.Address(), Codec(), this->writer); });
    while (!this->session->Close()) std::this_thread::yield();
    opening.join();
    // An asynchronous session writes "closed" first and then the error, a threaded one writes just
    // the error. In both cases the error is the last line.
    const Lines lines = this->writer->Heard.Take(IsAsync<TypeParam> ? 2 : 1);
    EXPECT_NE(lines.back().find("Operation aborted."), std::string::npos) << lines.back();
    this->ExpectWorks();
}

TYPED_TEST(NetSessionThreads, SendAndCloseFromManyThreads) {
    // This server hides the one of the fixture. Connections left over from the loop stay with it,
    // so ExpectWorks accepts its own connection from the other server.
    TestServer server(nullptr);
    const auto open = [&] { this->session->Open(this->Address(server.Port()), Codec(), this->writer); };
    std::atomic<bool> isOver = false;
    std::thread serving([&] {
        while (!isOver) server.Accept()->Write(TrunkOf("x"));
    });
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i) {
        threads.emplace_back([&] {
            while (!isOver) {
                this->session->Send(Say("a"));
                this->session->SetAttribute("last", Value(1));
                std::this_thread::yield();
            }
        });
    }
    for (int i = 0; i < 30; ++i) {
        open();
        // Pauses of 0, 1 and 2 milliseconds let Close meet the connection at different stages.
        std::this_thread::sleep_for(std::chrono::milliseconds(i % 3));
        this->session->Close();
    }
    isOver = true;
    // The serving thread may be waiting in Accept, where it does not see the flag. One more
    // connection wakes it, and without that the join could wait forever.
    open();
    serving.join();
    for (std::thread& thread : threads) thread.join();
    this->session->Close();
    const Lines lines = this->writer->Heard.Take(0);
    // Each "opened" needs its "closed", but an attempt that ended before it was open can add a
    // "closed" of its own.
    EXPECT_GE(std::ranges::count(lines, "closed"), std::ranges::count(lines, "opened"));
    this->ExpectWorks();
}

using ThreadedSessionThreads = NetSessionThreads<NetSession>;

// A length of -1 stands for an empty trunk, unlike 0 or -2, which end the connection. It is
// skipped, and its four bytes are missing from the counter.
TEST_F(ThreadedSessionThreads, EmptyTrunksDoNotCount) {
    const auto peer = Enter();
    peer->Write(Bytes{0xFF, 0xFF, 0xFF, 0xFF} + TrunkOf("x"));
    EXPECT_EQ(writer->Heard.Take(1), Lines{"received x"});
    EXPECT_EQ(session->TotalRecvBytes(), std::ssize(TrunkOf("x")));
    EXPECT_EQ(session->TotalRecvPackages(), 1);
}

TEST_F(ThreadedSessionThreads, CloseDoesNotWaitForeverForAListener) {
    std::promise<void> release;
    // The future can be fetched only once, so "received x" must occur only once in this test.
    writer->Do([&](INetSession&, const std::string& line) {
        if (line == "received x") release.get_future().wait();
    });
    const auto peer = Enter();
    peer->Write(TrunkOf("x"));
    EXPECT_EQ(writer->Heard.Take(1), Lines{"received x"});
    EXPECT_TRUE(session->Close());
    // Events of the next connection come only after the end of the last one, also if an attempt fails in
    // between.
    EXPECT_FALSE(session->Open("127.0.0.1", Codec(), writer));
    EXPECT_TRUE(writer->Heard.Take(1).front().starts_with("error "));
    EXPECT_TRUE(session->Close());
    EXPECT_TRUE(Open());
    // Take(0) does not wait. Nothing may be there yet, because the listener still holds up the end
    // of the first connection.
    EXPECT_EQ(writer->Heard.Take(0), Lines{});
    release.set_value();
    EXPECT_EQ(writer->Heard.Take(2), (Lines{"closed", "opened"}));
}

using AsyncSessionThreads = NetSessionThreads<NetSessionAsync>;

// Open returns before the connection is made, and what is sent until then is kept and follows
// after "opened".
TEST_F(AsyncSessionThreads, MessagesWaitForTheConnection) {
    EXPECT_TRUE(Open());
    session->Send(Say("early"));
    const auto peer = server.Accept();
    EXPECT_EQ(peer->ReadBytes(TrunkOf("early").size()), TrunkOf("early"));
    EXPECT_EQ(writer->Heard.Take(2), (Lines{"opened", "sent early"}));
    session->Close();
    // Closing also cancels the pending receive, whose error arrives after "closed".
    EXPECT_EQ(writer->Heard.Take(2), (Lines{"closed", "error endReceive: Operation aborted."}));
}

// Attributes need no connection. Setting a name again replaces its value, removing an absent one
// does nothing, but reading an absent one throws.
TEST(SessionAttributes, BelongToTheSession) {
    const auto session = MakeRef<NetSession>();
    session->SetAttribute("name", Value("ann"));
    session->SetAttribute("name", Value("bob"));
    session->RemoveAttribute("age");
    EXPECT_EQ(session->GetAttribute("name"), Value("bob"));
    EXPECT_EQ(session->GetAttributeKeys(), std::vector<std::string>{"name"});
    session->RemoveAttribute("name");
    EXPECT_FALSE(session->ContainsAttribute("name"));
    EXPECT_THROW(session->GetAttribute("name"), KeyNotFoundException);
}

}  // namespace Varnis::Net::Sockets
