#include "gate/server/Connection.h"

#include <array>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/redirect_error.hpp>
#include <asio/use_awaitable.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <numeric>
#include <span>
#include <utility>

using namespace Varnis;

namespace Gate::Server {

namespace {

constexpr std::int32_t kHeartbeatMS = 3000;
constexpr std::chrono::seconds kHandshakeLimit(10);
// No client has more to say at once. Answers to endless lists would be far longer still.
constexpr std::int32_t kLongestPackage = 1 << 20;
// A client that does not read is given up.
constexpr std::size_t kMostUnsentBytes = 8 << 20;

// What a package takes while it waits: its bytes, its place in the queue, and the heap's own.
std::size_t MemoryOf(std::size_t packageSize) {
    return packageSize + sizeof(std::vector<std::uint8_t>) + 32;
}

}  // namespace

Connection::Connection(asio::ip::tcp::socket socket, const Ref<const IO::IExternalizableFactory>& codec,
                       const Ref<Log::Logger>& log, const Faults& faults)
    : socket_(std::move(socket)),
      log_(log),
      faults_(faults),
      received_(codec),
      sending_(codec),
      handshakeLimit_(socket_.get_executor(), kHandshakeLimit) {}

asio::awaitable<void> Connection::Serve() {
    const auto self = shared_from_this();
    std::array<std::uint8_t, 16 * 1024> buffer;
    asio::error_code error;
    handshakeLimit_.async_wait([waiting = weak_from_this()](const asio::error_code&) {
        const auto connection = waiting.lock();
        if (connection != nullptr && connection->IsStranger()) connection->Close();
    });
    while (true) {
        const std::size_t count = co_await socket_.async_read_some(
            asio::buffer(buffer), asio::redirect_error(asio::use_awaitable, error));
        if (error) break;
        try {
            for (std::span<const std::uint8_t> bytes(buffer.data(), count);
                 received_.Fill(bytes, kLongestPackage);) {
                received_.BeginBody();
                Handle(received_);
                received_.Reset();
            }
        } catch (const std::exception& failure) {
            log_->Error("A client sent what cannot be read", failure);
            break;
        }
    }
    Close();
    if (OnClosed) OnClosed();
}

void Connection::Handle(Wire::RecvMessage& package) {
    switch (package.PkgType) {
        case Wire::PackageType::PKG_HANDSHAKE: {
            const auto enter = std::exchange(OnHandshake, nullptr);
            if (!enter) throw IOException("A second handshake.");
            enter(package.ReadBodySystemMessage().Cast<Wire::SystemHandshake>()->user);
            break;
        }
        case Wire::PackageType::PKG_HEARTBEAT:
            if (!faults_.NoHeartbeats) Send(*package.ReadBodySystemMessage());
            break;
        case Wire::PackageType::PKG_MESSAGE:
            // Who was put out does nothing here any more, however long he stays on the line.
            if (OnMessage && !isKicked_) OnMessage(package);
            break;
        default:
            break;
    }
}

void Connection::Answer(std::function<void()> send) {
    if (faults_.NoAnswers) return;
    if (faults_.AnswerDelayMS <= 0) {
        send();
        return;
    }
    const auto timer = std::make_shared<asio::steady_timer>(socket_.get_executor(),
                                                            std::chrono::milliseconds(faults_.AnswerDelayMS));
    timer->async_wait(
        [timer, self = shared_from_this(), send = std::move(send)](const asio::error_code&) { send(); });
}

void Connection::Acknowledge(const Ref<Object>& token) {
    Answer([this, token] {
        Wire::SystemHandshakeAck ack;
        ack.token = token;
        ack.heartbeat_interval_ms = kHeartbeatMS;
        Send(ack);
    });
}

void Connection::Respond(std::uint32_t sendID, const Ref<Object>& response) {
    Answer([this, sendID, response] { Send(Wire::MessageType::MSG_RESPONSE_S2C, sendID, response); });
}

void Connection::Kick(std::string_view reason) {
    Wire::SystemKick kick;
    kick.reason = reason;
    Send(kick);
    isKicked_ = true;
}

void Connection::Close() {
    asio::error_code ignored;
    socket_.close(ignored);
}

void Connection::Send(Wire::MessageType type, std::uint32_t sendID, const Ref<Object>& message) {
    sending_.InitWithMessage(type, sendID, message);
    Write();
}

void Connection::Send(const Wire::SystemMessage& message) {
    sending_.InitWithSystemMessage(message);
    Write();
}

void Connection::Write() {
    if (isKicked_ || !socket_.is_open()) return;
    const std::span<const std::uint8_t> package = sending_.Package();
    unsentBytes_ += MemoryOf(package.size());
    if (unsentBytes_ > kMostUnsentBytes) {
        Close();
        return;
    }
    unsent_.emplace_back(package.begin(), package.end());
    if (!std::exchange(isWriting_, true)) asio::co_spawn(socket_.get_executor(), WriteAll(), asio::detached);
}

asio::awaitable<void> Connection::WriteAll() {
    const auto self = shared_from_this();
    asio::error_code error;
    while (!unsent_.empty() && !error) {
        const std::vector<std::uint8_t> package = std::move(unsent_.front());
        unsent_.pop_front();
        co_await asio::async_write(socket_, asio::buffer(package),
                                   asio::redirect_error(asio::use_awaitable, error));
        unsentBytes_ -= MemoryOf(package.size());
    }
    isWriting_ = false;
    // The rest of what the client sends is read, so that it gets the last package, too.
    if (isKicked_) socket_.shutdown(asio::ip::tcp::socket::shutdown_send, error);
}

}  // namespace Gate::Server
