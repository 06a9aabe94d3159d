#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>

#include "base/events/SharedEvent.h"
#include "framework/core/log/Logger.h"
#include "framework/net/sockets/AbstractSession.h"
#include "framework/net/sockets/ThreadedConnection.h"

namespace Varnis::Net {

// The base of sessions that bring their own way to write messages:
//
//     class LineSession : public AbstractSocketSession {
//         bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes) override;
//         bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes) override;
//     };
//
// Two threads wait for the connection, "SessionRead" and "SessionWrite". The first raises OnReceived, the
// second OnConnected, OnSent and OnClosed; OnError comes where something fails. Listeners may call the
// session. Any thread may call it, also to add listeners.
//
// The read that Close breaks off shows as an error.
//
// A connection keeps its session alive, so sessions are made by MakeRef and closed by whoever has connected
// them. One that has failed or was ended by the other side has to be closed, too, before the next Connect.
class AbstractSocketSession : public AbstractSession,
                              public std::enable_shared_from_this<AbstractSocketSession> {
public:
    AbstractSocketSession();

    // These hold from the next connection on. The machine's own buffers are no smaller than BufferSize.
    // Connecting, and each read and write, may take TimeoutMS; 0 is as long as it takes. So a session that
    // hears nothing for that time fails.
    std::atomic<std::int32_t> BufferSize{4096};
    std::atomic<std::int32_t> TimeoutMS{30000};
    std::atomic<bool> NoDelay{true};

    // Looks up the host, which blocks, and connects to it. Connect returns when it is connected, ConnectAsync
    // at once. False when that fails, or when there is a connection already.
    virtual bool Connect(const std::string& host, std::int32_t port);
    virtual bool ConnectAsync(const std::string& host, std::int32_t port);

    // Returns behind OnClosed, unless a listener keeps one of the threads for more than 1000 ms. False when
    // there is nothing to close.
    virtual bool Close();
    // Also forgets all listeners and attributes.
    virtual void Dispose();

    // Dropped when the session is not connected.
    virtual void Send(const Ref<Object>& message);

    bool IsConnected() const override { return held_.IsConnected(); }
    // Null without a connection.
    std::shared_ptr<const TcpClient> Client() const { return held_.Client(); }

    SharedEvent<AbstractSocketSession&> OnClosed;
    SharedEvent<AbstractSocketSession&> OnConnected;
    SharedEvent<AbstractSocketSession&, const Ref<Object>&> OnReceived;
    // The session is done with a message: it is written, or has failed.
    SharedEvent<AbstractSocketSession&, const Ref<Object>&> OnSent;
    SharedEvent<AbstractSocketSession&, const std::exception_ptr&> OnError;

protected:
    // Writes one message. True when it has been written, which counts it; `sendBytes` count in any case. This
    // one writes nothing.
    virtual bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes);
    // Waits until a whole message has come. True when there is one; `readBytes` count in any case.
    virtual bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes) = 0;

private:
    struct Connection;
    using ConnectionRef = std::shared_ptr<Connection>;

    // Looks up the host and takes the session for a new connection. Null when one of them fails.
    ConnectionRef Reserve(const std::string& host, std::int32_t port);
    bool Connect(const ConnectionRef& connection);

    void Read(Connection& connection);
    void Write(Connection& connection);
    // What `action` raises is reported, and no error gets out.
    template <class Action>
    void Guard(Action&& action);
    void ReportError(const std::exception_ptr& failure);

    const Ref<Log::Logger> log;

    Sockets::HeldConnection held_;
};

}  // namespace Varnis::Net
