#include <gtest/gtest.h>

#include "framework/net/sockets/NetClient.h"
#include "framework/net/sockets/NetSession.h"
#include "framework/net/sockets/NetSessionAsync.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/framework/net/sockets/Notes.h"
#include "tests/framework/net/wire/ManualClock.h"
#include "tests/framework/net/wire/TestServer.h"

namespace Varnis::Net::Client {

using namespace Samples::Talk;
using Request = NetClient::Request;
using Lines = std::vector<std::string>;

namespace {

// Keeps what is sent. The test decides what is received.
class QuietSession : public Sockets::BaseNetSession {
public:
    QuietSession() : BaseNetSession("Quiet") {}

    bool Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
              Ref<INetSessionListener> listener) override {
        peer_ = {url, std::move(codec), std::move(listener)};
        return true;
    }
    bool Close() override {
        const Peer peer = std::exchange(peer_, {});
        if (peer.Listener != nullptr) onClose(peer);
        return peer.Listener != nullptr;
    }
    void Send(const Ref<Object>& data) override { Sent.Write(Text(data)); }
    std::optional<IPEndPoint> RemoteAddress() const override { return std::nullopt; }
    bool IsConnected() const override { return peer_.Listener != nullptr; }

    void Receive(const Ref<Object>& data) { onReceive(peer_, data); }

    Diary Sent;

private:
    static std::string Text(const Ref<Object>& data) {
        const Ref<Note> note = data.Cast<Note>();
        return std::to_string(note->id) + " " + note->text.Str();
    }

    Peer peer_;
};

}  // namespace

class NetClientThreads : public ::testing::Test {
protected:
    NetClientThreads() { client->Connect("somewhere:1"); }
    ~NetClientThreads() override { client->Dispose(); }

    Request::OnResponseHandler Answered() {
        return [this](Request& request) {
            heard.Write("answer " + request.ResponseMessage().Cast<Note>()->text.Str());
        };
    }
    Request::OnRequestTimeoutHandler TimedOut(std::function<void()> then = nullptr) {
        return [this, then](Request& request) {
            heard.Write("timeout " + std::to_string(request.MessageID));
            if (then) then();
        };
    }
    void Ask(const char* text, std::int32_t timeoutMS = 3000, std::function<void()> then = nullptr) {
        client->SendRequest(Say(text, 99), Answered(), TimedOut(std::move(then)), timeoutMS);
    }

    ManualClock clock;
    Diary heard;
    const Ref<QuietSession> session = MakeRef<QuietSession>();
    const Ref<NetClient> client = MakeRef<NetClient>(session, Codec());
};

TEST_F(NetClientThreads, ResponsesFindTheirRequest) {
    Ask("one");
    Ask("two");
    client->SendResponse(Say("reply"), 42);
    client->Send(Say("notice", 7));
    EXPECT_EQ(session->Sent.Take(4), (Lines{"1 one", "2 two", "42 reply", "7 notice"}));
    session->Receive(Say("second", 2));
    session->Receive(Say("push", 0));
    session->Receive(Say("second again", 2));
    session->Receive(Say("first", 1));
    EXPECT_EQ(heard.Take(2), (Lines{"answer second", "answer first"}));

    RecordedLog::Take();
    using Typed = NetClient::TRequest<Note, OtherNote>;
    const auto show = [this](Typed& request) { heard.Write(request.TResponseMessage()->text.Str()); };
    for (int i = 0; i < 2; ++i) client->SendTRequest<Note, OtherNote>(Say("typed"), show, nullptr, 3000);
    session->Receive(Say<OtherNote>("typed answer", 3));
    session->Receive(Say("another type", 4));
    EXPECT_EQ(heard.Take(1), Lines{"typed answer"});
    EXPECT_EQ(RecordedLog::Take(), Lines{"ERROR NetClient.Request - Specified cast is not valid."});
}

TEST_F(NetClientThreads, TimeOutsComeOnce) {
    Ask("slow");
    Ask("patient", 10000);
    clock.Advance(3000);
    // The client checks once a second. At exactly the time limit, no request is late yet.
    std::this_thread::sleep_for(std::chrono::milliseconds(1100));
    EXPECT_EQ(heard.Take(0), Lines{});
    clock.Advance(1);
    EXPECT_EQ(heard.Take(1), Lines{"timeout 1"});
    session->Receive(Say("too late", 1));
    session->Receive(Say("in time", 2));
    EXPECT_EQ(heard.Take(1), Lines{"answer in time"});
}

TEST_F(NetClientThreads, TimeOutHandlersMaySendAndDispose) {
    Ask("one", 0, [this] { Ask("again"); });
    Ask("two", 0, [this] { client->Dispose(); });
    Ask("three", 0);
    clock.Advance(1);
    EXPECT_EQ(heard.Take(2), (Lines{"timeout 1", "timeout 2"}));
    client->Dispose();
    EXPECT_EQ(session->Sent.Take(4), (Lines{"1 one", "2 two", "3 three", "4 again"}));
    EXPECT_EQ(heard.Take(0), Lines{});
}

TEST_F(NetClientThreads, DisposeWaitsForARunningHandler) {
    bool hasEnded = false;
    Ask("one", 0, [&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        hasEnded = true;
    });
    Ask("two", 0);
    clock.Advance(1);
    EXPECT_EQ(heard.Take(1), Lines{"timeout 1"});
    client->Dispose();
    EXPECT_TRUE(hasEnded);
}

TEST_F(NetClientThreads, TheEndOfAConnectionForgetsRequests) {
    Ask("one", 0);
    session->Close();
    client->Connect("somewhere:1");
    session->Receive(Say("from the last connection", 1));
    Ask("two", 0);
    clock.Advance(1);
    EXPECT_EQ(heard.Take(1), Lines{"timeout 2"});
}

// Uses real sessions of both kinds, whose threads run beside the one for time-outs.
TEST_F(NetClientThreads, WorkOverSockets) {
    for (const Ref<INetSession>& real : {Ref<INetSession>(MakeRef<Sockets::NetSession>()),
                                         Ref<INetSession>(MakeRef<Sockets::NetSessionAsync>())}) {
        WireClient::TestServer server(nullptr);
        const auto asking = MakeRef<NetClient>(real, Codec());
        EXPECT_TRUE(asking->Connect("127.0.0.1:" + std::to_string(server.Port())));
        const auto peer = server.Accept();
        asking->SendRequest(
            Say("question"),
            [&](Request& request) {
                heard.Write("answer " + request.ResponseMessage().Cast<Note>()->text.Str());
                request.Client()->SendRequest(Say("silence!"), nullptr, TimedOut([&] { asking->Dispose(); }),
                                              0);
            },
            nullptr, 3000);
        // The server sends the question back, which counts as its answer.
        const std::size_t size = 4 + 4 + 4 + 2 + 2 * 8;
        peer->Write(peer->ReadBytes(size));
        EXPECT_EQ(heard.Take(1), Lines{"answer question"});
        EXPECT_EQ(peer->ReadBytes(size).size(), size);
        clock.Advance(1);
        EXPECT_EQ(heard.Take(1), Lines{"timeout 2"});
        asking->Dispose();
        EXPECT_FALSE(asking->IsConnected());
    }
}

}  // namespace Varnis::Net::Client
