// One server with 200 rooms of 8 players and 30 ticks a second, over sockets on this machine.
//
// `core` is the share of a processor core that the server's thread uses, system calls included. `late` is the
// time in ms from the last input for a tick to the arrival of that tick at a client; 99 of 100 ticks take no
// longer. The plain loop receives and sends as many datagrams of the same size, one by one. There, `late` is
// the time from a question to its answer.

#include <algorithm>
#include <asio/io_context.hpp>
#include <asio/ip/udp.hpp>
#include <atomic>
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>

#include "framework/rooms/client/RoomClient.h"
#include "framework/rooms/sockets/RoomServer.h"
#include "framework/rooms/sockets/SocketNetwork.h"

namespace Varnis::Rooms {
namespace {

using namespace std::chrono_literals;
using asio::ip::udp;
using Clock = std::chrono::steady_clock;

constexpr int Rooms = 200;
constexpr int Players = 8;
constexpr int Drivers = 4;
constexpr auto Tick = Lockstep::TickLength(30);
constexpr auto Measured = 5s;

std::set<std::string> ThreadsNow() {
    std::set<std::string> threads;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/task"))
        threads.insert(entry.path().string());
    return threads;
}

// Measures the share of a core that one thread uses. `begin` has to start that thread.
class ThreadShare {
public:
    template <class Begin>
    explicit ThreadShare(Begin&& begin) {
        const std::set<std::string> before = ThreadsNow();
        begin();
        for (const std::string& thread : ThreadsNow())
            if (!before.contains(thread)) thread_ = thread;
    }
    void Start() {
        used_ = Used();
        since_ = Clock::now();
    }
    double Share() const {
        return (Used() - used_) / std::chrono::duration<double>(Clock::now() - since_).count();
    }

private:
    double Used() const {
        double nanoseconds = 0;
        std::ifstream(thread_ + "/schedstat") >> nanoseconds;
        return nanoseconds / 1e9;
    }

    std::string thread_;
    double used_ = 0;
    Clock::time_point since_;
};

// A client that sends inputs and receives ticks, without computing a game.
class Player final : private Lockstep::TransportListener {
public:
    Player(std::uint16_t port, int room, int number) {
        const std::string name = std::to_string(room);
        client_.Connect(
            {.ApplicationId = std::to_string(port), .Server = "127.0.0.1"}, std::to_string(number),
            [this, name, number] { number == 0 ? client_.CreateRoom(name) : client_.JoinRoom(name); });
    }

    void Poll() {
        client_.Service();
        if (!match_ && client_.CurrentRoom() && client_.CurrentRoom()->PlayerCount == Players) {
            match_ = client_.Match();
            match_->Join("", 1, {});
        }
        if (match_) match_->Poll(*this);
    }
    void Play() {
        if (!hasStarted_) return;
        ++sent_;
        input_[0].Size = 9;
        input_[0].Data[sent_ % 9] = static_cast<std::uint8_t>(sent_);
        match_->SendInputs(sent_, input_);
    }
    bool HasStarted() const noexcept { return hasStarted_; }
    int Received() const noexcept { return received_; }
    int Sent() const noexcept { return sent_; }

private:
    void OnStarted(std::uint32_t players, const Lockstep::StartData&) override {
        hasStarted_ = true;
        input_[0].Player = static_cast<std::uint8_t>(std::countr_zero(players));
    }
    void OnTick(const Lockstep::ConfirmedTick& tick) override { received_ = tick.Number; }
    void OnClosed(std::string_view reason) override {
        std::fprintf(stderr, "%s\n", std::string(reason).c_str());
    }

    RoomClient client_;
    std::shared_ptr<Lockstep::Transport> match_;
    bool hasStarted_ = false;
    int received_ = 0;
    int sent_ = 0;
    std::array<Lockstep::PlayerInput, 1> input_;
};

// Plays in some rooms, on the calling thread. The rooms take turns within a tick, so the load is even.
void PlayRooms(std::uint16_t port, int first, int count, std::atomic<int>& playing,
               const std::atomic<bool>& isOver) {
    std::vector<std::unique_ptr<Player>> players;
    for (int i = 0; i < count * Players; ++i)
        players.push_back(std::make_unique<Player>(port, first + i / Players, i % Players));
    const Clock::time_point begin = Clock::now();
    std::int64_t turn = 0;
    bool isCounted = false;
    while (!isOver) {
        for (int player = 0; player < Players; ++player) {
            Player& next = *players[(turn * Players + player) % players.size()];
            next.Poll();
            next.Play();
        }
        if (!isCounted && turn % 64 == 0 &&
            std::ranges::all_of(players, [](const auto& player) { return player->HasStarted(); })) {
            isCounted = true;
            ++playing;
        }
        std::this_thread::sleep_until(begin + ++turn * Tick / count);
    }
}

void BM_RoomServer(benchmark::State& state) {
    for (auto _ : state) {
        std::unique_ptr<RoomServer> server;
        ThreadShare share([&] { server = std::make_unique<RoomServer>(); });
        std::atomic<int> playing{0};
        std::atomic<bool> isOver{false};
        std::vector<std::thread> drivers;
        for (int i = 0; i < Drivers; ++i)
            drivers.emplace_back(
                [&, i] { PlayRooms(server->Port(), i * Rooms / Drivers, Rooms / Drivers, playing, isOver); });
        while (playing < Drivers) std::this_thread::sleep_for(10ms);

        // One more room measures the delay: its clients send their inputs, then only wait for the tick.
        std::vector<std::unique_ptr<Player>> probe;
        for (int i = 0; i < Players; ++i) probe.push_back(std::make_unique<Player>(server->Port(), Rooms, i));
        while (!std::ranges::all_of(probe, [](const auto& player) { return player->HasStarted(); }))
            for (const auto& player : probe) player->Poll();
        std::vector<double> delays;
        share.Start();
        const Clock::time_point begin = Clock::now();
        for (int tick = 1; Clock::now() < begin + Measured; ++tick) {
            for (const auto& player : probe) player->Play();
            const Clock::time_point complete = Clock::now();
            while (probe[0]->Received() < probe[0]->Sent()) probe[0]->Poll();
            delays.push_back(std::chrono::duration<double, std::milli>(Clock::now() - complete).count());
            for (const auto& player : probe) player->Poll();
            std::this_thread::sleep_until(begin + tick * Tick);
        }
        state.counters["core"] = share.Share();
        std::ranges::sort(delays);
        state.counters["late"] = delays[delays.size() * 99 / 100];
        isOver = true;
        for (std::thread& driver : drivers) driver.join();
    }
}
BENCHMARK(BM_RoomServer)->Iterations(1)->Unit(benchmark::kSecond);

void BM_PlainLoop(benchmark::State& state) {
    constexpr std::size_t FromClient = 35, ToClient = 133;
    for (auto _ : state) {
        asio::io_context context;
        udp::socket server(context, {asio::ip::address_v4::loopback(), 0});
        std::thread loop;
        ThreadShare share([&] {
            loop = std::thread([&] {
                std::array<char, 2048> bytes{};
                udp::endpoint from;
                while (server.receive_from(asio::buffer(bytes), from) > 1)
                    server.send_to(asio::buffer(bytes.data(), ToClient), from);
            });
        });
        std::vector<udp::socket> clients;
        for (int i = 0; i < Rooms * Players; ++i) {
            clients.emplace_back(context, udp::v4());
            clients.back().connect(server.local_endpoint());
            clients.back().non_blocking(true);
        }
        // One more client measures the delay: it sends a datagram and waits for its answer.
        std::atomic<bool> isOver{false};
        std::vector<double> delays;
        std::thread probe([&] {
            udp::socket client(context, udp::v4());
            client.connect(server.local_endpoint());
            client.non_blocking(true);
            std::array<char, 2048> answer{};
            asio::error_code error;
            while (!isOver) {
                const Clock::time_point asked = Clock::now();
                client.send(asio::buffer(answer.data(), FromClient), 0, error);
                do client.receive(asio::buffer(answer), 0, error);
                while (error && Clock::now() < asked + 1s);
                delays.push_back(std::chrono::duration<double, std::milli>(Clock::now() - asked).count());
                std::this_thread::sleep_until(asked + Tick);
            }
        });
        share.Start();
        const Clock::time_point begin = Clock::now();
        std::array<char, 2048> bytes{};
        asio::error_code ignored;
        for (int turn = 0; Clock::now() < begin + Measured;) {
            for (int player = 0; player < Players; ++player) {
                udp::socket& client = clients[(turn * Players + player) % clients.size()];
                client.receive(asio::buffer(bytes), 0, ignored);
                client.send(asio::buffer(bytes.data(), FromClient), 0, ignored);
            }
            std::this_thread::sleep_until(begin + ++turn * Tick / Rooms);
        }
        state.counters["core"] = share.Share();
        isOver = true;
        probe.join();
        std::ranges::sort(delays);
        state.counters["late"] = delays[delays.size() * 99 / 100];
        clients.front().send(asio::buffer(bytes.data(), 1));
        loop.join();
    }
}
BENCHMARK(BM_PlainLoop)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Varnis::Rooms
