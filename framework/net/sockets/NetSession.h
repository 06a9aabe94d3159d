#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/core/stream/MemoryStream.h"
#include "framework/net/sockets/BaseNetSession.h"
#include "framework/net/sockets/ThreadedConnection.h"

namespace Varnis::Net::Sockets {

// A session with two threads of its own: one reads, the other one writes all waiting messages in one go.
//
//     const auto session = MakeRef<NetSession>();
//     if (session->Open("127.0.0.1:4000", codec, listener)) session->Send(hello);
//
// Open returns when the session is connected. The writing thread then reports the opened session, messages
// that were sent and, at its end, the closed session. The reading thread reports messages that have arrived,
// never before the session is open. Errors are reported on the thread where they happen.
//
// A connection that fails or is ended by the other side is closed and reported, but the session still holds
// it: call Close before the next Open.
class NetSession : public BaseNetSession {
public:
    NetSession() : BaseNetSession("NetSession") {}

    std::optional<IPEndPoint> RemoteAddress() const override;
    bool IsConnected() const override { return held_.IsConnected(); }
    // Null if there is no connection.
    std::shared_ptr<const TcpClient> Session() const { return held_.Client(); }

    // Blocks until the operating system gives up the attempt, or until Close is called.
    bool Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
              Ref<INetSessionListener> listener) override;

    // Drops messages that wait to be sent. Returns after the end was reported, unless a listener keeps one of
    // the threads busy for more than 1000 ms. Listeners may call this, too.
    bool Close() override { return held_.Close(); }

    void Send(const Ref<Object>& data) override;

protected:
    // Writes one message as a trunk, see Trunk.h. False if the codec does not know the message; nothing is
    // written then.
    virtual bool doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes);
    // Waits for the next trunk. False if it is empty (length -1), or if the codec does not know its content.
    virtual bool doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes);

private:
    struct Connection;

    void ReportOpened(Connection& connection);
    void runWrite(Connection& connection);
    void runRead(Connection& connection);
    // Closes a connection and reports why. Does nothing if the connection is closed already.
    void Break(Connection& connection, const std::exception_ptr& failure);

    HeldConnection held_;

    // send_buff belongs to the writing thread, recv_buff to the reading one.
    IO::MemoryStream send_buff{8192};
    std::vector<std::uint8_t> recv_buff;
};

}  // namespace Varnis::Net::Sockets
