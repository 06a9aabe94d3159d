#pragma once

#include <asio/io_context.hpp>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "framework/core/stream/MemoryStream.h"
#include "framework/core/threading/Monitor.h"
#include "framework/net/sockets/BaseNetSession.h"

namespace Varnis::Net::Sockets {

// A session without threads of its own. Open only begins to connect, over IPv4. The rest happens on one
// thread of IOContext, the same for the whole life of the session: it reports the opened session, messages
// that were sent or have arrived, and errors.
//
// Send encodes a message at once, so the caller may change it afterwards. Messages that are sent before the
// session is connected go out as soon as it is.
//
// If a connection fails, it is closed, and the session can be opened again at once. Only if Open itself
// returned false after an error, call Close first. The thread that closes a connection reports its end, and
// then one more error for the read that this interrupts. After Close has returned, nothing is reported,
// unless a listener keeps the session's thread busy for more than 1000 ms.
class NetSessionAsync : public BaseNetSession {
public:
    NetSessionAsync();

    std::optional<IPEndPoint> RemoteAddress() const override;
    bool IsConnected() const override;

    bool Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
              Ref<INetSessionListener> listener) override;
    bool Close() override;
    void Send(const Ref<Object>& data) override;

protected:
    // Returns the length of a trunk's body, from the four bytes before it.
    virtual std::int32_t GetBodyLength(std::span<const std::uint8_t, 4> head);
    // Adds a message to those that are sent together. False if the codec does not know it; nothing is added
    // then.
    virtual bool doEncode(IO::MemoryStream& output, const Ref<Object>& message);
    // False if the codec does not know the content of the trunk.
    virtual bool doDecode(std::span<const std::uint8_t> body, Ref<Object>& message);

private:
    struct Connection;
    using ConnectionRef = std::shared_ptr<Connection>;

    ConnectionRef Held() const;
    std::shared_ptr<NetSessionAsync> Self();

    // These run on the session's thread, except startConnect, which any thread may call.
    void startConnect(const ConnectionRef& connection);
    void endConnect(const ConnectionRef& connection, const asio::error_code& error);
    void startReceive(const ConnectionRef& connection);
    void endReceive(const ConnectionRef& connection, const asio::error_code& error, std::size_t count);
    void startSend(const ConnectionRef& connection);
    void endSend(const ConnectionRef& connection, const asio::error_code& error, std::size_t count);

    void ReportError(const Connection& connection, const std::exception_ptr& failure);
    // Closes the connection and reports its end. `isReading` means that a read or an attempt to connect may
    // be running; its interruption is reported as an error. False if the session does not hold this
    // connection.
    bool Close(const ConnectionRef& connection, bool isReading);

    // Runs all connections of a session, so that the last report of one comes before the first of the next.
    asio::io_context& context_;

    // Held while messages are encoded, but never while a listener is called.
    mutable Monitor lock_;
    ConnectionRef connection_;
    // How many threads are reporting the end of a connection. The next connection begins when there is none.
    std::int32_t closing_ = 0;
};

}  // namespace Varnis::Net::Sockets
