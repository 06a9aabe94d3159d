#pragma once

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"

namespace Varnis::WireClient {

// The server's end of one connection, driven by the test. Every call that waits throws TimeoutException after
// 20 seconds.
class TestPeer {
public:
    TestPeer(asio::io_context& context, Ref<const IO::IExternalizableFactory> codec)
        : Socket(context), context_(context), codec_(std::move(codec)) {}

    // Waits for the next package. Null if the client has closed the connection.
    Ref<Wire::RecvMessage> Read() {
        auto message = MakeRef<Wire::RecvMessage>(codec_);
        while (true) {
            std::span<const std::uint8_t> bytes(unread_);
            const bool isWhole = message->Fill(bytes);
            unread_.erase(unread_.begin(), unread_.end() - static_cast<std::ptrdiff_t>(bytes.size()));
            if (isWhole) break;
            unread_.resize(4096);
            std::size_t count = 0;
            Await([&](auto done) {
                Socket.async_read_some(asio::buffer(unread_),
                                       [&, done](const asio::error_code&, std::size_t n) {
                                           count = n;
                                           done();
                                       });
            });
            unread_.resize(count);
            if (count == 0) return nullptr;
        }
        message->BeginBody();
        return message;
    }

    void Write(std::span<const std::uint8_t> bytes) {
        Await([&](auto done) {
            asio::async_write(Socket, asio::buffer(bytes.data(), bytes.size()),
                              [done](const asio::error_code&, std::size_t) { done(); });
        });
    }

    // Waits for `count` bytes. Returns fewer if the client has closed the connection.
    std::vector<std::uint8_t> ReadBytes(std::size_t count) {
        std::vector<std::uint8_t> bytes(count);
        Await([&](auto done) {
            asio::async_read(Socket, asio::buffer(bytes), [&, done](const asio::error_code&, std::size_t n) {
                bytes.resize(n);
                done();
            });
        });
        return bytes;
    }

    static std::vector<std::uint8_t> Bytes(const Wire::SendMessage& message) {
        return {message.Package().begin(), message.Package().end()};
    }
    std::vector<std::uint8_t> Package(Wire::MessageType type, std::uint32_t sendID,
                                      const Ref<Object>& message) {
        Wire::SendMessage package(codec_);
        package.InitWithMessage(type, sendID, message);
        return Bytes(package);
    }
    std::vector<std::uint8_t> Package(const Wire::SystemMessage& message) {
        Wire::SendMessage package(codec_);
        package.InitWithSystemMessage(message);
        return Bytes(package);
    }

    void Push(const Ref<Object>& push) { Write(Package(Wire::MessageType::MSG_NOTIFY, 0, push)); }
    void Respond(std::uint32_t sendID, const Ref<Object>& response) {
        Write(Package(Wire::MessageType::MSG_RESPONSE_S2C, sendID, response));
    }
    void Kick(const char* reason) {
        Wire::SystemKick kick;
        kick.reason = reason;
        Write(Package(kick));
    }
    void Acknowledge(const Ref<Object>& token = nullptr, std::int32_t heartbeat = 0) {
        Wire::SystemHandshakeAck ack;
        ack.token = token;
        ack.heartbeat_interval_ms = heartbeat;
        Write(Package(ack));
    }

    // Aborts the connection, so the client gets an error. Close ends it in order.
    void Reset() {
        Socket.set_option(asio::socket_base::linger(true, 0));
        Socket.close();
    }
    void Close() { Socket.close(); }

    asio::ip::tcp::socket Socket;

private:
    friend class TestServer;

    template <class Start>
    void Await(Start start) {
        bool isDone = false;
        context_.restart();
        start([&isDone] { isDone = true; });
        context_.run_for(std::chrono::seconds(20));
        if (!isDone) throw TimeoutException();
    }

    asio::io_context& context_;
    const Ref<const IO::IExternalizableFactory> codec_;
    std::vector<std::uint8_t> unread_;
};

// Listens on a port of this machine. Port 0 takes a free one.
class TestServer {
public:
    explicit TestServer(Ref<const IO::IExternalizableFactory> codec, std::uint16_t port = 0)
        : codec_(std::move(codec)), acceptor_(context_, {asio::ip::address_v4::loopback(), port}) {}

    std::int32_t Port() const { return acceptor_.local_endpoint().port(); }

    std::unique_ptr<TestPeer> Accept() {
        auto peer = std::make_unique<TestPeer>(context_, codec_);
        peer->Await([&](auto done) {
            acceptor_.async_accept(peer->Socket, [done](const asio::error_code&) { done(); });
        });
        return peer;
    }

private:
    asio::io_context context_;
    const Ref<const IO::IExternalizableFactory> codec_;
    asio::ip::tcp::acceptor acceptor_;
};

// Keeps a port without listening on it, so that no other program takes it. Connections to it are refused.
class ClosedServer {
public:
    explicit ClosedServer(std::uint16_t port = 0) {
        socket_.open(asio::ip::tcp::v4());
        socket_.set_option(asio::socket_base::reuse_address(true));
        socket_.bind({asio::ip::address_v4::loopback(), port});
    }

    std::int32_t Port() const { return socket_.local_endpoint().port(); }

private:
    asio::io_context context_;
    asio::ip::tcp::socket socket_{context_};
};

// A server whose queue of connections is full. Later connections get no answer, so they wait.
class FullServer {
public:
    FullServer() {
        acceptor_.listen(0);
        first_.connect(acceptor_.local_endpoint());
    }

    std::string Address() const { return "127.0.0.1:" + std::to_string(acceptor_.local_endpoint().port()); }

private:
    asio::io_context context_;
    asio::ip::tcp::acceptor acceptor_{context_, {asio::ip::address_v4::loopback(), 0}};
    asio::ip::tcp::socket first_{context_};
};

}  // namespace Varnis::WireClient
