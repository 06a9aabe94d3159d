#include <gtest/gtest.h>

#include "framework/core/util/Format.h"
#include "framework/net/wire/WireClient.h"
#include "tests/framework/net/wire/FakeTransport.h"
#include "tests/framework/net/wire/Game.h"
#include "tests/framework/net/wire/ManualClock.h"

namespace Varnis::WireClient {

using namespace Samples::Game;
using Wire::MessageType;

namespace {

// The state of a task: "open", "done", "null" or its error.
template <class T>
std::string TextOf(const Task<T>& task) {
    if (!task.IsCompleted()) return "open";
    try {
        return Format("{0}", Value(task.GetResult()).IsNull() ? "null" : "done");
    } catch (const std::exception& error) {
        return error.what();
    }
}

}  // namespace

// Notes the events of a client, in their order.
class ConnectorTest : public ::testing::Test {
protected:
    using Log = std::vector<std::string>;

    ConnectorTest() {
        client->NetError.Add([this](const std::exception_ptr& error) {
            log.push_back(std::string("error ") + ExceptionExt::ErrorOf(error).what());
        });
        client->OnConnected.Add(
            [this](const Wire::SystemHandshakeAck&, const Ref<Object>&) { log.push_back("connected"); });
        client->OnDisconnected.Add([this](CloseReason reason, const Text& text) {
            log.push_back(Format("disconnected {0} {1}", reason, text));
        });
    }

    void Connect() {
        client->Connect("server", 1, 15000, nullptr);
        server.Accept();
        client->Update();
        log.clear();
    }

    ResponseCallback Note(std::string name) {
        return [this, name](const WireException* error, const Ref<Object>& response) {
            log.push_back(name + " " +
                          (error != nullptr ? error->Message() : response->GetType().FullName()));
        };
    }

    // Returns the notes since the last call.
    Log Notes() { return std::exchange(log, {}); }

    ManualClock clock;
    FakeTransports transports;
    std::unique_ptr<WireClient> client = std::make_unique<WireClient>(GameCodec::Shared());
    FakeTransport& server = transports.Last();
    Log log;
};

TEST_F(ConnectorTest, ConnectsAndTellsInOrder) {
    EXPECT_EQ(client->RequestTimeoutMS(), 3000);
    EXPECT_TRUE(client->Connect("server:7", 15000, Join(), [&](const Ref<Object>& token) {
        log.push_back(Format("token {0}", token.Cast<JoinResponse>()->room));
    }));
    EXPECT_EQ(server.Port, 7);
    EXPECT_EQ(client->RequestTimeoutMS(), 15000);
    EXPECT_FALSE(client->Connect("server", 8, 15000, nullptr));
    EXPECT_FALSE(client->Connected());

    server.Accept(Joined(12));
    EXPECT_TRUE(client->Connected());
    EXPECT_EQ(client->ConnectedToken().Cast<JoinResponse>()->room, 12);
    EXPECT_EQ(Notes(), Log{});
    client->Update();
    EXPECT_EQ(Notes(), (Log{"connected", "token 12"}));

    server.Close(CloseReason::KickByServer, "double login");
    EXPECT_FALSE(client->Connected());
    client->Update();
    EXPECT_EQ(Notes(), Log{"disconnected KickByServer double login"});
}

TEST_F(ConnectorTest, AddressesCanBeMapped) {
    HashMap<Text, Text> map;
    map.Put("one", "two");
    map.Put("three:3", "four:4");
    WireClientFactory::Instance()->SetAddressMapping(map);
    struct Case {
        const char* address;
        std::string host;
        std::int32_t port;
    };
    for (const Case& expected : {Case{"one:1", "two", 1}, {"three:3", "four", 4}, {"three:5", "three", 5}}) {
        client->Connect(expected.address, 15000, nullptr);
        EXPECT_EQ(server.Host, expected.host);
        EXPECT_EQ(client->ConnectPort(), expected.port);
        client->Disconnect();
    }
    EXPECT_THROW(client->Connect("nowhere", 15000, nullptr), FormatException);
}

TEST_F(ConnectorTest, ConnectTasksEndWhateverHappens) {
    const auto first = client->ConnectAsync("server", 1, 15000, nullptr);
    const auto second = client->ConnectAsync("server", 1, 15000, nullptr);
    EXPECT_EQ(TextOf(first), "open");
    EXPECT_EQ(TextOf(second), "the socket already connected!");
    server.Close(CloseReason::Error, "refused");
    client->Update();
    EXPECT_EQ(TextOf(first), "refused");

    const auto third = client->ConnectAsync("server:1", 15000, nullptr);
    server.Accept(Joined(1));
    client->Update();
    EXPECT_EQ(TextOf(third), "done");
    client->Disconnect();

    server.Failure = std::make_exception_ptr(Exception("no such host"));
    const auto fourth = client->ConnectAsync("server", 1, 15000, nullptr);
    EXPECT_EQ(TextOf(fourth), "no such host");
    EXPECT_THROW(fourth.GetResult(), WireException);
    server.Failure = nullptr;

    const auto fifth = client->ConnectAsync("server", 1, 15000, nullptr);
    client->Dispose();
    EXPECT_EQ(TextOf(fifth), "the socket already disconnected!");
}

TEST_F(ConnectorTest, AnswersFindTheirRequests) {
    Connect();
    client->Request(Join(), Note("first"));
    client->Request(Join(), Note("second"));
    ASSERT_EQ(server.Messages.size(), 2u);
    const std::uint32_t id = server.Messages[0].SendID;
    EXPECT_EQ(id, 1u);
    EXPECT_EQ(server.Messages[1].SendID, id + 1);

    server.Respond(id + 1, Joined(2));
    server.Respond(id, MakeRef<OtherResponse>());
    server.Respond(id, Joined(1));  // ignored, since this request already has its answer
    EXPECT_EQ(Notes(), Log{});
    client->Update();
    EXPECT_EQ(Notes(), (Log{"second Samples.Game.JoinResponse", "first Samples.Game.OtherResponse"}));
    EXPECT_EQ(client->GetLastResponse<JoinResponse>()->room, 2);
    client->SetIsSaveResponse(false);
    EXPECT_EQ(client->GetLastResponse<JoinResponse>(), nullptr);

    EXPECT_THROW(client->Request(MakeRef<Unknown>(), Note("unknown")), IOException);
}

TEST_F(ConnectorTest, TypedRequestsRefuseOtherAnswers) {
    Connect();
    int rooms = 0;
    const auto onRoom = [&](const WireException*, const Ref<JoinResponse>& response) {
        rooms += response->room;
    };
    client->Request<JoinResponse>(Join(), onRoom);
    client->Request<JoinResponse>(Join(), onRoom);
    const auto good = client->RequestAsync<JoinResponse>(Join());
    const auto bad = client->RequestAsync<JoinResponse>(Join());
    server.Respond(1, Joined(5));
    server.Respond(2, MakeRef<OtherResponse>());
    server.Respond(3, Joined(5));
    server.Respond(4, MakeRef<OtherResponse>());
    client->Update();
    EXPECT_EQ(rooms, 5);
    EXPECT_EQ(good.GetResult()->room, 5);
    EXPECT_THROW(bad.GetResult(), WireException);
    const std::string error = "error " + InvalidCastException().Message();
    EXPECT_EQ(Notes(), (Log{error, error}));
}

TEST_F(ConnectorTest, EventsAccompanyRequests) {
    Connect();
    bool mayGo = true;
    client->OnBeforeRequest.Add(
        [&](const std::string& route, const Ref<Object>&, const Value& state, bool& go) {
            log.push_back("before " + route + " " + state.ToString());
            go = mayGo;
        });
    client->OnRequestStart.Add(
        [&](const std::string&, const Ref<Object>&, const Value&) { log.push_back("start"); });
    client->OnRequestEnd.Add([&](const std::string&, const WireException*, const Ref<Object>&, const Value&) {
        log.push_back("end");
        throw Exception("listener");
    });
    client->Request(Join(), Note("answer"), Value("silent"));
    server.Respond(1, Joined(1));
    client->Update();
    EXPECT_EQ(Notes(), (Log{"before Samples.Game.JoinRequest silent", "start", "end", "error listener",
                            "answer Samples.Game.JoinResponse"}));

    mayGo = false;
    client->Request(Join(), Note("answer"));
    const auto refused = client->RequestAsync(Join());
    EXPECT_EQ(TextOf(refused), "The request was refused.");
    EXPECT_EQ(server.Messages.size(), 1u);
}

TEST_F(ConnectorTest, RequestsTimeOutOnce) {
    Connect();
    client->Request(Join(), [&](const WireException* error, const Ref<Object>&) {
        EXPECT_TRUE(error->Timeout());
        log.push_back(error->Message());
    });
    client->RequestBinary(IO::BinaryMessage::FromRoute(0x201),
                          [&](const WireException* error, const IO::BinaryMessage&) {
                              log.push_back(error->Message());
                              throw Exception("callback");
                          });
    for (int i = 0; i < 5; ++i) {
        clock.Advance(3000);
        client->Update();
    }
    EXPECT_EQ(Notes(), Log{});
    // Both requests are late, but the client only checks them every three seconds.
    clock.Advance(2999);
    client->Update();
    EXPECT_EQ(Notes(), Log{});
    clock.Advance(1);
    client->Update();
    EXPECT_EQ(Notes(), (Log{"Request Timeout : Route=Samples.Game.JoinRequest SendID=1",
                            "Request Timeout : Route=513 SendID=2", "error callback"}));
    server.Respond(1, Joined(1));
    clock.Advance(30000);
    client->Update();
    EXPECT_EQ(Notes(), Log{});
}

TEST_F(ConnectorTest, LossEndsRequestsBeforeListenersHearOfIt) {
    Connect();
    client->Request(Join(), Note("first"));
    const auto second = client->RequestAsync(Join());
    const auto third = client->RequestBinaryAsync(IO::BinaryMessage::FromRoute(0x201));
    server.Close(CloseReason::Disconnect);
    // The client does not know of the loss before its next Update.
    client->Request(Join(), Note("unlucky"));
    client->Update();
    EXPECT_EQ(Notes(), (Log{"first closed", "unlucky closed", "disconnected Disconnect "}));
    EXPECT_EQ(TextOf(second), "closed");
    EXPECT_THROW(third.GetResult(), WireException);

    // Without a connection, Disconnect itself ends the requests.
    client->Request(Join(), Note("late"));
    EXPECT_FALSE(client->Disconnect());
    EXPECT_EQ(Notes(), Log{"late closed"});
}

// Nobody waits for their answers until the time is up.
TEST_F(ConnectorTest, RequestsThatWereNeverSentEndWithTheNextConnection) {
    client->Request(Join(), Note("before"));
    server.HasSocket = false;
    client->Connect("server", 1, 15000, nullptr);
    client->Request(Join(), Note("early"));
    server.HasSocket = true;
    client->Request(Join(), Note("honest"));  // behind the handshake
    EXPECT_FALSE(client->Connect("server", 1, 15000, nullptr));
    client->Update();
    EXPECT_EQ(Notes(), Log{});
    server.Accept();
    client->Update();
    EXPECT_EQ(Notes(), (Log{"before closed", "early closed", "connected"}));
    server.Respond(server.Messages.back().SendID, Joined(1));
    client->Update();
    EXPECT_EQ(Notes(), Log{"honest Samples.Game.JoinResponse"});

    client->Disconnect();
    client->Update();
    log.clear();
    client->Request(Join(), Note("late"));
    client->Update();
    EXPECT_EQ(Notes(), Log{});
    client->Connect("server", 1, 15000, nullptr);
    server.Close(CloseReason::Error, "refused");
    client->Update();
    EXPECT_EQ(Notes(), (Log{"late closed", "disconnected Error refused"}));
}

TEST_F(ConnectorTest, BrokenAnswersEndTheirRequests) {
    Connect();
    client->Request(Join(), Note("answer"));
    server.Receive(MessageType::MSG_RESPONSE_S2C, 1, IO::BinaryMessage::FromRoute(0x202));
    client->Request(Join(), Note("answer"));
    server.Receive(MessageType::MSG_RESPONSE_S2C, 2, IO::BinaryMessage::FromRoute(99));
    client->Update();
    EXPECT_EQ(Notes(), (Log{"error EOF of stream", "error Can not find object codec : ID=99",
                            "answer EOF of stream", "answer Can not find object codec : ID=99"}));
}

TEST_F(ConnectorTest, SendingErrorsAreReported) {
    Connect();
    server.Failure = std::make_exception_ptr(Exception("broken"));
    client->Notify(Say("hello"));
    client->Request(Join(), Note("answer"));
    server.Failure = nullptr;
    EXPECT_EQ(Notes(), (Log{"error broken", "error broken"}));
    client->Disconnect();
    client->Update();
    EXPECT_EQ(Notes(), (Log{"answer closed", "disconnected ClientClose the socket already disconnected!"}));
}

TEST_F(ConnectorTest, PushesReachTheirListeners) {
    Connect();
    const auto note = [&](const char* name) {
        return [this, name](const Ref<GameNotify>& push) { log.push_back(name + (" " + push->text.Str())); };
    };
    const Ref<PushHandler> all = client->Listen<GameNotify>(note("all"));
    client->Listen<ChatNotify>(note("chat"), false);
    client->ListenOnce<ChatNotify>(note("once"));
    client->ListenBinary(0x212,
                         [&](const IO::BinaryMessage& push) { log.push_back("binary " + push.ToString()); });
    client->MainHandleNotify.Add([&](const Ref<Object>&) { log.push_back("main"); });

    server.Push(Say("a"));
    server.Push(Say<WhisperNotify>("b"));
    client->Update();
    EXPECT_EQ(Notes(), (Log{"main", "all a", "chat a", "once a", "main", "all b", "binary Route=530"}));

    // A disposed listener gets nothing more, not even pushes that have already arrived.
    server.Push(Say("c"));
    all->Dispose();
    client->Update();
    EXPECT_EQ(Notes(), (Log{"main", "chat c"}));

    int unheard = 0;
    client->NetHandleNoListeningPush.Add([&](Wire::RecvMessage&) { ++unheard; });
    server.Push(Say<WhisperNotify>("d"));
    EXPECT_EQ(unheard, 0);
    client->Listen<WhisperNotify>(note("whisper"))->Clear();
    server.Receive(MessageType::MSG_NOTIFY, 0, Ref<Object>(Joined(1)));
    EXPECT_EQ(unheard, 1);
}

TEST_F(ConnectorTest, HooksSeePackagesAsTheyCome) {
    Connect();
    bool isMine = false;
    client->NetHandleMessageImmediately.Add([&](Wire::RecvMessage&, bool& consumed) { consumed = isMine; });
    client->NetHandleResponseImmediately.Add(
        [&](Wire::RecvMessage& message) { log.push_back(Format("response {0}", message.MsgSendID)); });
    client->NetHandleBodyImmediately.Add([&](const Ref<Object>&) { log.push_back("body"); });
    client->Request(Join(), Note("answer"));
    isMine = true;
    server.Respond(1, Joined(1));
    EXPECT_EQ(Notes(), Log{});
    isMine = false;
    server.Respond(1, Joined(1));
    EXPECT_EQ(Notes(), (Log{"response 1", "body"}));
}

TEST_F(ConnectorTest, ServerRequestsGoToTheFirstWhoTakesThem) {
    Connect();
    server.Messages.clear();
    RpcReply later;
    client->HandleRpcRequest<OtherResponse>([](const Ref<OtherResponse>&, const RpcReply&) { return true; });
    client->HandleRpcRequest([](const Ref<Object>&, const RpcReply&) -> bool { throw Exception("handler"); });
    const auto taker =
        client->HandleRpcRequest<JoinRequest>([&](const Ref<JoinRequest>&, const RpcReply& reply) {
            later = reply;
            return true;
        });
    client->HandleRpcRequestBinary([&](const IO::BinaryMessage& request, const RpcBinaryReply& reply) {
        reply(IO::BinaryMessage::FromRoute(request.Route() + 1));
        return true;
    });

    server.Receive(MessageType::MSG_RPC_REQUEST_S2C, 40, Ref<Object>(Join()));
    client->Update();
    EXPECT_EQ(Notes(), Log{"error handler"});
    EXPECT_TRUE(server.Messages.empty());
    later(Joined(1));
    ASSERT_EQ(server.Messages.size(), 1u);
    EXPECT_EQ(server.Messages[0].Type, MessageType::MSG_RPC_RESPONSE_C2S);
    EXPECT_EQ(server.Messages[0].SendID, 40u);

    taker->Clear();
    server.Receive(MessageType::MSG_RPC_REQUEST_S2C, 41, Ref<Object>(Join()));
    client->Update();
    ASSERT_EQ(server.Messages.size(), 2u);
    EXPECT_EQ(server.Messages[1].Route, 0x202);

    client = nullptr;
    later(Joined(1));
}

TEST_F(ConnectorTest, CallbacksMayDoAnything) {
    Connect();
    client->OnDisconnected.Add([&](CloseReason, const Text&) {
        if (!client->Connect("server", 1, 15000, nullptr)) return;
        client->Request(Join(), Note("again"));
        client->Listen<ChatNotify>([&](const Ref<ChatNotify>&) {
            client->Disconnect();
            client->Dispose();
            log.push_back("disposed");
        });
    });
    server.Close(CloseReason::Disconnect);
    client->Update();
    server.Accept();
    server.Push(Say("end"));
    // Tasks that were queued before Dispose still run before it returns.
    client->QueueTask([&] { log.push_back("behind"); });
    client->Update();
    EXPECT_EQ(Notes(), (Log{"disconnected Disconnect ", "connected", "behind", "again closed",
                            "disconnected ClientClose the socket already disconnected!", "disposed"}));
    client->Request(Join(), Note("never"));
    EXPECT_THROW(client->RequestAsync(Join()).GetResult(), WireException);
    EXPECT_THROW(client->RequestBinaryAsync(IO::BinaryMessage::FromRoute(0x201)).GetResult(), WireException);
    EXPECT_FALSE(client->Connect("server", 1, 15000, nullptr));
    client->Update();
    EXPECT_EQ(Notes(), Log{});
}

}  // namespace Varnis::WireClient
