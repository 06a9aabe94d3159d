#include "framework/net/wire/WireTCP.h"

#include <algorithm>
#include <array>
#include <asio/connect.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <deque>
#include <span>
#include <vector>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/threading/ThreadPool.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/TextJoin.h"
#include "framework/net/IOThreads.h"
#include "framework/net/SocketBuffers.h"
#include "framework/net/SocketException.h"
#include "framework/net/wire/ProtocolDecoding.h"
#include "framework/net/wire/WireClientFactory.h"
#include "framework/net/wire/WireConnector.h"

namespace Varnis::WireClient {

using asio::ip::tcp;

namespace {

constexpr std::int32_t kLeastHeartbeatMS = 1000;

std::exception_ptr SocketError(const asio::error_code& error) {
    return std::make_exception_ptr(Net::SocketException(error.message()));
}

}  // namespace

// One connection, from the attempt to its end.
class WireTCP::Connecting {
public:
    Connecting(WireTCP& owner, Ref<Object> user, ConnectCallback callback)
        : Socket(owner.context_),
          User(std::move(user)),
          Callback(std::move(callback)),
          Decoding(
              Wire::IProtocolMessage::LENGTH_LIMIT, [&owner] { return owner.messages_.AllocRecv(); },
              [&owner](Wire::RecvMessage& message, const std::exception_ptr& error) {
                  if (error) std::rethrow_exception(error);
                  owner.HandlePackage(owner.Held(), message);
              }) {}

    // "host=10.0.0.1, 10.0.0.2 port=80"
    std::string ToString() const {
        const auto address = [](const Net::IPEndPoint& server) { return server.address().to_string(); };
        return Format("host={0} port={1}", CUtils::ListToString(Addresses, address), Addresses[0].port());
    }

    // Lets the socket take packages from now on, beginning with `first`.
    void Open(AllocWrap<Wire::SendMessage> first) {
        const std::scoped_lock lock(sending_);
        isOpen_ = true;
        outbox_.push_back(std::move(first));
    }
    bool IsOpen() const {
        const std::scoped_lock lock(sending_);
        return isOpen_;
    }
    // False if the connection is not open.
    bool Enqueue(AllocWrap<Wire::SendMessage> message) {
        const std::scoped_lock lock(sending_);
        if (isOpen_) outbox_.push_back(std::move(message));
        return isOpen_;
    }

    // Writes as much as the socket takes at once, and moves the packages that are completely written to
    // `sent`. If some are left, one caller gets would_block; that caller waits for the socket and then calls
    // IsWritable.
    asio::error_code Flush(std::vector<AllocWrap<Wire::SendMessage>>& sent) {
        const std::scoped_lock lock(sending_);
        if (isWaiting_ || !isOpen_) return {};
        const asio::error_code error = Write(sent);
        isWaiting_ = error == asio::error::would_block;
        return error;
    }
    void IsWritable() {
        const std::scoped_lock lock(sending_);
        isWaiting_ = false;
    }

    // Ends the connection. Waiting packages still go out as far as the socket takes them at once. Any thread
    // may call this.
    void Shut(const std::shared_ptr<Connecting>& self) {
        std::vector<AllocWrap<Wire::SendMessage>> sent;
        asio::error_code ignored;
        {
            const std::scoped_lock lock(sending_);
            if (isOpen_) {
                Write(sent);
                Socket.shutdown(tcp::socket::shutdown_both, ignored);
            }
            isOpen_ = false;
        }
        asio::post(Socket.get_executor(), [self] { self->Destroy(); });
    }

    tcp::socket Socket;
    std::vector<Net::IPEndPoint> Addresses;
    Net::IPEndPoint Server;  // the one of them that has answered
    Ref<Object> User;
    ConnectCallback Callback;
    const WireClientConfig Config = WireClientFactory::Instance()->Config;

    std::array<std::uint8_t, 16384> Buffer;
    // Disposed when the connection is given up, so that bytes after the last package are ignored.
    Wire::ProtocolDecoding Decoding;

private:
    asio::error_code Write(std::vector<AllocWrap<Wire::SendMessage>>& sent) {
        while (!outbox_.empty()) {
            const std::span<const std::uint8_t> rest = outbox_.front()->Package().subspan(sentBytes_);
            asio::error_code error;
            sentBytes_ += Socket.write_some(asio::buffer(rest.data(), rest.size()), error);
            if (error) return error;
            if (sentBytes_ < outbox_.front()->Package().size()) continue;
            sentBytes_ = 0;
            sent.push_back(std::move(outbox_.front()));
            outbox_.pop_front();
        }
        return {};
    }

    void Destroy() {
        asio::error_code error;
        // Without this, reading would block if the socket has never been connected.
        Socket.non_blocking(true, error);
        // If the socket were closed with unread bytes, the operating system would reset the connection,
        // perhaps before the other end has received our last packages.
        std::array<std::uint8_t, 4096> unread;
        for (int i = 0; i < 64 && !error; ++i) Socket.read_some(asio::buffer(unread), error);
        Socket.close(error);
    }

    mutable std::mutex sending_;
    bool isOpen_ = false;
    bool isWaiting_ = false;
    std::deque<AllocWrap<Wire::SendMessage>> outbox_;
    std::size_t sentBytes_ = 0;  // how much of the first package is written
};

WireTCP::WireTCP(WireConnector& client)
    : client_(client), log_(client.Log()), messages_(client.Codec()), context_(Net::IOContext()) {}

// ---- Connecting

bool WireTCP::Connect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                      ConnectCallback callback) {
    static_cast<void>(Net::IPUtil::ToPort(port));  // raises an exception if there is no such port
    const auto connection = std::make_shared<Connecting>(*this, std::move(user), std::move(callback));
    {
        const std::scoped_lock lock(reporting_, lock_);
        if (held_ != nullptr || IsDisposed()) {
            log_->Warn("the socket already connected!");
            return false;
        }
        held_ = connection;
        host_ = host + ":" + std::to_string(port);
        nextLook_ = timeout > 0 ? CUtils::TickTimeMS() + timeout + 1 : kNever;
    }
    // A look-up can take many seconds, and would hold up the other connections of the context.
    ThreadPool::Post(
        [self = shared_from_this(), connection, host, port] { self->LookUp(connection, host, port); });
    return true;
}

void WireTCP::LookUp(const Connection& connection, const std::string& host, std::int32_t port) {
    try {
        connection->Addresses = Net::IPUtil::GetIPEndPoints(host, port);
    } catch (...) {
        Fail(connection, CloseReason::Error, std::current_exception());
        return;
    }
    asio::post(context_, [self = shared_from_this(), connection] {
        self->Report(connection, [&] { self->Start(connection); });
    });
}

void WireTCP::Start(const Connection& connection) {
    log_->InfoFormat("begin connect : {0}", connection->ToString());
    asio::async_connect(
        connection->Socket, connection->Addresses,
        [self = shared_from_this(), connection](const asio::error_code& error, const auto& server) {
            self->Report(connection, [&] {
                self->log_->InfoFormat("end connect : {0}", connection->ToString());
                if (error) {
                    self->Fail(connection,
                               error == asio::error::timed_out ? CloseReason::TimeOut : CloseReason::Error,
                               SocketError(error));
                } else {
                    self->OnSocketConnected(connection, server);
                }
            });
        });
}

void WireTCP::OnSocketConnected(const Connection& connection, const Net::IPEndPoint& server) {
    const WireClientConfig& config = connection->Config;
    connection->Server = server;
    connection->Socket.non_blocking(true);
    connection->Socket.set_option(tcp::no_delay(config.NoDelay));
    Net::RequireBufferSize(connection->Socket, config.BufferSize);
    {
        const std::scoped_lock lock(lock_);
        lastConnectTime_ = DateTime::Now();
        serverAddress_ = server.address().to_string();
    }
    log_->Info("send handshake!");
    Wire::SystemHandshake handshake;
    handshake.user = std::move(connection->User);
    AllocWrap<Wire::SendMessage> package = messages_.AllocSend();
    package->InitWithSystemMessage(handshake);
    totalSentBytes_ += static_cast<std::int64_t>(package->Package(config.MaxPackageSize).size());
    connection->Open(std::move(package));
    Flush(connection);
    Receive(connection);
}

// ---- Receiving

void WireTCP::Receive(const Connection& connection) {
    connection->Socket.async_read_some(
        asio::buffer(connection->Buffer),
        [self = shared_from_this(), connection](const asio::error_code& error, std::size_t count) {
            self->Report(connection, [&] {
                if (error == asio::error::eof) {
                    self->Close(connection, CloseReason::Disconnect, nullptr);
                } else if (error) {
                    self->Fail(connection, CloseReason::Disconnect, SocketError(error));
                } else {
                    self->totalRecvBytes_ += static_cast<std::int64_t>(count);
                    connection->Decoding.OnReceived(std::span(connection->Buffer).first(count));
                    if (self->Held() == connection) self->Receive(connection);
                }
            });
        });
}

void WireTCP::HandlePackage(const Connection& connection, Wire::RecvMessage& message) {
    const Ref<Wire::SystemMessage>& body = message.ReadBodySystemMessage();
    if (const auto ack = body.As<Wire::SystemHandshakeAck>()) {
        Acknowledge(connection, ack);
    } else if (const auto heartbeat = body.As<Wire::SystemHeartbeat>()) {
        const std::int64_t now = CUtils::TickTimeMS();
        currentPing_ = static_cast<std::int32_t>(now - heartbeat->time);
        lastHeartbeat_ = now;
    } else if (const auto kick = body.As<Wire::SystemKick>()) {
        Close(connection, CloseReason::KickByServer, kick->reason);
    }
    OnReceivedMessage(message);
}

void WireTCP::Acknowledge(const Connection& connection, const Ref<Wire::SystemHandshakeAck>& ack) {
    log_->Info("received handshake!");
    const std::int32_t interval = ack->heartbeat_interval_ms;
    const std::int64_t now = CUtils::TickTimeMS();
    lastHeartbeat_ = now;
    {
        const std::scoped_lock lock(lock_);
        heartbeatIntervalMS_ = interval < 1 ? 0 : std::max(kLeastHeartbeatMS, interval);
        nextLook_ = interval < 1 ? kNever : now;
    }
    if (interval >= 1) log_->InfoFormat("start heartbeat : {0} ms", interval);
    isHandshake_ = true;
    OnConnected(ack);
    if (const ConnectCallback callback = std::exchange(connection->Callback, nullptr))
        client_.QueueTask([callback, ack] { callback(nullptr, ack->token); });
}

// ---- Sending

void WireTCP::Send(const Ref<Object>& message, Wire::MessageType msgType, std::uint32_t send_id) {
    SendMessage(message, msgType, send_id);
}
void WireTCP::Send(const IO::BinaryMessage& message, Wire::MessageType msgType, std::uint32_t send_id) {
    SendMessage(message, msgType, send_id);
}

template <class Message>
void WireTCP::SendMessage(const Message& message, Wire::MessageType msgType, std::uint32_t send_id) {
    const Connection connection = Held();
    if (connection == nullptr || !connection->IsOpen()) return;
    AllocWrap<Wire::SendMessage> package = messages_.AllocSend();
    try {
        package->InitWithMessage(msgType, send_id, message);
    } catch (...) {
        log_->Error("A message was not sent", std::current_exception());
        return;
    }
    Write(connection, std::move(package));
}

void WireTCP::Write(const Connection& connection, AllocWrap<Wire::SendMessage> message) {
    try {
        const std::size_t length = message->Package(connection->Config.MaxPackageSize).size();
        if (!connection->Enqueue(std::move(message))) return;
        totalSentBytes_ += static_cast<std::int64_t>(length);
    } catch (...) {
        Fail(connection, CloseReason::Error, std::current_exception());
        return;
    }
    Flush(connection);
}

void WireTCP::Flush(const Connection& connection) {
    std::vector<AllocWrap<Wire::SendMessage>> sent;
    const asio::error_code error = connection->Flush(sent);
    for (const AllocWrap<Wire::SendMessage>& message : sent) OnSentMessage(*message);
    if (error == asio::error::would_block) {
        asio::post(context_, [self = shared_from_this(), connection] {
            connection->Socket.async_wait(tcp::socket::wait_write,
                                          [self, connection](const asio::error_code&) {
                                              self->Report(connection, [&] {
                                                  connection->IsWritable();
                                                  self->Flush(connection);
                                              });
                                          });
        });
    } else if (error) {
        Fail(connection, CloseReason::Disconnect, SocketError(error));
    }
}

void WireTCP::Update() {
    const std::int64_t now = CUtils::TickTimeMS();
    if (now < nextLook_) return;
    Connection connection;
    std::int32_t interval = 0;
    {
        const std::scoped_lock lock(lock_);
        if (now < nextLook_) return;
        connection = held_;
        interval = heartbeatIntervalMS_;
        // If this process was stopped for a while, it could not hear the server: that time does not count.
        if (const std::int64_t late = now - nextLook_; interval > 0 && late > interval)
            lastHeartbeat_ = std::min(now, lastHeartbeat_ + late);
        // Heartbeats that were missed are not sent later.
        nextLook_ = interval > 0 ? now + interval - (now - nextLook_) % interval : kNever;
    }
    // Without heartbeats, only an attempt to connect that takes too long leads here.
    if (interval == 0 || now - lastHeartbeat_ > std::int64_t{4} * interval) {
        Close(connection, CloseReason::TimeOut, nullptr);
        return;
    }
    Wire::SystemHeartbeat heartbeat;
    heartbeat.time = now;
    AllocWrap<Wire::SendMessage> package = messages_.AllocSend();
    package->InitWithSystemMessage(heartbeat);
    Write(connection, std::move(package));
}

// ---- The end

bool WireTCP::Disconnect() {
    const std::scoped_lock reporting(reporting_);
    return Close(Held(), CloseReason::ClientClose, "the socket already disconnected!");
}

void WireTCP::Disposing() {
    const std::scoped_lock reporting(reporting_);
    Close(Held(), CloseReason::ClientClose, nullptr);
    messages_.Dispose();
}

template <class Action>
void WireTCP::Report(const Connection& connection, Action&& action) {
    const std::scoped_lock reporting(reporting_);
    if (Held() != connection) return;
    try {
        action();
    } catch (...) {
        Fail(connection, CloseReason::Error, std::current_exception());
    }
}

void WireTCP::Fail(const Connection& connection, CloseReason reason, const std::exception_ptr& error) {
    const std::scoped_lock reporting(reporting_);
    if (Held() != connection) return;
    const std::string text = ExceptionExt::ErrorOf(error).what();
    log_->Error(text + " : " + host_, error);
    Close(connection, reason, text);
    OnError(error);
}

bool WireTCP::Close(const Connection& connection, CloseReason reason, const Text& text) {
    const std::scoped_lock reporting(reporting_);
    bool hadHeartbeat = false;
    {
        const std::scoped_lock lock(lock_);
        if (connection == nullptr || held_ != connection) return false;
        held_ = nullptr;
        hadHeartbeat = std::exchange(heartbeatIntervalMS_, 0) > 0;
        nextLook_ = kNever;
    }
    isHandshake_ = false;
    if (hadHeartbeat) log_->Info("stop heartbeat");
    if (connection->IsOpen()) log_->InfoFormat("closing : {0}", Net::IPUtil::ToText(connection->Server));
    connection->Decoding.Dispose();
    connection->Shut(connection);
    log_->InfoFormat("disconnected : {0} : {1}", reason, text);
    OnDisconnected(reason, text);
    if (const ConnectCallback callback = std::exchange(connection->Callback, nullptr)) {
        const WireException error(text.IsNullOrEmpty() ? Value(reason).ToString() : text.Str());
        client_.QueueTask([callback, error] { callback(&error, nullptr); });
    }
    return true;
}

// ---- Questions

WireTCP::Connection WireTCP::Held() const {
    const std::scoped_lock lock(lock_);
    return held_;
}

bool WireTCP::IsConnected() const {
    const Connection connection = Held();
    return connection != nullptr && connection->IsOpen();
}

DateTime WireTCP::ConnectTime() const {
    const std::scoped_lock lock(lock_);
    return lastConnectTime_;
}

std::string WireTCP::ServerAddress() const {
    const std::scoped_lock lock(lock_);
    return serverAddress_;
}

std::string WireTCP::ToString() const {
    const std::scoped_lock lock(lock_);
    return "WireTCP:" + host_;
}

}  // namespace Varnis::WireClient
