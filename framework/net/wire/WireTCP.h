#pragma once

#include <asio/io_context.hpp>
#include <atomic>
#include <cstdint>
#include <exception>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "framework/core/log/Logger.h"
#include "framework/core/threading/Monitor.h"
#include "framework/net/IPUtil.h"
#include "framework/net/wire/IWireClientAdapter.h"
#include "framework/net/wire/MessagePool.h"

namespace Varnis::WireClient {

class WireConnector;

// Carries a connector's packages over TCP. The completions of all its connections run one after the other, on
// one thread of IOContext.
//
// A connection raises its events, except OnSentMessage, under one lock, and only while it is the current one
// (held_). This keeps the promises of IWireClientAdapter.
class WireTCP final : public IWireClientAdapter, public std::enable_shared_from_this<WireTCP> {
public:
    explicit WireTCP(WireConnector& client);

    bool Connect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                 ConnectCallback callback) override;
    bool Disconnect() override;
    void Send(const Ref<Object>& message, Wire::MessageType msgType, std::uint32_t send_id) override;
    void Send(const IO::BinaryMessage& message, Wire::MessageType msgType, std::uint32_t send_id) override;
    void Update() override;

    bool IsConnected() const override;
    bool IsHandshake() const override { return isHandshake_; }
    std::int64_t TotalRecvBytes() const override { return totalRecvBytes_; }
    std::int64_t TotalSentBytes() const override { return totalSentBytes_; }
    std::int32_t Ping() const override { return currentPing_; }
    DateTime ConnectTime() const override;
    std::string ServerAddress() const override;
    std::string ToString() const override;

protected:
    void Disposing() override;

private:
    class Connecting;
    using Connection = std::shared_ptr<Connecting>;

    Connection Held() const;

    // Runs `action` if the connection is still the current one. An error in it ends the connection.
    template <class Action>
    void Report(const Connection& connection, Action&& action);

    // Looks the host up, which may block.
    void LookUp(const Connection& connection, const std::string& host, std::int32_t port);
    void Start(const Connection& connection);
    void OnSocketConnected(const Connection& connection, const Net::IPEndPoint& server);
    void Receive(const Connection& connection);
    void HandlePackage(const Connection& connection, Wire::RecvMessage& message);
    void Acknowledge(const Connection& connection, const Ref<Wire::SystemHandshakeAck>& ack);

    template <class Message>
    void SendMessage(const Message& message, Wire::MessageType msgType, std::uint32_t send_id);
    void Write(const Connection& connection, AllocWrap<Wire::SendMessage> message);
    // Writes as much as the socket takes now, and is called again when the socket takes more.
    void Flush(const Connection& connection);

    // False if this connection is not the current one.
    bool Close(const Connection& connection, CloseReason reason, const Text& text);
    void Fail(const Connection& connection, CloseReason reason, const std::exception_ptr& error);

    static constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();

    WireConnector& client_;
    const Ref<Log::Logger> log_;
    MessagePool messages_;
    asio::io_context& context_;

    // Held while events are raised. Lock it before lock_.
    Monitor reporting_;

    mutable std::mutex lock_;
    Connection held_;
    std::int32_t heartbeatIntervalMS_ = 0;  // 0 if no heartbeats are sent
    DateTime lastConnectTime_;
    std::string serverAddress_;
    std::string host_;

    std::atomic<bool> isHandshake_{false};
    std::atomic<std::int64_t> totalRecvBytes_{0};
    std::atomic<std::int64_t> totalSentBytes_{0};
    std::atomic<std::int32_t> currentPing_{0};
    std::atomic<std::int64_t> lastHeartbeat_{0};
    // When Update has to check the connection next. Until then Update takes no lock, since the other thread
    // uses it a lot.
    std::atomic<std::int64_t> nextLook_{kNever};
};

}  // namespace Varnis::WireClient
