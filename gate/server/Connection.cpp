#include "gate/server/Connection.h"

#include <array>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/post.hpp>
#include <asio/redirect_error.hpp>
#include <asio/use_awaitable.hpp>
#include <chrono>
#include <span>
#include <utility>

#include "framework/io/codec/WarpExternalizableFactory.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

constexpr std::int32_t kHeartbeatMS = 3000;
// The greatest length of a package in bytes: before the player is known, and later. Then the longest list of
// ids has to fit. What is read from it can take 200 times as much memory.
constexpr std::int32_t kLongestIntroduction = 16 << 10;
constexpr std::int32_t kLongestPackage = 160 << 10;
// The greatest number of elements in a list or a map. Answers may have more.
constexpr std::int32_t kLongestList = 2000;
// When this much is unsent, a client is not read any more until it reads itself. With the second amount it is
// cut.
constexpr std::size_t kManyUnsentBytes = 256 << 10;
constexpr std::size_t kMostUnsentBytes = 8 << 20;
// Answers may be far longer than their requests, and a lobby at home has a narrow line. So many bytes of them
// count as one more package.
constexpr double kBytesOfPackage = 1000;

class CodecOfClients final : public IO::WarpExternalizableFactory {
public:
    explicit CodecOfClients(const Ref<const IO::IExternalizableFactory>& codec)
        : WarpExternalizableFactory(codec) {
        SetUseVLQ(codec->UseVLQ());
    }
    std::int32_t ArrayLimit() const override { return kLongestList; }
};

}  // namespace

Connection::Connection(asio::ip::tcp::socket socket, const Ref<const IO::IExternalizableFactory>& codec,
                       Complaints& complaints, const Faults& faults, std::chrono::milliseconds silence)
    : socket_(std::move(socket)),
      complaints_(complaints),
      faults_(faults),
      received_(std::in_place, MakeRef<CodecOfClients>(codec)),
      sending_(codec),
      silence_(silence),
      check_(socket_.get_executor()),
      packagesOfStranger_(kPackages),
      pause_(socket_.get_executor()) {}

asio::awaitable<void> Connection::Serve() {
    const auto self = shared_from_this();
    asio::error_code error;
    socket_.non_blocking(true, error);
    CheckSilence();
    while (TakeArrived()) {
        if (IsPaused()) {
            const bool isForWriting = unsentBytes_ > kManyUnsentBytes;
            pause_.expires_at(isForWriting ? Budget::Clock::time_point::max() : pausedUntil_);
            co_await pause_.async_wait(asio::redirect_error(asio::use_awaitable, error));
        } else {
            co_await socket_.async_wait(asio::ip::tcp::socket::wait_read,
                                        asio::redirect_error(asio::use_awaitable, error));
        }
    }
    Close();
    if (OnTurn) OnTurn();
    if (OnClosed) OnClosed();
}

// Packages that are not handled yet stay in the socket, so that a connection that waits takes no memory for
// them.
bool Connection::TakeArrived() {
    std::array<std::uint8_t, 16 * 1024> buffer;
    asio::error_code error;
    const std::size_t count =
        socket_.receive(asio::buffer(buffer), asio::ip::tcp::socket::message_peek, error);
    if (error) return error == asio::error::would_block;
    if (isKicked_) {
        socket_.receive(asio::buffer(buffer, count), 0, error);
        return !error;
    }
    std::span<const std::uint8_t> bytes(buffer.data(), count);
    try {
        // Hundreds of packages can come at once. Others have their turn after each.
        if (!IsPaused() && received_->Fill(bytes, isTrusted_ ? kLongestPackage : kLongestIntroduction)) {
            silentChecks_ = 0;
            packages_->Spend(1);
            PauseUntil(packages_->FreeAt());
            if (OnTurn) OnTurn();
            received_->BeginBody();
            Handle(*received_);
            received_->Reset();
        }
    } catch (const std::exception& failure) {
        complaints_.Add("A client sent what cannot be read", &failure);
        return false;
    }
    socket_.receive(asio::buffer(buffer, count - bytes.size()), 0, error);
    return !error;
}

bool Connection::IsPaused() const {
    return unsentBytes_ > kManyUnsentBytes || pausedUntil_ > Budget::Clock::now();
}

// Counts checks and no time, since the server may have stood still itself.
void Connection::CheckSilence() {
    check_.expires_after(silence_);
    check_.async_wait([waiting = weak_from_this()](const asio::error_code& error) {
        const auto connection = waiting.lock();
        if (error || connection == nullptr) return;
        if (connection->IsStranger() || connection->isKicked_ || connection->hasGone_ ||
            ++connection->silentChecks_ >= 3)
            connection->Close();
        else
            connection->CheckSilence();
    });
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
            if (OnMessage) OnMessage(package);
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
    Answer([this, sendID, response] { Send(Wire::MessageType::MSG_RESPONSE_S2C, sendID, response, true); });
}

void Connection::Kick(std::string_view reason) {
    if (isKicked_) return;
    Wire::SystemKick kick;
    kick.reason = reason;
    Send(kick);
    isKicked_ = true;
    // Half a message may be long, too. It goes later, since this may be called while a message is handled.
    asio::post(socket_.get_executor(), [self = shared_from_this()] { self->received_.reset(); });
}

void Connection::CountFor(Budget& packages) {
    packages_ = &packages;
    PauseUntil(packages.FreeAt());
}

void Connection::Trust() {
    isTrusted_ = true;
    if (OnTrusted) OnTrusted();
}

void Connection::Close() {
    asio::error_code ignored;
    socket_.close(ignored);
    check_.cancel();
    pause_.cancel();
}

asio::ip::address Connection::Address() const {
    asio::error_code error;
    return socket_.remote_endpoint(error).address();
}

asio::ip::tcp::endpoint Connection::Place() const {
    asio::error_code error;
    return socket_.local_endpoint(error);
}

void Connection::Send(Wire::MessageType type, std::uint32_t sendID, const Ref<Object>& message,
                      bool isAsked) {
    sending_.InitWithMessage(type, sendID, message);
    if (isAsked) packages_->Spend(static_cast<double>(sending_.Package().size()) / kBytesOfPackage);
    Write();
    // Otherwise each connection would keep its last message, and some are large.
    sending_.Reset();
}

void Connection::Send(const Wire::SystemMessage& message) {
    sending_.InitWithSystemMessage(message);
    Write();
}

void Connection::Write() {
    if (isKicked_ || hasGone_ || !socket_.is_open()) return;
    const std::span<const std::uint8_t> package = sending_.Package();
    unsentBytes_ += package.size();
    if (unsentBytes_ > kMostUnsentBytes) {
        Close();
        return;
    }
    unsent_.insert(unsent_.end(), package.begin(), package.end());
    if (!std::exchange(isWriting_, true)) asio::co_spawn(socket_.get_executor(), WriteAll(), asio::detached);
}

asio::awaitable<void> Connection::WriteAll() {
    const auto self = shared_from_this();
    asio::error_code error;
    while (!unsent_.empty() && !error) {
        const std::vector<std::uint8_t> packages = std::exchange(unsent_, {});
        for (std::span<const std::uint8_t> rest = packages; !rest.empty() && !error;) {
            const std::size_t count = co_await socket_.async_write_some(
                asio::buffer(rest.data(), rest.size()), asio::redirect_error(asio::use_awaitable, error));
            rest = rest.subspan(count);
            unsentBytes_ -= count;
            // A client that reads, however slowly, is not silent.
            if (pause_.cancel() > 0) silentChecks_ = 0;
        }
    }
    isWriting_ = false;
    // Who has gone may have said more before. It is heard until the next check.
    if (error) {
        hasGone_ = true;
        unsent_ = std::vector<std::uint8_t>();
        unsentBytes_ = 0;
        CheckSilence();
    }
    // Only sending ends here. What the client still sends is read, so that it gets the last package, too.
    if (isKicked_ || hasGone_) socket_.shutdown(asio::ip::tcp::socket::shutdown_send, error);
}

}  // namespace Gate::Server
