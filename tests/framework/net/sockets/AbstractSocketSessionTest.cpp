#include <future>
#include <gtest/gtest.h>

#include "framework/io/stream/IOUtil.h"
#include "framework/net/sockets/AbstractSocketSession.h"
#include "tests/framework/net/sockets/Notes.h"
#include "tests/framework/net/wire/TestServer.h"

namespace Varnis::Net {

using namespace Samples::Talk;
using WireClient::ClosedServer;
using WireClient::TestPeer;
using WireClient::TestServer;
using Lines = std::vector<std::string>;

namespace {

// A session whose messages are lines of text.
class LineSession : public AbstractSocketSession {
public:
    explicit LineSession(Diary& heard) {
        OnConnected.Add([&](AbstractSocketSession&) { heard.Write("connected"); });
        OnClosed.Add([&](AbstractSocketSession&) { heard.Write("closed"); });
        OnReceived.Add([&](AbstractSocketSession&, const Ref<Object>& note) {
            heard.Write("received " + note.Cast<Note>()->text.Str());
        });
        OnSent.Add([&](AbstractSocketSession&, const Ref<Object>& note) {
            heard.Write("sent " + note.Cast<Note>()->text.Str());
        });
        OnError.Add([&](AbstractSocketSession&, const std::exception_ptr& error) {
            heard.Write(std::string("error ") + ExceptionExt::ErrorOf(error).what());
        });
    }

protected:
    bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes) override {
        const std::string line = message.Cast<Note>()->text.Str() + "\n";
        output.Write({reinterpret_cast<const std::uint8_t*>(line.data()), line.size()});
        sendBytes = static_cast<std::int32_t>(line.size());
        return true;
    }
    bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes) override {
        std::string line;
        while (!line.ends_with('\n')) line += static_cast<char>(IO::IOUtil::TryReadByte(input));
        readBytes = static_cast<std::int32_t>(line.size());
        line.pop_back();
        message = Say(line);
        if (line == "bye") input.Dispose();
        return !line.empty();
    }
};

}  // namespace

class SocketSessionThreads : public ::testing::Test {
protected:
    ~SocketSessionThreads() override { session->Dispose(); }

    std::unique_ptr<TestPeer> Enter() {
        EXPECT_TRUE(session->Connect("127.0.0.1", server.Port()));
        EXPECT_EQ(heard.Take(1), Lines{"connected"});
        return server.Accept();
    }
    static void Write(TestPeer& peer, std::string_view text) {
        peer.Write({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    }

    TestServer server{nullptr};
    Diary heard;
    const Ref<LineSession> session = MakeRef<LineSession>(heard);
};

TEST_F(SocketSessionThreads, CarriesWhatItsClassWrites) {
    session->Send(Say("nobody hears this"));
    EXPECT_TRUE(session->ConnectAsync("127.0.0.1", server.Port()));
    EXPECT_EQ(heard.Take(1), Lines{"connected"});
    const auto peer = server.Accept();
    EXPECT_FALSE(session->Connect("127.0.0.1", server.Port()));
    session->Send(Say("a"));
    session->Send(Say("bc"));
    EXPECT_EQ(peer->ReadBytes(5), (std::vector<std::uint8_t>{'a', '\n', 'b', 'c', '\n'}));
    EXPECT_EQ(heard.Take(2), (Lines{"sent a", "sent bc"}));
    Write(*peer, "x\n\nyz\n");
    EXPECT_EQ(heard.Take(2), (Lines{"received x", "received yz"}));
    EXPECT_EQ(session->TotalSentBytes(), 5);
    EXPECT_EQ(session->TotalSentPackages(), 2);
    EXPECT_EQ(session->TotalRecvPackages(), 2);

    peer->Close();
    EXPECT_EQ(heard.Take(2), (Lines{"error EOF of stream", "closed"}));
    EXPECT_EQ(session->TotalRecvBytes(), 6);
    EXPECT_FALSE(session->IsConnected());
    EXPECT_FALSE(session->Connect("127.0.0.1", server.Port()));
    EXPECT_TRUE(session->Close());
    EXPECT_FALSE(session->Close());
    Enter();
}

TEST_F(SocketSessionThreads, ItsClassMayEndTheConnection) {
    const auto peer = Enter();
    Write(*peer, "bye\n");
    EXPECT_EQ(heard.Take(2), (Lines{"received bye", "closed"}));
}

TEST_F(SocketSessionThreads, FailsWithoutAServer) {
    const ClosedServer closed;
    EXPECT_FALSE(session->Connect("127.0.0.1", closed.Port()));
    EXPECT_EQ(heard.Take(1), Lines{"error Connection refused"});
    EXPECT_FALSE(session->Connect("127.0.0.1", server.Port()));
    EXPECT_TRUE(session->Close());
    EXPECT_TRUE(session->ConnectAsync("127.0.0.1", closed.Port()));
    EXPECT_EQ(heard.Take(1), Lines{"error Connection refused"});
    session->Close();

    session->TimeoutMS = 500;
    const auto peer = Enter();
    EXPECT_EQ(heard.Take(2), (Lines{"error The operation has timed out.", "closed"}));
}

TEST_F(SocketSessionThreads, ListenersMayCloseAndConnectAgain) {
    for (const std::string place : {"connected", "sent a", "received x", "error EOF of stream", "closed"}) {
        const Ref<LineSession> session = MakeRef<LineSession>(heard);
        std::atomic<bool> isDone = false;
        const auto act = [&](const std::string& line) {
            if (line != place || isDone.exchange(true)) return;
            session->Close();
            EXPECT_TRUE(session->Connect("127.0.0.1", server.Port()));
        };
        session->OnConnected.Add([&](AbstractSocketSession&) { act("connected"); });
        session->OnSent.Add([&](AbstractSocketSession&, const Ref<Object>&) { act("sent a"); });
        session->OnReceived.Add([&](AbstractSocketSession&, const Ref<Object>&) { act("received x"); });
        session->OnError.Add(
            [&](AbstractSocketSession&, const std::exception_ptr&) { act("error EOF of stream"); });
        session->OnClosed.Add([&](AbstractSocketSession&) { act("closed"); });

        EXPECT_TRUE(session->Connect("127.0.0.1", server.Port()));
        const auto first = server.Accept();
        session->Send(Say("a"));
        Write(*first, "x\n");
        if (place == "error EOF of stream" || place == "closed") first->Close();
        const auto second = server.Accept();
        Write(*second, "second\n");
        const Lines lines = heard.TakeUntil("received second");
        EXPECT_EQ(std::ranges::count(lines, "connected"), 2) << place;
        EXPECT_EQ(std::ranges::count(lines, "closed"), 1) << place;
        session->Dispose();
        heard.TakeUntil("closed");
    }
}

TEST_F(SocketSessionThreads, CloseTellsOfMessagesThatAreLeft) {
    std::promise<void> release;
    session->OnSent.Add([&](AbstractSocketSession&, const Ref<Object>& note) {
        if (note.Cast<Note>()->text == "a") release.get_future().wait();
    });
    const auto peer = Enter();
    for (const char* const text : {"a", "b", "c"}) session->Send(Say(text));
    EXPECT_EQ(heard.Take(1), Lines{"sent a"});
    EXPECT_TRUE(session->Close());
    Lines lines = heard.TakeUntil("sent c");
    std::erase(lines, "error EOF of stream");
    EXPECT_EQ(lines, (Lines{"sent b", "sent c"}));
    release.set_value();
    EXPECT_EQ(heard.Take(1), Lines{"closed"});
}

}  // namespace Varnis::Net
