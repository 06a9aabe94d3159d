// The rooms of a server without its sockets.
//
// `memory` is that of one room with its members, in kB, after half a minute of play. `allocations` counts
// those of all rooms in one tick.

#include <benchmark/benchmark.h>
#include <malloc.h>

#include "benchmarks/base/geometry/AllocationCount.h"
#include "framework/rooms/server/Host.h"

namespace Varnis::Rooms {
namespace {

using Lockstep::BitStream;

constexpr int Players = 8;
constexpr auto Tick = Lockstep::TickLength(30);

// A client to which messages arrive without delay.
class Member {
public:
    class Line final : public Rooms::Line {
    public:
        explicit Line(Member& member) : member_(member) {}
        void Send(std::span<const std::uint8_t>) override {}
        void SendDatagram(std::span<const std::uint8_t> datagram) override {
            BitStream stream(datagram);
            TicksHead head;
            head.Serialize(stream);
            member_.received_ = std::max(member_.received_, head.First + head.Count - 1);
            member_.arrivals_.Add(head.Number);
        }
        void Close() override {}

    private:
        Member& member_;
    };

    Member(Host& host, int room, int player) : host_(host), player_(static_cast<std::uint8_t>(player)) {
        guest_ = host.Enter(std::make_unique<Line>(*this));
        const std::string name = std::to_string(room);
        Say(ToServer::Hello, Hello{WireVersion, std::to_string(player), ""});
        Say(player == 0 ? ToServer::CreateRoom : ToServer::JoinRoom, RoomRequest{name, false, Players, {}});
        Say(ToServer::JoinMatch, OfMatch<JoinMatch>{1, {1, {}}});
    }
    ~Member() { host_.OnLost(*guest_); }

    void Play(int tick) {
        input_[0].Player = player_;
        input_[0].Size = 9;
        input_[0].Data[tick % 9] = static_cast<std::uint8_t>(tick);
        InputsHead head{1, received_, tick, 1, arrivals_};
        stream_.Clear();
        head.Serialize(stream_);
        std::uint8_t step = 0;
        stream_.Serialize(step);
        WriteInputs(stream_, input_, {});
        host_.OnDatagram(*guest_, stream_.Written());
    }
    int Received() const noexcept { return received_; }

private:
    template <class Content>
    void Say(ToServer kind, Content&& content) {
        BitStream stream;
        host_.OnMessage(*guest_, WriteMessage(stream, kind, content));
    }

    Host& host_;
    const std::uint8_t player_;
    std::shared_ptr<Guest> guest_;
    int received_ = 0;
    Arrivals arrivals_;
    std::array<Lockstep::PlayerInput, 1> input_;
    BitStream stream_;
};

void BM_TickOfAllRooms(benchmark::State& state) {
    const auto used = [] { return static_cast<double>(mallinfo2().uordblks) / 1024; };
    const double before = used();
    Host host({});
    std::vector<std::unique_ptr<Member>> members;
    for (int i = 0; i < state.range(0) * Players; ++i)
        members.push_back(std::make_unique<Member>(host, i / Players, i % Players));
    std::chrono::nanoseconds now{0};
    int tick = 0;
    const auto step = [&] {
        ++tick;
        host.SetTime(now += Tick);
        for (const auto& member : members) member->Play(tick);
        host.Deliver();
        host.Update();
    };
    for (int i = 0; i < 1100; ++i) step();
    state.counters["memory"] = (used() - before) / static_cast<double>(state.range(0));
    const std::int64_t allocations = AllocationCount();
    for (auto _ : state) step();
    state.counters["allocations"] =
        static_cast<double>(AllocationCount() - allocations) / static_cast<double>(state.iterations());
    if (members.front()->Received() < tick - 3) state.SkipWithError("ticks are missing");
}
BENCHMARK(BM_TickOfAllRooms)->Arg(200)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Varnis::Rooms
