// A server with 10,000 players who have played for weeks, most of them in clubs, under bad conditions: saves,
// crowds of logins, and silent connections.
//
// `step` is the longest time, in ms, for which a save blocks the server, and `KB` is what it writes.
// `longest` is the longest time, in ms, that a player in the lobby waits for an answer, and `login` the
// longest that a login takes. `quiet` measures both on a server that has nothing else to do. `MB` is the
// memory of both ends of all connections.

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <atomic>
#include <benchmark/benchmark.h>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <optional>
#include <span>
#include <thread>
#include <unistd.h>

#include "framework/core/CoreAssembly.h"
#include "framework/core/util/TextEncoding.h"
#include "framework/io/IOAssembly.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"
#include "framework/reflect/ReflectionUtil.h"
#include "gate/households/Household.h"
#include "gate/server/Clubs.h"
#include "gate/server/LobbyServer.h"
#include "gate/server/News.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/MessagesAssembly.h"
#include "protocol/messages/gate/GateMessages.schema.h"

namespace Gate::Server {
namespace {

using namespace Varnis;
using namespace std::chrono_literals;
using namespace Gate::Data::Protocol;
using asio::ip::tcp;
using Clock = std::chrono::steady_clock;

constexpr int kPlayers = 10'000;
constexpr int kPresent = 100;
constexpr int kMembers = 30;  // of each club

double Milliseconds(Clock::duration time) {
    return std::chrono::duration<double, std::milli>(time).count();
}

// The processor time of this thread in milliseconds. It does not depend on how busy the machine is.
double Work() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

const Ref<const IO::IExternalizableFactory>& Codec() {
    static const Ref<const IO::IExternalizableFactory> codec = MakeRef<Kavra::Gen::Client::Serializer>();
    return codec;
}

LobbyServer::Settings Settings() {
    static const auto tables = [] {
        for (const Assembly* assembly :
             {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        return std::make_shared<Kavra::Data::GameDataManager>(Codec(), "data", false);
    }();
    LobbyServer::Settings settings;
    settings.Lobby.Tables = tables;
    return settings;
}

// A file with 10,000 players, removed at the end.
struct CrowdFile {
    const std::filesystem::path Path =
        std::filesystem::temp_directory_path() / ("players" + std::to_string(getpid()));

    CrowdFile() {
        LobbyServer::Settings settings = Settings();
        settings.Players = std::make_shared<Players>(Path);
        Text id;
        {
            LobbyServer server(settings);
            server.WithPlayers([&](Players& players) {
                Account& account = players.GetOrAdd("toy");
                account.KnowsOrLearns("secret");
                Player& toy = players.AddRole(account, "Toy", 1);
                players.Lobby().On<RoleBegan>()(toy, RoleBegan{});
                Furnish(toy, Household::Usual);
                id = account.Uuid;
            });
        }
        settings.Players = nullptr;
        const std::string text = CUtils::ReadAllText(Path);
        const std::size_t begin = text.find(' ', text.find("account/" + id.Str())) + 1;
        const std::string one = text.substr(begin, text.find('\n', begin) - begin);
        std::filesystem::remove(Path);
        WriteAll(one, id);
        FoundClubs();
    }
    ~CrowdFile() { std::filesystem::remove(Path); }

private:
    // Writes this account of Toy again and again, for 10,000 players.
    void WriteAll(const std::string& one, const Text& id) const {
        Journal all(Path);
        Journal::Texts some;
        for (int i = 0; i < kPlayers; ++i) {
            const std::string number = std::to_string(i);
            std::string next = one;
            const auto replace = [&](const std::string& old, const std::string& text) {
                for (std::size_t at = 0; (at = next.find(old, at)) != next.npos; at += text.size())
                    next.replace(at, old.size(), text);
            };
            const std::size_t role = next.find(R"("uuid":")") + 8;
            replace(next.substr(role, next.find('"', role) - role), "role" + number);
            replace(id.Str(), "account" + number);
            replace(R"("Name":"toy")", R"("Name":"toy)" + number + '"');
            replace(R"("name":"Toy")", R"("name":"Toy)" + number + '"');
            replace(R"("digitID":"10001")", R"("digitID":")" + std::to_string(10'001 + i) + '"');
            some["account/account" + number] = next;
            if (some.size() == 1'000) all.Write(std::exchange(some, {}));
        }
    }

    void FoundClubs() const {
        LobbyServer::Settings settings = Settings();
        settings.Players = std::make_shared<Players>(Path);
        LobbyServer(settings).WithPlayers([](const Players& players) {
            const std::vector<Player*> all = players.All();
            for (std::size_t first = 0; first + kMembers <= all.size(); first += kMembers) {
                Clubs::Found(*all[first], MakeRef<Clubs::ClubData>());
                for (std::size_t i = 1; i < kMembers; ++i)
                    Clubs::Join(*all[first + i], *Clubs::Of(*all[first]));
            }
        });
    }
};

const std::filesystem::path& File() {
    static const CrowdFile file;
    return file.Path;
}

std::shared_ptr<Players> Crowd() {
    static const auto players = std::make_shared<Players>(File());
    return players;
}

// ---- Saving

void Save(benchmark::State& state) {
    Players& players = *Crowd();
    const std::vector<Player*> all = players.All();
    players.Save();
    const auto size = [] { return static_cast<double>(std::filesystem::file_size(File())); };
    const double before = size();
    double longest = 0;
    for (auto _ : state) {
        for (int i = 0; i < kPresent; ++i) {
            const Player& player = *all[i * (kPlayers / kPresent)];
            ++player.Role->exp;
            player.Touch();
        }
        for (bool isDone = false; !isDone;) {
            const double begun = Work();
            isDone = players.SaveFor(2ms);
            longest = std::max(longest, Work() - begun);
        }
    }
    players.Save();
    state.counters["step"] = longest;
    state.counters["KB"] = (size() - before) / 1024 / static_cast<double>(state.iterations());
}
BENCHMARK(Save)->Unit(benchmark::kMillisecond)->Iterations(20);

// The yardstick: writes all players into one text, as if nobody knew which of them have changed.
void SavePlainly(benchmark::State& state) {
    for (auto _ : state) Crowd()->Save();
    state.counters["KB"] = static_cast<double>(std::filesystem::file_size(File())) / 1024;
}
BENCHMARK(SavePlainly)->Unit(benchmark::kMillisecond)->Iterations(3);

// ---- Logins

// A client that blocks until each answer arrives.
class Caller {
public:
    Caller(std::uint16_t port, const Ref<Object>& user) {
        socket_.connect({asio::ip::address_v4::loopback(), port});
        Wire::SystemHandshake handshake;
        handshake.user = user;
        sending_.InitWithSystemMessage(handshake);
        Write(sending_.Package());
    }

    void Write(std::span<const std::uint8_t> bytes) {
        asio::write(socket_, asio::buffer(bytes.data(), bytes.size()));
    }
    void Send(const Ref<Object>& request) {
        sending_.InitWithMessage(Wire::MessageType::MSG_REQUEST_C2S, 1, request);
        Write(sending_.Package());
    }
    // Returns the next answer, and skips what the server pushes.
    Ref<Object> Read() {
        while (true) {
            received_.Reset();
            while (!received_.Fill(rest_)) {
                const std::size_t count = socket_.read_some(asio::buffer(buffer_));
                rest_ = {buffer_.data(), count};
            }
            received_.BeginBody();
            if (received_.PkgType == Wire::PackageType::PKG_HANDSHAKE_ACK)
                return received_.ReadBodySystemMessage().Cast<Wire::SystemHandshakeAck>()->token;
            if (received_.MsgType == Wire::MessageType::MSG_RESPONSE_S2C) return received_.ReadBody();
        }
    }

private:
    asio::io_context context_;
    tcp::socket socket_{context_};
    Wire::SendMessage sending_{Codec()};
    Wire::RecvMessage received_{Codec()};
    std::array<std::uint8_t, 1024> buffer_;
    std::span<const std::uint8_t> rest_;
};

Ref<Object> AtGate(const std::string& account) {
    auto request = MakeRef<ClientEnterGateRequest>();
    request->c2s_account = account;
    request->c2s_token = "secret";
    return request;
}

// Logs in with an account that has a role, and enters the lobby.
std::unique_ptr<Caller> Login(const LobbyServer& server, const std::string& account) {
    Caller gate(server.GatePort(), AtGate(account));
    const auto answer = gate.Read().Cast<ClientEnterGateResponse>();
    auto request = MakeRef<ClientEnterServerRequest>();
    request->c2s_account = answer->s2c_accountUUID;
    request->c2s_gate_token = answer->s2c_connectToken;
    auto caller = std::make_unique<Caller>(server.GamePort(), request);
    caller->Read();
    auto enter = MakeRef<ClientEnterGameRequest>();
    enter->c2s_roleUUID = answer->s2c_lastLoginRoleID;
    caller->Send(enter);
    caller->Read();
    return caller;
}

// Unknown accounts that try to log in, 400,000 in three minutes.
class Strangers {
public:
    explicit Strangers(std::uint16_t port) {
        for (int number = 0; number < kThreads; ++number)
            threads_.emplace_back([this, port, number](const std::stop_token& end) {
                auto next = Clock::now();
                for (int i = 0; !end.stop_requested(); ++i, ++tries) {
                    std::this_thread::sleep_until(next += kThreads * 180s / 400'000);
                    Caller(port, AtGate(std::to_string(number) + "/" + std::to_string(i))).Read();
                }
            });
    }

    std::atomic<int> tries = 0;

private:
    static constexpr int kThreads = 4;
    std::vector<std::jthread> threads_;
};

void Logins(benchmark::State& state, bool hasStrangers, bool isRestarted) {
    LobbyServer::Settings settings = Settings();
    settings.Players = isRestarted ? std::make_shared<Players>(File()) : Crowd();
    LobbyServer server(settings);
    std::optional<Strangers> strangers;
    if (hasStrangers) strangers.emplace(server.GatePort());
    double longest = 0, login = 0;
    const auto timed = [](double& most, const auto& action) {
        const auto begun = Clock::now();
        action();
        most = std::max(most, Milliseconds(Clock::now() - begun));
    };
    const auto begun = Clock::now();
    for (auto _ : state) {
        const auto player = Login(server, "toy1");
        for (int number = 2; Clock::now() < begun + 10s; ++number) {
            timed(login, [&] { Login(server, "toy" + std::to_string(number % kPlayers)); });
            for (int i = 0; i < 100; ++i) {
                timed(longest, [&] {
                    player->Send(MakeRef<ClientPing>());
                    player->Read();
                });
                std::this_thread::sleep_for(1ms);
            }
        }
    }
    state.counters["longest"] = longest;
    state.counters["login"] = login;
    if (strangers) state.counters["tries"] = strangers->tries.load();
}
BENCHMARK_CAPTURE(Logins, quiet, false, false)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(Logins, with_strangers, true, false)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(Logins, restarted, false, true)->Unit(benchmark::kMillisecond)->Iterations(1);

// ---- Silence

double Megabytes() {
    std::size_t pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

// 3,000 connections that stay silent after their login. Every sixth has begun a message without ending it.
void Silence(benchmark::State& state) {
    LobbyServer server(Settings());
    std::vector<std::unique_ptr<Caller>> silent;
    const std::vector<std::uint8_t> half = [] {
        std::vector<std::uint8_t> bytes(16'000);
        bytes[0] = 4;  // a message of 16,380 bytes
        bytes[1] = 0xFC;
        bytes[2] = 0x3F;
        return bytes;
    }();
    const double before = Megabytes();
    for (auto _ : state)
        for (int i = 0; i < 3'000; ++i) {
            silent.push_back(std::make_unique<Caller>(server.GatePort(), AtGate(std::to_string(i))));
            silent.back()->Read();
            if (i % 6 == 0) silent.back()->Write(half);
        }
    // Waits until the server has handled all that was sent.
    server.Change([](auto&) {});
    state.counters["MB"] = Megabytes() - before;
}
BENCHMARK(Silence)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace Gate::Server
