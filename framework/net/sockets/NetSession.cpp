/*
 * Runs a connection with blocking calls on two threads. Open holds the connection, connects it and
 * starts the threads; Send merely queues a message. The writing thread takes the queue and writes
 * each message as a trunk, while the reading thread reads a length, then that many bytes, decodes
 * them and reports the message. A failure on either thread goes to Break, where the thread that
 * manages to close the connection reports it.
 */
#include "framework/net/sockets/NetSession.h"

#include <limits>
#include <utility>

#include "framework/io/stream/FixedEdian.h"
#include "framework/io/stream/IOUtil.h"
#include "framework/net/sockets/NetException.h"
#include "framework/net/sockets/Trunk.h"

namespace Varnis::Net::Sockets {

struct NetSession::Connection : ThreadedConnection {
    explicit Connection(Peer peer) : ThreadedConnection(TcpClient::Settings()), Peer(std::move(peer)) {}

    // Kept per connection, so that its reports go to its own listener even after the session was
    // opened again.
    const BaseNetSession::Peer Peer;
};

bool NetSession::Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
                      Ref<INetSessionListener> listener) {
    // Checked before anything is held, since the reports use the listener without a check.
    if (listener == nullptr) throw ArgumentNullException("A session needs a listener.");
    const auto connection = std::make_shared<Connection>(Peer{url, std::move(codec), std::move(listener)});
    // SetPeer is handed to TryHold, so that a refused Open leaves the URL and codec as they were.
    if (!held_.TryHold(connection, [&] { SetPeer(connection->Peer); })) return false;
    try {
        const auto [host, port] = IPUtil::ParseHostPort(url);
        connection->Client.Connect(IPUtil::GetIPEndPoints(host, port));
        // The threads hold the session, since its owner may release it before they end.
        const auto self = std::static_pointer_cast<NetSession>(shared_from_this());
        // The callbacks get a plain reference, which doesn't keep the connection alive; it must
        // outlive them.
        Connection& held = *connection;
        held_.Start(connection, {
                                    .Open = [self, &held] { self->ReportOpened(held); },
                                    .Read = [self, &held] { self->runRead(held); },
                                    .Write = [self, &held] { self->runWrite(held); },
                                    .Closed = [self, &held] { self->onClose(held.Peer); },
                                });
        return true;
    } catch (...) {
        const std::exception_ptr failure = std::current_exception();
        onError(connection->Peer, failure,
                std::make_exception_ptr(NetException(Summary("/n", "Open", connection->Peer, failure))));
        return false;
    }
}

void NetSession::Send(const Ref<Object>& data) {
    // The local pointer keeps the connection alive during Enqueue, even if another thread closes
    // the session. Encoding is left to the writing thread.
    if (const auto connection = held_.Get()) connection->Enqueue(data);
}

std::optional<IPEndPoint> NetSession::RemoteAddress() const {
    const auto client = held_.Client();
    return client != nullptr ? client->RemoteAddress() : std::nullopt;
}

// ---- The threads

void NetSession::ReportOpened(Connection& connection) {
    try {
        onOpen(connection.Peer);
    } catch (...) {
        const std::exception_ptr failure = std::current_exception();
        connection.Close();
        // Unlike Break, this reports even if the connection was closed already.
        onError(connection.Peer, failure,
                std::make_exception_ptr(
                    NetException(Summary("/n", "runWrite", connection.Peer, failure), failure)));
    }
}

void NetSession::runWrite(Connection& connection) {
    std::vector<Ref<Object>> sending;
    while (connection.Take(sending, std::numeric_limits<std::size_t>::max())) {
        // The try is inside the loop: after a failure the rest of the batch is dropped, and the
        // next Take decides whether the thread ends.
        try {
            for (const Ref<Object>& message : sending) {
                std::int32_t sendBytes = 0;
                const bool isSent = doEncode(connection.Client, message, sendBytes);
                mSendBytes += sendBytes;
                // A message that the codec doesn't know is skipped without an error, and the batch
                // goes on.
                if (!isSent) continue;
                ++mSendPacks;
                // Passes on what a listener throws, so a throw from messageSent breaks the
                // connection. onReceive catches such a throw.
                onSent(connection.Peer, message);
            }
        } catch (...) {
            Break(connection, std::current_exception());
        }
        sending.clear();
    }
}

void NetSession::runRead(Connection& connection) {
    try {
        while (connection.Client.IsConnected()) {
            Ref<Object> message;
            std::int32_t readBytes = 0;
            const bool isMessage = doDecode(connection.Client, message, readBytes);
            mRecvBytes += readBytes;
            // The second check keeps a message that was completed during closing from being
            // reported. Its bytes are counted all the same.
            if (!isMessage || !connection.Client.IsConnected()) continue;
            ++mRecvPacks;
            onReceive(connection.Peer, message);
        }
    } catch (...) {
        Break(connection, std::current_exception());
    }
}

void NetSession::Break(Connection& connection, const std::exception_ptr& failure) {
    // If both threads fail, the first one here reports. A read that fails because of Close also
    // ends here, silently.
    if (!connection.Close()) return;
    onError(connection.Peer, failure,
            std::make_exception_ptr(NetException(ExceptionExt::ErrorOf(failure).what(), failure)));
}

bool NetSession::doEncode(IO::Stream& output, const Ref<Object>& message, std::int32_t& sendBytes) {
    sendBytes = 0;
    send_buff.SetPosition(0);
    // The trunk is built completely before anything is written, so a refused message leaves no
    // partial trunk in the stream.
    if (!Trunk::Encode(*Codec(), send_buff, message)) return false;
    output.Write(send_buff.Data());
    sendBytes = static_cast<std::int32_t>(send_buff.Length());
    return true;
}

bool NetSession::doDecode(IO::Stream& input, Ref<Object>& message, std::int32_t& readBytes) {
    constexpr std::int32_t kEmpty = -1;
    message = nullptr;
    readBytes = 0;
    const std::int32_t length = IO::LittleEdian::GetS32(input);
    // Tested before RequireLength, because -1 is a valid mark without a body. readBytes stays 0
    // then.
    if (length == kEmpty) return false;
    Trunk::RequireLength(length);
    for (std::int32_t position = 0; position < length;) {
        // Missing may give less than the whole rest, so the loop continues. For a length of 10, a
        // first part of 6 leaves at most 4 for the next.
        const std::span<std::uint8_t> part = Trunk::Missing(recv_buff, position, length);
        IO::IOUtil::ReadToEnd(input, part);
        position += static_cast<std::int32_t>(part.size());
    }
    // A body of 10 bytes counts as 14 with its length field.
    readBytes = length + static_cast<std::int32_t>(sizeof(length));
    // The buffer is reused and may be longer than this trunk, so only its first `length` bytes are
    // decoded.
    return Trunk::Decode(*Codec(), std::span(recv_buff).first(static_cast<std::size_t>(length)), message);
}

}  // namespace Varnis::Net::Sockets
