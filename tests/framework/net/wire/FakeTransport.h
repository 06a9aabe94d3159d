/*
 * Replaces the network below a connector, so that a test can decide when a connection is accepted,
 * closed or given a message. While the replacing factory is installed, each adapter it creates is
 * remembered, and the test takes the latest one to play the server. Calls of the client are
 * recorded in public fields, and answers go back through the adapter's own event methods. The
 * result of a connection attempt is queued at the connector instead of being called at once.
 * Messages from the server pass through the real encoding and decoding.
 */
#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "framework/net/wire/WireClientFactory.h"
#include "framework/net/wire/WireConnector.h"

namespace Varnis::WireClient {

// A transport without a network: the test plays the server, on any thread.
//
//     FakeTransports transports;
//     WireClient client(codec);
//     FakeTransport& server = transports.Last();
//     client.Connect("server", 1, 15000, user);
//     server.Accept(token);
//     client.Update();
class FakeTransport final : public IWireClientAdapter {
public:
    // What the client has sent.
    struct Sent {
        Wire::MessageType Type;
        std::uint32_t SendID;
        std::int32_t Route;
        Ref<Object> Message;
    };
    // Grows in the order of sending and is never emptied here, also not by a new connection.
    std::vector<Sent> Messages;
    // The arguments of the last Connect.
    std::string Host;
    std::int32_t Port = 0;
    Ref<Object> User;
    // Where the test's server is.
    std::string Address;
    // If set, Connect and Send throw it.
    std::exception_ptr Failure;
    // False while connections are still on their way to the server.
    bool HasSocket = true;

    explicit FakeTransport(WireConnector& client) : client_(client) {}

    // ---- What the server does

    void Accept(Ref<Object> token = nullptr) {
        // Call this after Connect, which stores the callback. The exchange empties it, so a later
        // Close does not report the same attempt a second time.
        auto ack = MakeRef<Wire::SystemHandshakeAck>();
        ack->token = token;
        isHandshake_ = true;
        OnConnected(ack);
        client_.QueueTask(
            [callback = std::exchange(callback_, nullptr), token] { callback(nullptr, token); });
    }
    void Close(CloseReason reason, const Text& text = nullptr) {
        // The flags fall before the event, so that its handlers see a closed transport and a
        // Disconnect from there returns false instead of closing again.
        isConnected_ = isHandshake_ = false;
        OnDisconnected(reason, text);
        // A callback is left only if the server has not accepted yet, and then the attempt fails
        // with this error. The task owns the error, because it runs after this method has
        // returned.
        if (callback_)
            client_.QueueTask([callback = std::exchange(callback_, nullptr),
                               error = WireException(text.Str())] { callback(&error, nullptr); });
    }
    template <class Message>
    void Receive(Wire::MessageType type, std::uint32_t sendID, const Message& message) {
        // The package owns the bytes that the span below points to, so it must live until Fill has
        // taken them.
        Wire::SendMessage package(client_.Codec());
        package.InitWithMessage(type, sendID, message);
        std::span<const std::uint8_t> bytes = package.Package();
        Wire::RecvMessage received(client_.Codec());
        received.Fill(bytes);
        received.BeginBody();
        OnReceivedMessage(received);
    }
    void Push(const Ref<Object>& push) { Receive(Wire::MessageType::MSG_NOTIFY, 0, push); }
    void Respond(std::uint32_t sendID, const Ref<Object>& response) {
        Receive(Wire::MessageType::MSG_RESPONSE_S2C, sendID, response);
    }

    // ---- What the connector calls

    bool Connect(const std::string& host, std::int32_t port, std::int32_t, Ref<Object> user,
                 ConnectCallback callback) override {
        if (Failure) std::rethrow_exception(Failure);
        // The flag is set by Connect, not by Accept, so an attempt still under way also refuses a
        // second one.
        if (isConnected_ || IsDisposed()) return false;
        isConnected_ = true;
        Host = host;
        Port = port;
        User = std::move(user);
        callback_ = std::move(callback);
        return true;
    }
    bool Disconnect() override {
        if (!isConnected_) return false;
        Close(CloseReason::ClientClose, "the socket already disconnected!");
        return true;
    }
    void Send(const Ref<Object>& message, Wire::MessageType msgType, std::uint32_t send_id) override {
        if (Failure) std::rethrow_exception(Failure);
        // Keeps the object itself and not its encoded form, with 0 as the route.
        Messages.push_back({msgType, send_id, 0, message});
    }
    // Keeps the route but not the bytes. The null message tells such an entry from one that was
    // sent as an object.
    void Send(const IO::BinaryMessage& message, Wire::MessageType msgType, std::uint32_t send_id) override {
        Messages.push_back({msgType, send_id, message.Route(), nullptr});
    }
    void Update() override {}
    bool IsConnected() const override { return isConnected_ && HasSocket; }
    bool IsHandshake() const override { return isHandshake_; }
    std::int64_t TotalRecvBytes() const override { return 0; }
    std::int64_t TotalSentBytes() const override { return 0; }
    std::int32_t Ping() const override { return 0; }
    DateTime ConnectTime() const override { return {}; }
    std::string ServerAddress() const override { return Address; }
    std::string ToString() const override { return "FakeTransport"; }

protected:
    void Disposing() override { Disconnect(); }

private:
    // Only a reference, so the connector must outlive this transport.
    WireConnector& client_;
    ConnectCallback callback_;
    bool isConnected_ = false;
    bool isHandshake_ = false;
};

// While this object lives, new connectors use fake transports.
class FakeTransports {
public:
    FakeTransports() { WireClientFactory::SetInstance(factory_); }
    ~FakeTransports() { WireClientFactory::SetInstance(before_); }
    FakeTransports(const FakeTransports&) = delete;
    FakeTransports& operator=(const FakeTransports&) = delete;

    // The transport of the connector that was made last.
    FakeTransport& Last() const { return *factory_->Last; }

private:
    struct Factory : WireClientFactory {
        Ref<FakeTransport> Last;

        Ref<IWireClientAdapter> CreateAdapter(WireConnector& connector) override {
            return Last = MakeRef<FakeTransport>(connector);
        }
    };

    // Initialized before the constructor's body installs the new factory, so this is still the
    // previous one, which the destructor puts back.
    const Ref<WireClientFactory> before_ = WireClientFactory::Instance();
    const Ref<Factory> factory_ = MakeRef<Factory>();
};

}  // namespace Varnis::WireClient
