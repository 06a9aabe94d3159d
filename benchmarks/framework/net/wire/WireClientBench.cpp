// Requests and their answers over loopback, beside a plain Asio client that exchanges the same bytes with the
// same server. Then frames with many requests that get no answer.

#include <array>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <benchmark/benchmark.h>
#include <memory>
#include <span>
#include <thread>
#include <vector>

#include "benchmarks/framework/net/wire/Echo.schema.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/util/Clock.h"
#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/net/wire/WireClient.h"

namespace {

using namespace Varnis;
using asio::ip::tcp;
using Benchmarks::Echo;
using Wire::MessageType;

class EchoCodec : public IO::MessageFactoryGenerator {
public:
    EchoCodec() { RegistCodeGenFields({EchoCodecs()}); }
};

// The thread of the server and that of the benchmark both call this. The static is initialized
// once even if they arrive together.
const Ref<const IO::IExternalizableFactory>& Codec() {
    static const Ref<const IO::IExternalizableFactory> codec = MakeRef<EchoCodec>();
    return codec;
}

// Gives the same content every time, so all packages have the same length, which
// RoundTripsOfBareAsio relies on.
Ref<Echo> NewEcho() {
    auto echo = MakeRef<Echo>();
    echo->text = "who is in the room?";
    echo->number = 42;
    return echo;
}

// Sends each package back as it came, so a request becomes its own response. Acknowledges handshakes.
class Server {
public:
    Server() {
        // Accept comes first: a context without work would end at once.
        Accept();
        thread_ = std::thread([this] { context_.run(); });
    }
    ~Server() {
        // Makes run() return, so that join can end. A std::thread that is destroyed while still
        // joinable would terminate the program.
        context_.stop();
        thread_.join();
    }

    tcp::endpoint Address() const { return acceptor_.local_endpoint(); }

private:
    // Nothing but its pending handler owns a session. When a handler sees an error and starts no
    // new operation, the last reference goes and the socket closes.
    struct Session : std::enable_shared_from_this<Session> {
        explicit Session(tcp::socket connected) : socket(std::move(connected)) {
            // Sends small packages at once and does not hold them back to join them with later
            // ones.
            socket.set_option(tcp::no_delay(true));
        }

        void Read() {
            // Appends behind the bytes of a package that has not arrived completely.
            socket.async_read_some(
                asio::buffer(buffer.data() + filled, buffer.size() - filled),
                [self = shared_from_this()](const asio::error_code& error, std::size_t count) {
                    if (!error) self->OnRead(count);
                });
        }
        void OnRead(std::size_t count) {
            filled += count;
            // Counts the bytes of the complete packages at the front of the buffer. They are
            // turned into answers in place and sent back with a single write.
            std::size_t whole = 0;
            while (filled - whole >= 4) {
                std::uint8_t* const package = buffer.data() + whole;
                // The header is one byte of type and three of body length, lowest first. The
                // length bytes 44, 1, 0 mean 44 + 256 = 300, so the package takes 304 bytes.
                const std::size_t length = 4 + (package[1] | package[2] << 8 | package[3] << 16);
                // The rest is still on its way. These bytes stay in the buffer for the next read.
                if (filled - whole < length) break;
                if (package[0] == static_cast<int>(Wire::PackageType::PKG_HANDSHAKE)) {
                    Wire::SendMessage ack(Codec());
                    ack.InitWithSystemMessage(Wire::SystemHandshakeAck());
                    // Waits until the bytes are out, because `ack` lives only in this block.
                    asio::write(socket, asio::buffer(ack.Package().data(), ack.Package().size()));
                    // Empties the whole buffer, so a handshake must arrive alone: the client may
                    // send requests only after the acknowledgement.
                    filled = 0;
                    return Read();
                }
                package[4] = static_cast<std::uint8_t>(MessageType::MSG_RESPONSE_S2C);
                whole += length;
            }
            // The next read starts only when this write has ended, since both use the same buffer.
            // If no package is complete, the write is empty and reading simply goes on.
            asio::async_write(socket, asio::buffer(buffer.data(), whole),
                              [self = shared_from_this(), whole](const asio::error_code& error, std::size_t) {
                                  if (error) return;
                                  // Moves the incomplete rest to the front: with 1000 bytes filled
                                  // and 912 sent, 88 remain. The ranges may overlap, which
                                  // std::copy allows when it copies towards the front.
                                  std::copy(self->buffer.begin() + whole, self->buffer.begin() + self->filled,
                                            self->buffer.begin());
                                  self->filled -= whole;
                                  self->Read();
                              });
        }

        tcp::socket socket;
        // A package must fit in here completely, header included, or it could never be answered.
        std::array<std::uint8_t, 65536> buffer;
        std::size_t filled = 0;
    };

    void Accept() {
        acceptor_.async_accept([this](const asio::error_code& error, tcp::socket socket) {
            if (error) return;
            std::make_shared<Session>(std::move(socket))->Read();
            // Each accept takes one connection, so the next one has to be started here. After an
            // error no more are accepted.
            Accept();
        });
    }

    asio::io_context context_{1};
    // Port 0 lets the system choose a free port, which Address reports. The context is declared
    // first because the acceptor needs it from its construction to its destruction.
    tcp::acceptor acceptor_{context_, {asio::ip::address_v4::loopback(), 0}};
    std::thread thread_;
};

Server& SharedServer() {
    static Server server;
    return server;
}

// Keeps the given number of requests under way all the time. Each frame yields, so that the other threads can
// run, as in a game.
void RoundTripsOfWireClient(benchmark::State& state) {
    Log::LoggerFactory::SetFactory(MakeRef<Log::LoggerFactory>());
    WireClient::WireClient client(Codec());
    client.Log()->SetLevelFlag(0);
    // The connection is not up when this returns. The loop below calls Update until it is.
    client.Connect("127.0.0.1", SharedServer().Address().port(), 15000, nullptr);
    while (!client.Connected()) client.Update();

    std::int64_t answers = 0;
    // A std::function and not `auto`, because the callback has to call `request` itself. Each
    // answer sends the next request, which keeps the number under way constant.
    const std::function<void()> request = [&] {
        client.Request<Echo>(NewEcho(), [&](const WireClient::WireException*, const Ref<Echo>& response) {
            benchmark::DoNotOptimize(response->number);
            ++answers;
            request();
        });
    };
    for (std::int64_t i = 0; i < state.range(0); ++i) request();
    for (auto _ : state) {
        const std::int64_t before = answers;
        // One Update can bring several answers, so an iteration stands for one or more of them.
        // That is why the items are the answers and not the iterations.
        while (answers == before) {
            client.Update();
            std::this_thread::yield();
        }
    }
    state.SetItemsProcessed(answers);
}
// Measures elapsed time, because the server does its part in another thread.
BENCHMARK(RoundTripsOfWireClient)->Arg(1)->Arg(100)->UseRealTime();

void RoundTripsOfBareAsio(benchmark::State& state) {
    Wire::SendMessage package(Codec());
    package.InitWithMessage(MessageType::MSG_REQUEST_C2S, 1, NewEcho());
    // Only points into `package`, which must live as long as anything is sent. The same bytes go
    // out each time, with the same id, since the server looks at none.
    const asio::const_buffer bytes(package.Package().data(), package.Package().size());

    asio::io_context context(1);
    tcp::socket socket(context);
    socket.connect(SharedServer().Address());
    socket.set_option(tcp::no_delay(true));

    std::int64_t answers = 0;
    std::size_t received = 0;
    // Packages still to be sent, including the one being written. It is above 0 exactly while a
    // write is under way.
    std::int64_t toSend = state.range(0);
    std::array<std::uint8_t, 16384> buffer;
    const std::function<void()> write = [&] {
        asio::async_write(socket, bytes, [&](const asio::error_code&, std::size_t) {
            // Starts the next write only after the last has ended, because two async_write calls
            // on one socket may not overlap.
            if (--toSend > 0) write();
        });
    };
    const std::function<void()> read = [&] {
        socket.async_read_some(asio::buffer(buffer), [&](const asio::error_code&, std::size_t count) {
            received += count;
            // Answers are as long as requests, so a division counts them. With packages of 100
            // bytes, 250 received bytes are 2 answers, and 50 stay for the next read.
            const auto arrived = static_cast<std::int64_t>(received / bytes.size());
            received %= bytes.size();
            answers += arrived;
            // Has to be asked before `toSend` grows. If a write is under way, its handler sends
            // the new packages too; otherwise a new chain must be started.
            const bool isWriting = toSend > 0;
            toSend += arrived;
            if (!isWriting && toSend > 0) write();
            read();
        });
    };
    write();
    read();
    for (auto _ : state) {
        const std::int64_t before = answers;
        while (answers == before) context.run_one();
    }
    state.SetItemsProcessed(answers);
}
BENCHMARK(RoundTripsOfBareAsio)->Arg(1)->Arg(100)->UseRealTime();

// ---- Requests that nobody answers

std::int64_t now = 0;

// A frame in which the client does not check its waiting requests for their age.
void FrameWithOutstandingRequests(benchmark::State& state) {
    // Time stands still unless the benchmark moves `now`, so the result does not depend on the
    // real clock.
    CUtils::SetTickClock([] { return now; });
    WireClient::WireClient client(Codec());
    // The client was never connected, so these requests stay unanswered.
    for (std::int64_t i = 0; i < state.range(0); ++i) client.Request(NewEcho(), nullptr);
    client.Update();
    // One tick after the untimed Update the clock stops, and each timed frame sees the same time.
    now += 1;
    for (auto _ : state) client.Update();
    CUtils::SetTickClock(nullptr);
}
// The run without requests shows what a frame costs anyway. The difference is the price of 10000
// waiting ones.
BENCHMARK(FrameWithOutstandingRequests)->Arg(0)->Arg(10000);

// The frame in which all waiting requests time out.
void SweepOfLateRequests(benchmark::State& state) {
    CUtils::SetTickClock([] { return now; });
    WireClient::WireClient client(Codec());
    client.Update();
    std::int64_t failed = 0, sent = 0;
    for (auto _ : state) {
        // Creating the requests is not part of the measurement, only the Update that ends them.
        state.PauseTiming();
        for (std::int64_t i = 0; i < state.range(0); ++i, ++sent)
            client.Request(NewEcho(),
                           [&](const WireClient::WireException*, const Ref<Object>&) { ++failed; });
        now += 6001;
        state.ResumeTiming();
        client.Update();
    }
    // Both counts run over all iterations: after 3 of them with 10000 requests, each must be
    // 30000.
    if (failed != sent) state.SkipWithError("some requests did not end once");
    CUtils::SetTickClock(nullptr);
}
BENCHMARK(SweepOfLateRequests)->Arg(10000)->Unit(benchmark::kMicrosecond);

// The yardstick: calls each of as many entries in a map.
void WalkOverMap(benchmark::State& state) {
    struct Entry {
        std::string Route;
        std::function<void()> Callback;
        std::int64_t StartTimeMS;
    };
    HashMap<std::uint32_t, Entry> map;
    std::int64_t called = 0;
    for (std::int64_t i = 0; i < state.range(0); ++i)
        map.Put(static_cast<std::uint32_t>(i), {"Benchmarks.Echo", [&called] { ++called; }, 0});
    // Each entry starts at 0, so the comparison with 1 always holds and every callback runs.
    for (auto _ : state)
        for (const auto& [id, entry] : map)
            if (entry.StartTimeMS < 1) entry.Callback();
    benchmark::DoNotOptimize(called);
}
BENCHMARK(WalkOverMap)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
