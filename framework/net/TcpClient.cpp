/*
 * Blocks the calling thread for each connect, read and write, up to a time limit. Connect runs the
 * private context on the caller's thread and then makes the socket non-blocking. After that, reads
 * and writes try the socket first and wait in poll, through Wait, until the point in time that
 * Read, Write or BeginStep has stored. The lock settles the race between Connect and a Close from
 * another thread.
 */
#include "framework/net/TcpClient.h"

#include <algorithm>
#include <asio/connect.hpp>
#include <asio/post.hpp>
#include <chrono>
#include <limits>

#include "framework/core/util/Clock.h"
#include "framework/net/SocketBuffers.h"
#include "framework/net/SocketException.h"

namespace Varnis::Net {

namespace {

constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();

}  // namespace

void TcpClient::ThrowIf(const asio::error_code& error) {
    if (!error) return;
    if (error == asio::error::timed_out) throw TimeoutException();
    throw SocketException(error.message());
}

void TcpClient::Connect(const std::vector<IPEndPoint>& endPoints) {
    std::optional<asio::error_code> result;
    IPEndPoint reached;
    asio::async_connect(socket_, endPoints, [&](const asio::error_code& error, const IPEndPoint& endPoint) {
        result = error;
        reached = endPoint;
    });
    if (settings_.TimeoutMS > 0) {
        context_.run_for(std::chrono::milliseconds(settings_.TimeoutMS));
    } else {
        context_.run();
    }
    // The time ran out with the connect still pending. Its handler refers to locals of this call,
    // so the socket is closed and the context runs until the handler is done. Whatever it stored
    // is then replaced by timed_out.
    if (!result) {
        socket_.close();
        context_.restart();
        context_.run();
        result = asio::error::timed_out;
    }

    const std::scoped_lock lock(lock_);
    // A Close during the connect wins even if the connection was made, so isConnected_ cannot turn
    // true after it.
    if (isClosed_) result = asio::error::operation_aborted;
    ThrowIf(*result);
    // From here on the socket reports would_block instead of waiting by itself, which is what
    // leads read_some and write_some to Wait and its time limit.
    socket_.non_blocking(true);
    socket_.set_option(asio::ip::tcp::no_delay(settings_.NoDelay));
    RequireBufferSize(socket_, settings_.BufferSize);
    remoteAddress_ = reached;
    isConnected_ = true;
}

std::optional<IPEndPoint> TcpClient::RemoteAddress() const {
    const std::scoped_lock lock(lock_);
    return remoteAddress_;
}

std::size_t TcpClient::Read(std::span<std::uint8_t> buffer) {
    readUntil_ = Limit();
    asio::error_code error;
    const std::size_t count = read_some(asio::buffer(buffer.data(), buffer.size()), error);
    if (error == asio::error::eof) return 0;
    ThrowIf(error);
    return count;
}

void TcpClient::Write(std::span<const std::uint8_t> data) {
    while (!data.empty()) {
        // Each piece gets a new limit, so a long write may take more than TimeoutMS in total while
        // it makes progress.
        writeUntil_ = Limit();
        asio::error_code error;
        const std::size_t count = write_some(asio::buffer(data.data(), data.size()), error);
        ThrowIf(error);
        data = data.subspan(count);
    }
}

bool TcpClient::Close() {
    const std::scoped_lock lock(lock_);
    if (isClosed_) return false;
    isClosed_ = true;
    if (isConnected_.exchange(false)) {
        // Wakes the threads that wait, but leaves them the socket's handle until they are done with it.
        asio::error_code ignored;
        socket_.shutdown(asio::socket_base::shutdown_both, ignored);
    } else {
        // Runs on the thread that is connecting, if there is one.
        asio::post(context_, [this] {
            asio::error_code ignored;
            socket_.close(ignored);
        });
    }
    return true;
}

std::int64_t TcpClient::Limit() const {
    return settings_.TimeoutMS > 0 ? CUtils::TickTimeMS() + settings_.TimeoutMS : kNever;
}

bool TcpClient::Wait(short event, std::int64_t until, asio::error_code& error) {
    int left = -1;
    // With `until` at 5000 and the clock at 4800, poll waits 200 ms. A time that has passed gives
    // 0, which still checks the socket once; -1 waits without a limit.
    if (until != kNever) left = static_cast<int>(std::max<std::int64_t>(until - CUtils::TickTimeMS(), 0));
    pollfd waited{socket_.native_handle(), event, 0};
    // A failed poll, such as one that a signal interrupts, also returns true. The caller then
    // tries the socket again, and `until` stays the same, so the limit does not grow.
    if (::poll(&waited, 1, left) != 0) return true;
    error = asio::error::timed_out;
    return false;
}

}  // namespace Varnis::Net
