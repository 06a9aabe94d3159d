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

// A session without threads of its own. Open only begins to connect, over IPv4. What follows happens on one
// of the threads of IOContext, always the same: it tells of the opened session, of messages that are sent or
// have come, and of errors.
//
// Messages are encoded inside Send, so a sender may change them afterwards. Those that are sent before the
// connection is there go out as soon as it is.
//
// A connection that fails is closed, and the session can be opened again at once; only when Open itself has
// failed, somebody has to call Close first. The end is reported by the thread that closes, and the read that
// this breaks off as one more error. Then Close returns, and nothing follows, unless a listener keeps the
// session's thread for more than 1000 ms.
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
    // The length of a trunk's body, from the four bytes in front of it.
    virtual std::int32_t GetBodyLength(std::span<const std::uint8_t, 4> head);
    // Adds a message to others that are sent together. False, and nothing is added, when the codec does not
    // know it.
    virtual bool doEncode(IO::MemoryStream& output, const Ref<Object>& message);
    // False when the codec does not know what is in a trunk.
    virtual bool doDecode(std::span<const std::uint8_t> body, Ref<Object>& message);

private:
    struct Connection;
    using ConnectionRef = std::shared_ptr<Connection>;

    ConnectionRef Held() const;
    std::shared_ptr<NetSessionAsync> Self();

    // These run on the session's thread.
    void startConnect(const ConnectionRef& connection);
    void endConnect(const ConnectionRef& connection, const asio::error_code& error);
    void startReceive(const ConnectionRef& connection);
    void endReceive(const ConnectionRef& connection, const asio::error_code& error, std::size_t count);
    void startSend(const ConnectionRef& connection);
    void endSend(const ConnectionRef& connection, const asio::error_code& error, std::size_t count);

    void ReportError(const Connection& connection, const std::exception_ptr& failure);
    // Also breaks off a read, or an attempt to connect, when there is one. False when this connection is not
    // the held one.
    bool Close(const ConnectionRef& connection, bool isReading);

    // All connections of a session, so that the last word of one comes before the first of the next.
    asio::io_context& context_;

    // Held while messages are encoded, but by nobody who calls a listener.
    mutable Monitor lock_;
    ConnectionRef connection_;
    // How many threads are just reporting an end. The next connection begins when there is none.
    std::int32_t closing_ = 0;
};

}  // namespace Varnis::Net::Sockets
