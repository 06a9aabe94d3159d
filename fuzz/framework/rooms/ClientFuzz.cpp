// A server of rooms may send anything to a client. The run behind the client must get valid ticks without a
// gap, or none.

#include <cstdlib>

#include "framework/core/util/Utf16.h"
#include "framework/rooms/client/RoomClient.h"
#include "fuzz/framework/rooms/Packets.h"

namespace Varnis::Rooms {
namespace {

using Lockstep::BitStream;

class Server final : public Network {
public:
    class Line final : public ClientLine {
    public:
        explicit Line(Server& server) : server_(server) {}
        void Send(std::span<const std::uint8_t>) override {}
        void SendDatagram(std::span<const std::uint8_t>) override {}
        void Close() override {}
        void Poll(LineListener& listener) override {
            ForEachPacket(
                std::exchange(server_.Packets, {}), [&](auto message) { listener.OnMessage(message); },
                [&](auto datagram) { listener.OnDatagram(datagram); },
                [&](auto time) { server_.Time += time; });
        }

    private:
        Server& server_;
    };

    std::unique_ptr<ClientLine> Open(const std::string&, std::uint16_t) override {
        return std::make_unique<Line>(*this);
    }
    std::chrono::nanoseconds Now() const override { return Time; }

    template <class Content>
    void Say(ToClient kind, Content&& content) {
        BitStream stream;
        const std::span<const std::uint8_t> message = WriteMessage(stream, kind, content);
        Said.insert(Said.end(), {0, static_cast<std::uint8_t>(message.size()),
                                 static_cast<std::uint8_t>(message.size() >> 8)});
        Said.insert(Said.end(), message.begin(), message.end());
        Packets = Said;
    }

    std::vector<std::uint8_t> Said;
    std::span<const std::uint8_t> Packets;
    std::chrono::nanoseconds Time{0};
};

class Run final : public Lockstep::TransportListener {
    void OnStarted(std::uint32_t, const Lockstep::StartData& start) override { newest_ = start.Frame; }
    void OnTick(const Lockstep::ConfirmedTick& tick) override {
        if (tick.Number != ++newest_) std::abort();
        for (const Lockstep::PlayerInput& input : tick.Inputs)
            if (input.Size > Lockstep::MaxInputSize) std::abort();
    }
    void OnClosed(std::string_view) override {}

    int newest_ = 0;
};

}  // namespace
}  // namespace Varnis::Rooms

void Try(std::string_view input) {
    using namespace Varnis;
    using namespace Varnis::Rooms;
    Server server;
    RoomClient client(server);
    client.Connect({.ApplicationId = "1", .Server = "x"}, "ann", nullptr);
    server.Say(ToClient::Welcome, Nothing());
    server.Say(ToClient::EnteredRoom, RoomState{"1", 1, {}});
    client.Service();
    Run run;
    const std::shared_ptr<Lockstep::Transport> match = client.Match();
    match->Join("ann", 1, {});
    server.Said.clear();
    server.Say(ToClient::MatchStarted, OfMatch<MatchStarted>{1, {1, {}}});
    match->Poll(run);
    server.Packets = BytesOf(input);
    match->Poll(run);
    match->SendInputs(5, {});
    if (client.IsConnected()) client.Service();
    match->Poll(run);
}
