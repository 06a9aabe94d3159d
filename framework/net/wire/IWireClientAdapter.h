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

// The end of an attempt to connect: the token of the server's acknowledgement (which may be null), or the
// reason why there is none.
using ConnectCallback = std::function<void(const WireException* error, const Ref<Object>& token)>;

// What carries a WireConnector's packages: one connection after the other, for as long as the connector
// lives.
//
// Events come from any thread, but never two at a time, and in the order in which things happened. So a
// connection's OnDisconnected comes before anything of the next one, and before Connect takes the next one.
// Once Disconnect or Dispose has returned, nothing comes of the old connection, and no listener of an event
// is still running, unless the call came from that listener.
class IWireClientAdapter : public Disposable {
public:
    // Raised for every package, also those about the connection itself. It is the transport's own; listeners
    // decode what they need before they return.
    Event<Wire::RecvMessage&> OnReceivedMessage;
    // The machine has taken all of a package. On the thread that gave it the last byte.
    Event<const Wire::SendMessage&> OnSentMessage;
    // Behind the OnDisconnected of the connection that failed.
    Event<const std::exception_ptr&> OnError;
    // Once for every connection that ends, whether or not it ever came about.
    Event<CloseReason, const Text&> OnDisconnected;
    // The server has acknowledged the handshake.
    Event<const Ref<Wire::SystemHandshakeAck>&> OnConnected;

    // False while there is a connection or an attempt. `user` goes to the server with the handshake. When the
    // acknowledgement is not there after `timeout` ms, the connection ends; below 1 it may take any time.
    //
    // After true the connector's queue gets `callback` once: behind OnConnected, or behind OnDisconnected. A
    // host that has no address raises an exception instead.
    virtual bool Connect(const std::string& host, std::int32_t port, std::int32_t timeout, Ref<Object> user,
                         ConnectCallback callback) = 0;
    // False when there is nothing to end. What was sent before still goes out, as far as the machine takes it
    // at once.
    virtual bool Disconnect() = 0;

    // Without a connection the message is dropped. What goes wrong ends the connection.
    virtual void Send(const Ref<Object>& message, Wire::MessageType msgType, std::uint32_t send_id) = 0;
    virtual void Send(const IO::BinaryMessage& message, Wire::MessageType msgType, std::uint32_t send_id) = 0;

    // Once per frame: heartbeats and time-outs.
    virtual void Update() = 0;

    // From any thread:
    virtual bool IsConnected() const = 0;
    virtual bool IsHandshake() const = 0;
    virtual std::int64_t TotalRecvBytes() const = 0;
    virtual std::int64_t TotalSentBytes() const = 0;
    // The last round trip in ms.
    virtual std::int32_t Ping() const = 0;
    // When the last connection came about, in local time.
    virtual DateTime ConnectTime() const = 0;
    virtual std::string ToString() const = 0;
};

}  // namespace Varnis::WireClient
