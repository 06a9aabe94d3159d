#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <string>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/types/DateTime.h"
#include "framework/io/stream/BinaryMessage.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"
#include "framework/net/wire/WireException.h"

namespace Varnis::WireClient {

// Called at the end of an attempt to connect, with the token of the server's acknowledgement (may be null),
// or with the reason for the failure.
using ConnectCallback = std::function<void(const WireException* error, const Ref<Object>& token)>;

// The transport of a WireConnector: one connection after the other, as long as the connector lives.
//
// Events come from any thread, but never two at a time, and in the order in which things happened. So the
// OnDisconnected of a connection comes before all events of the next one, and before Connect accepts the next
// one. When Disconnect or Dispose has returned, the old connection raises no more events, and no listener is
// still running, unless the call came from that listener. Only OnSentMessage may come at any time.
class IWireClientAdapter : public Disposable {
public:
    // Raised for every package, including those about the connection itself. The transport reuses the
    // package, so listeners have to decode what they need before they return.
    Event<Wire::RecvMessage&> OnReceivedMessage;
    // Raised when the operating system has taken a whole package, on the thread that wrote its last byte,
    // also while another thread raises another event.
    Event<const Wire::SendMessage&> OnSentMessage;
    // Raised after the OnDisconnected of the connection that failed.
    Event<const std::exception_ptr&> OnError;
    // Raised once for every connection that ends, including failed attempts to connect.
    Event<CloseReason, const Text&> OnDisconnected;
    // Raised when the server has acknowledged the handshake.
    Event<const Ref<Wire::SystemHandshakeAck>&> OnConnected;

    // Begins to connect. False while there is a connection or an attempt. `user` goes to the server with the
    // handshake. If the acknowledgement has not arrived after `timeout` ms, the connection ends; a value
    // below 1 waits without a limit.
    //
    // After true, `callback` is put into the connector's queue once, after OnConnected or OnDisconnected.
    // Never waits, not even for the address of a host. Raises ArgumentException if there is no such port.
    virtual bool Connect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                         ConnectCallback callback) = 0;
    // False if there is no connection. Messages that were sent before still go out, as far as the operating
    // system takes them at once.
    virtual bool Disconnect() = 0;

    // A message is dropped if there is no connection, or if it cannot be encoded. All other failures end the
    // connection.
    virtual void Send(const Ref<Object>& message, Wire::MessageType msgType, std::uint32_t send_id) = 0;
    virtual void Send(const IO::BinaryMessage& message, Wire::MessageType msgType, std::uint32_t send_id) = 0;

    // Call this once per frame. It sends heartbeats and checks time-outs.
    virtual void Update() = 0;

    // Any thread may call the following functions.
    virtual bool IsConnected() const = 0;
    virtual bool IsHandshake() const = 0;
    virtual std::int64_t TotalRecvBytes() const = 0;
    virtual std::int64_t TotalSentBytes() const = 0;
    // The last round trip, in ms.
    virtual std::int32_t Ping() const = 0;
    // When the last connection was established, in local time.
    virtual DateTime ConnectTime() const = 0;
    virtual std::string ToString() const = 0;
    // See WireConnector.
    virtual std::string ServerAddress() const = 0;
};

}  // namespace Varnis::WireClient
