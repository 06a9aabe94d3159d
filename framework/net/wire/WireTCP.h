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
#include "framework/net/wire/IWireClientAdapter.h"
#include "framework/net/wire/MessagePool.h"

namespace Varnis::WireClient {

class WireConnector;

// A connector's packages over TCP. The completions of all its connections run one after the other, on one
// thread of IOContext.
//
// Whatever a connection reports, it reports under one lock, and only while it is the one that is held. That
// is what makes the promises of IWireClientAdapter true.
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
    std::string ToString() const override;

protected:
    void Disposing() override;

private:
    class Connecting;
    using Connection = std::shared_ptr<Connecting>;

    Connection Held() const;

    // Runs `action` when the connection is still held. Its error ends the connection.
    template <class Action>
    void Report(const Connection& connection, Action&& action);

    void Start(const Connection& connection);
    void OnSocketConnected(const Connection& connection);
    void Receive(const Connection& connection);
    void HandlePackage(const Connection& connection, Wire::RecvMessage& message);
    void Acknowledge(const Connection& connection, const Ref<Wire::SystemHandshakeAck>& ack);

    template <class Message>
    void SendMessage(const Message& message, Wire::MessageType msgType, std::uint32_t send_id);
    void Write(const Connection& connection, AllocWrap<Wire::SendMessage> message);
    // Gives the socket what it takes now, and comes again when it takes more.
    void Flush(const Connection& connection);

    // False when this connection is not the held one.
    bool Close(const Connection& connection, CloseReason reason, const Text& text);
    void Fail(const Connection& connection, CloseReason reason, const std::exception_ptr& error);

    static constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();

    WireConnector& client_;
    const Ref<Log::Logger> log_;
    MessagePool messages_;
    asio::io_context& context_;

    // Taken before the other one.
    Monitor reporting_;

    mutable std::mutex lock_;
    Connection held_;
    std::int32_t heartbeatIntervalMS_ = 0;  // 0 when none run
    DateTime lastConnectTime_;
    std::string host_;

    std::atomic<bool> isHandshake_{false};
    std::atomic<std::int64_t> totalRecvBytes_{0};
    std::atomic<std::int64_t> totalSentBytes_{0};
    std::atomic<std::int32_t> currentPing_{0};
    std::atomic<std::int64_t> lastHeartbeat_{0};
    // When Update has to look after the connection. Before that it takes no lock: the other thread is busy.
    std::atomic<std::int64_t> nextLook_{kNever};
};

}  // namespace Varnis::WireClient
