/*
 * Runs a connection through asio callbacks instead of threads of its own. Open stores the
 * connection and begins resolving and connecting; endConnect reports the opening and then starts
 * receiving and, if messages wait, sending. Each end handler starts the next operation of its
 * kind, so at most one read and one write are under way. Send encodes into a waiting buffer that
 * startSend swaps with the one being written. Close detaches the connection under lock_, silences
 * its handlers and then reports the end; lock_ is released before a listener is called.
 */
#include "framework/net/sockets/NetSessionAsync.h"

#include <array>
#include <asio/connect.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "framework/io/stream/FixedEdian.h"
#include "framework/net/IOThreads.h"
#include "framework/net/SocketException.h"
#include "framework/net/TcpClient.h"
#include "framework/net/sockets/NetException.h"
#include "framework/net/sockets/Trunk.h"

namespace Varnis::Net::Sockets {

using asio::ip::tcp;

namespace {

// Messages that are sent together.
struct SendObject {
    // The messages encoded in `buffer`, in the same order. They are kept because onSent reports
    // them after the write.
    std::vector<Ref<Object>> sending;
    IO::MemoryStream buffer{1024};

    // Needed before the object is swapped back into the waiting place; leftover bytes would be
    // sent again.
    void Clear() {
        sending.clear();
        buffer.SetLength(0);
    }
};

// The trunk that is being received.
struct ReceiveObject {
    std::array<std::uint8_t, 4> head{};
    // Below 4 the head is still arriving, and body_length is not valid yet. At 4 the bytes belong
    // to the body.
    std::size_t head_position = 0;
    std::int32_t body_length = 0;
    std::int32_t body_position = 0;
    std::vector<std::uint8_t> body_buffer;
};

}  // namespace

// The state of one connection, kept alive by the handlers that capture it. It may outlast the
// session's hold on it: handlers that arrive after Close still find their buffers here, but Run
// ignores them.
struct NetSessionAsync::Connection {
    Connection(Peer peer, asio::io_context& context)
        : Peer(std::move(peer)), Resolver(context), Socket(context) {}

    // Runs `action` on the session's thread. Does nothing after Silence.
    template <class Action>
    void Run(Action&& action) {
        {
            const std::scoped_lock lock(running_);
            if (isSilent_) return;
            // The action runs without running_ held, so it may call Close, which enters Silence on
            // this same thread.
            runner_ = std::this_thread::get_id();
        }
        action();
        const std::scoped_lock lock(running_);
        runner_ = {};
        hasRun_.notify_all();
    }
    // Lets no further action run, and waits up to 1000 ms for the running one, unless that one is the caller.
    void Silence() {
        std::unique_lock lock(running_);
        isSilent_ = true;
        // The flag is set before waiting, so no new action can slip in. An action that closes its
        // own connection passes at once, as it would otherwise wait for itself. After 1000 ms the
        // caller goes on although the action may still be running.
        hasRun_.wait_for(lock, std::chrono::milliseconds(1000), [this] {
            return runner_ == std::thread::id() || runner_ == std::this_thread::get_id();
        });
    }

    const BaseNetSession::Peer Peer;

    // Used by the session's thread only:
    std::string Host;
    std::uint16_t Port = 0;
    tcp::resolver Resolver;
    tcp::socket Socket;
    ReceiveObject Receiving;
    std::unique_ptr<SendObject> Sending = std::make_unique<SendObject>();

    // Guarded by the session's lock:
    bool HasBegun = false;
    // True from the moment a write is arranged until endSend finds nothing waiting. It prevents
    // two writes at once, which could mix their bytes.
    bool IsSending = false;
    std::optional<IPEndPoint> RemoteAddress;  // set once the session is open
    // Held by pointer, so that swapping with Sending doesn't move the encoded bytes.
    std::unique_ptr<SendObject> Waiting = std::make_unique<SendObject>();

private:
    std::mutex running_;
    std::condition_variable hasRun_;
    std::thread::id runner_;
    bool isSilent_ = false;
};

NetSessionAsync::NetSessionAsync() : BaseNetSession("NetSessionAsync"), context_(IOContext()) {}

// ---- Connecting

bool NetSessionAsync::Open(const std::string& url, Ref<Protocol::INetPackageCodec> codec,
                           Ref<INetSessionListener> listener) {
    if (listener == nullptr) throw ArgumentNullException("A session needs a listener.");
    const auto connection =
        std::make_shared<Connection>(Peer{url, std::move(codec), std::move(listener)}, context_);
    try {
        // Held from the test to the start, so that two concurrent Opens can't both find the
        // session free.
        const std::scoped_lock lock(lock_);
        if (connection_ != nullptr) return false;
        connection_ = connection;
        SetPeer(connection->Peer);
        const auto [host, port] = IPUtil::ParseHostPort(url);
        connection->Host = host;
        connection->Port = IPUtil::ToPort(port);
        // closing_ counts the Closes that are still reporting. Starting now could report the new
        // connection before the end of the old one, so the last of those Closes starts it instead.
        connection->HasBegun = closing_ == 0;
        if (connection->HasBegun) startConnect(connection);
        // True means that the attempt was accepted. Its outcome is reported to the listener later.
        return true;
    } catch (...) {
        // The lock was released on leaving the try block, so the listener may call the session
        // from onError.
        const std::exception_ptr failure = std::current_exception();
        onError(connection->Peer, failure,
                std::make_exception_ptr(NetException(Summary("\n", "Open", connection->Peer, failure))));
        return false;
    }
}

void NetSessionAsync::startConnect(const ConnectionRef& connection) {
    // Ends both the resolving and the connecting. These pass different second arguments, hence the
    // generic parameter. The captured pointers keep session and connection alive meanwhile.
    const auto end = [self = Self(), connection](const asio::error_code& error, const auto&) {
        connection->Run([&] { self->endConnect(connection, error); });
    };
    // Posted because any thread may call Open, while resolver and socket belong to the session's
    // thread. If Close comes first, Run skips this and nothing is resolved.
    asio::post(context_, [connection, end] {
        connection->Run([&] {
            connection->Resolver.async_resolve(
                tcp::v4(), connection->Host, std::to_string(connection->Port), tcp::resolver::numeric_service,
                [connection, end](const asio::error_code& error, const tcp::resolver::results_type& found) {
                    // Called outside Run, since `end` enters Run itself. A nested Run would reset
                    // runner_ while the outer action is still going on.
                    if (error) return end(error, found);
                    connection->Run([&] { asio::async_connect(connection->Socket, found, end); });
                });
        });
    });
}

void NetSessionAsync::endConnect(const ConnectionRef& connection, const asio::error_code& error) {
    try {
        TcpClient::ThrowIf(error);
        // Lets small messages leave at once instead of being gathered by TCP.
        connection->Socket.set_option(tcp::no_delay(true));
        bool isSending = false;
        {
            const std::scoped_lock lock(lock_);
            // The address and IsSending change under one lock, because Send tests both. A message
            // queued before this point is seen in Waiting and sent from here; a later one finds
            // the address and arranges its own write.
            connection->RemoteAddress = connection->Socket.remote_endpoint();
            isSending = connection->IsSending = !connection->Waiting->sending.empty();
        }
        onOpen(connection->Peer);
        if (isSending) startSend(connection);
        // If the listener closed the connection in onOpen, these operations still start, but Run
        // ignores their handlers.
        startReceive(connection);
    } catch (...) {
        ReportError(*connection, std::current_exception());
        // False, because no read is pending whose abort would have to be reported.
        Close(connection, false);
    }
}

// ---- Receiving

void NetSessionAsync::startReceive(const ConnectionRef& connection) {
    ReceiveObject& trunk = connection->Receiving;
    // Asks for what is missing of the head, then of the body. With one head byte present it asks
    // for 3. The memory belongs to the connection, which the handler holds until the read ends.
    const std::span<std::uint8_t> missing =
        trunk.head_position < trunk.head.size()
            ? std::span(trunk.head).subspan(trunk.head_position)
            : Trunk::Missing(trunk.body_buffer, trunk.body_position, trunk.body_length);
    connection->Socket.async_read_some(
        asio::buffer(missing.data(), missing.size()),
        [self = Self(), connection](const asio::error_code& error, std::size_t count) {
            connection->Run([&] { self->endReceive(connection, error, count); });
        });
}

void NetSessionAsync::endReceive(const ConnectionRef& connection, const asio::error_code& error,
                                 std::size_t count) {
    try {
        if (error == asio::error::eof) throw NetException("Receive 0 bytes!");
        TcpClient::ThrowIf(error);
        mRecvBytes += static_cast<std::int64_t>(count);
        ReceiveObject& trunk = connection->Receiving;
        if (trunk.head_position < trunk.head.size()) {
            // A read may bring any part of the head: 2 bytes and then 2 more move the position to
            // 4, and only then is the length read.
            trunk.head_position += count;
            if (trunk.head_position == trunk.head.size()) {
                trunk.body_length = GetBodyLength(trunk.head);
                trunk.body_position = 0;
                // Checked before startReceive passes the length to Trunk::Missing.
                Trunk::RequireLength(trunk.body_length);
            }
        } else {
            trunk.body_position += static_cast<std::int32_t>(count);
            // A body of 10 bytes may come as 6 and 4; it is decoded when the position reaches 10.
            if (trunk.body_position == trunk.body_length) {
                // Makes the next read begin a new head. Without this its bytes would be taken for
                // more of this body.
                trunk.head_position = 0;
                const std::span body = std::span(trunk.body_buffer).first(trunk.body_length);
                // A body that the codec doesn't know is skipped, and receiving goes on.
                if (Ref<Object> message; doDecode(body, message)) {
                    ++mRecvPacks;
                    onReceive(connection->Peer, message);
                }
            }
        }
        // Comes after the listener has returned, so messages are reported one at a time and in
        // order.
        startReceive(connection);
    } catch (...) {
        ReportError(*connection, std::current_exception());
        Close(connection, false);
    }
}

std::int32_t NetSessionAsync::GetBodyLength(std::span<const std::uint8_t, 4> head) {
    std::size_t position = 0;
    // The lowest byte comes first: 0A 00 00 00 gives 10.
    return IO::LittleEdian::GetS32(head, position);
}

bool NetSessionAsync::doDecode(std::span<const std::uint8_t> body, Ref<Object>& message) {
    return Trunk::Decode(*Codec(), body, message);
}

// ---- Sending

void NetSessionAsync::Send(const Ref<Object>& data) {
    // Declared outside the try, so that the catch block closes the connection that failed and not
    // one opened since.
    ConnectionRef connection;
    try {
        const std::scoped_lock lock(lock_);
        connection = connection_;
        // Encoding under the lock keeps the bytes in the same order as the list when several
        // threads send. A message without a connection or unknown to the codec is dropped.
        if (connection == nullptr || !doEncode(connection->Waiting->buffer, data)) return;
        connection->Waiting->sending.push_back(data);
        // Before the opening, endConnect starts the write. Afterwards the first of three quick
        // Sends sets the flag and posts; the other two return, and their messages go with that
        // write or are picked up by endSend.
        if (!connection->RemoteAddress || std::exchange(connection->IsSending, true)) return;
        asio::post(context_,
                   [self = Self(), connection] { connection->Run([&] { self->startSend(connection); }); });
    } catch (...) {
        const std::exception_ptr failure = std::current_exception();
        onError(connection->Peer, failure,
                std::make_exception_ptr(
                    NetException(Summary("\n", "runWrite", connection->Peer, failure), failure)));
        Close(connection, true);
    }
}

bool NetSessionAsync::doEncode(IO::MemoryStream& output, const Ref<Object>& message) {
    return Trunk::Encode(*Codec(), output, message);
}

void NetSessionAsync::startSend(const ConnectionRef& connection) {
    {
        const std::scoped_lock lock(lock_);
        // Sending is empty here, so later messages collect in an empty buffer while this one stays
        // untouched until the write ends.
        std::swap(connection->Sending, connection->Waiting);
    }
    const std::span<const std::uint8_t> bytes = connection->Sending->buffer.Data();
    asio::async_write(connection->Socket, asio::buffer(bytes.data(), bytes.size()),
                      [self = Self(), connection](const asio::error_code& error, std::size_t count) {
                          connection->Run([&] { self->endSend(connection, error, count); });
                      });
}

void NetSessionAsync::endSend(const ConnectionRef& connection, const asio::error_code& error,
                              std::size_t count) {
    try {
        TcpClient::ThrowIf(error);
        mSendBytes += static_cast<std::int64_t>(count);
        mSendPacks += std::ssize(connection->Sending->sending);
        for (const Ref<Object>& message : connection->Sending->sending) {
            // A listener may close the session between two reports. The rest of the batch is then
            // not reported, although its bytes were written.
            if (Held() != connection) return;
            onSent(connection->Peer, message);
        }
        connection->Sending->Clear();
        {
            const std::scoped_lock lock(lock_);
            // Tested under the lock that Send uses. Otherwise a message queued just before the
            // flag is cleared would rely on a write that never starts.
            connection->IsSending = !connection->Waiting->sending.empty();
            if (!connection->IsSending) return;
        }
        startSend(connection);
    } catch (...) {
        ReportError(*connection, std::current_exception());
        // True, because a read is still pending.
        Close(connection, true);
    }
}

// ---- The end

void NetSessionAsync::ReportError(const Connection& connection, const std::exception_ptr& failure) {
    // The prefix is the same for failures in connecting, receiving and sending. The log also gets
    // the failure itself.
    const std::string text = std::string("endReceive: ") + ExceptionExt::ErrorOf(failure).what();
    onError(connection.Peer, failure, std::make_exception_ptr(NetException(text)));
}

bool NetSessionAsync::Close() {
    return Close(Held(), true);
}

bool NetSessionAsync::Close(const ConnectionRef& connection, bool isReading) {
    {
        const std::scoped_lock lock(lock_);
        // Of several callers, the one that still finds its connection held goes on; the others get
        // false, so the end is reported once.
        if (connection == nullptr || connection_ != connection) return false;
        connection_ = nullptr;
        // Counted before the lock is released, so that an Open from now on waits for the reports
        // below.
        ++closing_;
    }
    // Comes before onClose, so that no new report of this connection follows its end.
    connection->Silence();
    // Posted, since the socket belongs to the session's thread. Closing it makes pending
    // operations fail, and Run drops their handlers.
    asio::post(context_, [connection] {
        asio::error_code ignored;
        connection->Resolver.cancel();
        connection->Socket.close(ignored);
    });
    onClose(connection->Peer);
    // The handler of the pending operation is silenced by now, so its abort is reported here. If
    // connecting never began, there is nothing to abort.
    if (isReading && connection->HasBegun)
        ReportError(*connection, std::make_exception_ptr(SocketException(
                                     asio::error_code(asio::error::operation_aborted).message())));

    const std::scoped_lock lock(lock_);
    --closing_;
    // If a listener calls Open from sessionClosed, closing_ is 1 and the new connection waits
    // until here. With two overlapping Closes the count goes from 2 to 1 without a start, then to
    // 0 with one. The exchange keeps it from being started twice.
    if (closing_ == 0 && connection_ != nullptr && !std::exchange(connection_->HasBegun, true))
        startConnect(connection_);
    return true;
}

// ---- Questions

std::shared_ptr<NetSessionAsync> NetSessionAsync::Self() {
    return std::static_pointer_cast<NetSessionAsync>(shared_from_this());
}

NetSessionAsync::ConnectionRef NetSessionAsync::Held() const {
    const std::scoped_lock lock(lock_);
    return connection_;
}

std::optional<IPEndPoint> NetSessionAsync::RemoteAddress() const {
    const std::scoped_lock lock(lock_);
    return connection_ != nullptr ? connection_->RemoteAddress : std::nullopt;
}

bool NetSessionAsync::IsConnected() const {
    // False while connecting, because the address is set in endConnect.
    return RemoteAddress().has_value();
}

}  // namespace Varnis::Net::Sockets
