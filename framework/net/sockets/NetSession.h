#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/core/stream/MemoryStream.h"
#include "framework/net/sockets/BaseNetSession.h"
#include "framework/net/sockets/ThreadedConnection.h"

namespace Varnis::Net::Sockets {

// A session that waits for its connection, in two threads of its own: one reads, one writes all that waits to
// be sent in one pass.
//
//     const auto session = MakeRef<NetSession>();
//     if (session->Open("127.0.0.1:4000", codec, listener)) session->Send(hello);
//
// Open returns when the connection has come about. The writing thread then tells of the opened session, of
// messages that are sent and, at its end, of the closed session; the reading thread tells of messages that
// have come, never before the session is open. Errors come on the thread where they happen.
//
// A connection that has failed or was ended by the other side is closed and reported, but the session still
// holds it: before it can be opened again, somebody has to call Close.
class NetSession : public BaseNetSession {
public:
    NetSession() : BaseNetSession("NetSession") {}

    std::optional<IPEndPoint> RemoteAddress() const override;
    bool IsConnected() const override { return held_.IsConnected(); }
    // Null without a connection.
    std::shared_ptr<const TcpClient> Session() const { return held_.Client(); }

    // An attempt ends when the machine gives it up, or with Close.
    bool Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
              Ref<INetSessionListener> listener) override;

    // Messages that wait to be sent are dropped. Returns behind the report of the end, unless a listener
    // keeps one of the threads for more than 1000 ms. Listeners may call it, too.
    bool Close() override { return held_.Close(); }

    void Send(const Ref<Object>& data) override;

protected:
    // Writes one message as a trunk. False when the codec does not know it: nothing is written then.
    virtual bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes);
    // Waits for the next trunk. False when it holds no message for anybody, because it is an empty one
    // (length -1) or the codec does not know what is in it.
    virtual bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes);

private:
    struct Connection;

    void ReportOpened(Connection& connection);
    void runWrite(Connection& connection);
    void runRead(Connection& connection);
    // Closes a connection and tells why. Nothing when it is closed already.
    void Break(Connection& connection, const std::exception_ptr& failure);

    HeldConnection held_;

    // Each belongs to one of the threads.
    IO::MemoryStream send_buff{8192};
    std::vector<std::uint8_t> recv_buff;
};

}  // namespace Varnis::Net::Sockets
