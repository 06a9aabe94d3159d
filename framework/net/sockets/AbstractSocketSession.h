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

// The base of sessions that define how messages are written and read:
//
//     class LineSession : public AbstractSocketSession {
//         bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes) override;
//         bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes) override;
//     };
//
// Each connection has two threads, "SessionRead" and "SessionWrite". The first raises OnReceived, the second
// OnConnected, OnSent and OnClosed. OnError is raised where something fails. Listeners may call the session,
// and any thread may add listeners.
//
// Close interrupts the running read, which raises OnError.
//
// A connection keeps its session alive, so make sessions by MakeRef, and close each one that was connected. A
// session whose connection has failed or was ended by the other side also needs a Close before the next
// Connect.
class AbstractSocketSession : public AbstractSession,
                              public std::enable_shared_from_this<AbstractSocketSession> {
public:
    AbstractSocketSession();

    // These settings apply from the next connection on. BufferSize is the least size of the operating
    // system's buffers, in bytes. TimeoutMS limits connecting and each single read and write; 0 waits without
    // a limit. So a session that receives nothing for that time fails.
    std::atomic<std::int32_t> BufferSize{4096};
    std::atomic<std::int32_t> TimeoutMS{30000};
    std::atomic<bool> NoDelay{true};

    // Looks up the host, which blocks, and connects to it. Connect returns when the session is connected,
    // ConnectAsync right after the look-up. False if something fails before the return, or if there is a
    // connection already.
    virtual bool Connect(const std::string& host, std::int32_t port);
    virtual bool ConnectAsync(const std::string& host, std::int32_t port);

    // Returns after OnClosed, unless a listener keeps one of the threads busy for more than 1000 ms. False if
    // there is nothing to close.
    virtual bool Close();
    // Also forgets all listeners and attributes.
    virtual void Dispose();

    // Queues a message. Drops it if the session is not connected.
    virtual void Send(const Ref<Object>& message);

    bool IsConnected() const override { return held_.IsConnected(); }
    // Null if there is no connection.
    std::shared_ptr<const TcpClient> Client() const { return held_.Client(); }

    SharedEvent<AbstractSocketSession&> OnClosed;
    SharedEvent<AbstractSocketSession&> OnConnected;
    SharedEvent<AbstractSocketSession&, const Ref<Object>&> OnReceived;
    // Raised when the session is done with a message, whether it was written or not.
    SharedEvent<AbstractSocketSession&, const Ref<Object>&> OnSent;
    SharedEvent<AbstractSocketSession&, const std::exception_ptr&> OnError;

protected:
    // Writes one message. True if the message was written and counts as sent; `sendBytes` are counted either
    // way. The base class writes nothing.
    virtual bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes);
    // Waits until a whole message has arrived. True if there is one; `readBytes` are counted either way.
    virtual bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes) = 0;

private:
    struct Connection;
    using ConnectionRef = std::shared_ptr<Connection>;

    // Looks up the host and makes the connection that the session holds from now on. Null if the look-up
    // fails, or if the session holds a connection already.
    ConnectionRef Reserve(const std::string& host, std::int32_t port);
    bool Connect(const ConnectionRef& connection);

    void Read(Connection& connection);
    void Write(Connection& connection);
    // Runs `action` and reports its error, if any. Throws nothing.
    template <class Action>
    void Guard(Action&& action);
    void ReportError(const std::exception_ptr& failure);

    const Ref<Log::Logger> log;

    Sockets::HeldConnection held_;
};

}  // namespace Varnis::Net
