// A client may send anything to a server of rooms. Another client in the same match must not notice.

#include <cstdio>
#include <cstdlib>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Utf16.h"
#include "framework/rooms/server/Host.h"
#include "fuzz/framework/rooms/Packets.h"

namespace Varnis::Rooms {
namespace {

using Lockstep::BitStream;

constexpr auto Tick = Lockstep::TickLength(30);

class Client {
public:
    class Line final : public Rooms::Line {
    public:
        explicit Line(Client& client) : client_(client) {}
        void Send(std::span<const std::uint8_t>) override {}
        void SendDatagram(std::span<const std::uint8_t> datagram) override {
            BitStream stream(datagram);
            TicksHead head;
            head.Serialize(stream);
            client_.Newest = std::max(client_.Newest, head.First + head.Count - 1);
            client_.arrivals_.Add(head.Number);
        }
        void Close() override { client_.IsLost = true; }

    private:
        Client& client_;
    };

    Client(Host& host, const char* name) : host_(host), guest_(host.Enter(std::make_unique<Line>(*this))) {
        Say(ToServer::Hello, Hello{WireVersion, name, ""});
        Say(ToServer::CreateRoom, RoomRequest{"1", false, 8, {}});
        Say(ToServer::JoinRoom, RoomRequest{"1", false, 0, {}});
        Say(ToServer::JoinMatch, OfMatch<JoinMatch>{1, {1, {}}});
    }
    ~Client() { host_.OnLost(*guest_); }

    template <class Content>
    void Say(ToServer kind, Content&& content) {
        BitStream stream;
        host_.OnMessage(*guest_, WriteMessage(stream, kind, content));
    }
    // Sends an input in each tick, as a player does.
    void Play() {
        BitStream stream;
        InputsHead head{1, Newest, ++tick_, 1, arrivals_};
        head.Serialize(stream);
        std::uint8_t step = 0;
        stream.Serialize(step);
        WriteInputs(stream, {}, {});
        host_.OnDatagram(*guest_, stream.Written());
    }
    Guest& Of() { return *guest_; }

    int Newest = 0;
    bool IsLost = false;

private:
    Host& host_;
    int tick_ = 0;
    Arrivals arrivals_;
    const std::shared_ptr<Guest> guest_;
};

}  // namespace
}  // namespace Varnis::Rooms

void Try(std::string_view input) {
    using namespace Varnis;
    using namespace Varnis::Rooms;
    Log::LoggerFactory::Silence();
    Host host({});
    std::chrono::nanoseconds now{0};
    Client honest(host, "honest"), hostile(host, "hostile");
    const auto pass = [&](std::chrono::nanoseconds time) {
        for (; time > std::chrono::nanoseconds(0); time -= Tick) {
            host.SetTime(now += Tick);
            host.Update();
            honest.Play();
        }
    };
    pass(5 * Tick);
    ForEachPacket(
        BytesOf(input), [&](auto message) { host.OnMessage(hostile.Of(), message); },
        [&](auto datagram) { host.OnDatagram(hostile.Of(), datagram); }, pass);
    const int before = honest.Newest;
    pass(30 * Tick);
    // Other clients wait for one that is late, but not for long.
    if (!honest.IsLost && honest.Newest >= before + 25) return;
    std::fprintf(stderr, "lost: %d, ticks: %d\n", honest.IsLost, honest.Newest - before);
    std::abort();
}
