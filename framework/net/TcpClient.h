#pragma once

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <poll.h>
#include <span>
#include <vector>

#include "framework/core/stream/SequentialStream.h"
#include "framework/net/IPUtil.h"

namespace Varnis::Net {

// A connection of which the threads that use it wait. One of them may read while another one writes, and any
// thread may close it, which ends all waits.
//
// What takes longer than it may raises TimeoutException; other failures raise SocketException.
class TcpClient final : public IO::SequentialStream {
public:
    struct Settings {
        // For connecting, and for every single read and write. 0 and less waits as long as it takes.
        std::int32_t TimeoutMS = 0;
        // Small pieces go out at once.
        bool NoDelay = true;
        // What the machine's own buffers hold at least.
        std::int32_t BufferSize = 0;
    };

    TcpClient() : TcpClient(Settings()) {}
    explicit TcpClient(const Settings& settings) : settings_(settings) {}

    // To the first end point that can be reached. Once for each client.
    void Connect(const std::vector<IPEndPoint>& endPoints);

    // From Connect to Close. That the other end is gone only shows when somebody reads or writes.
    bool IsConnected() const noexcept { return isConnected_; }
    // Nothing before it is connected.
    std::optional<IPEndPoint> RemoteAddress() const;

    // 0 when the other end has closed the connection.
    std::size_t Read(std::span<std::uint8_t> buffer) override;
    void Write(std::span<const std::uint8_t> data) override;

    // Also ends an attempt to connect. False when it is closed already.
    bool Close();

    // ---- What TLS asks of the layer below it

    using lowest_layer_type = asio::ip::tcp::socket::lowest_layer_type;
    using executor_type = asio::ip::tcp::socket::executor_type;

    lowest_layer_type& lowest_layer() { return socket_.lowest_layer(); }
    executor_type get_executor() { return socket_.get_executor(); }

    // TLS may read and write several times for one step of its own. All of them together have the time of one
    // from here on.
    void BeginStep() { readUntil_ = writeUntil_ = Limit(); }

    template <class Buffers>
    std::size_t read_some(const Buffers& buffers, asio::error_code& error) {
        std::size_t count = 0;
        do count = socket_.read_some(buffers, error);
        while (error == asio::error::would_block && Wait(POLLIN, readUntil_, error));
        return count;
    }
    template <class Buffers>
    std::size_t write_some(const Buffers& buffers, asio::error_code& error) {
        std::size_t count = 0;
        do count = socket_.write_some(buffers, error);
        while (error == asio::error::would_block && Wait(POLLOUT, writeUntil_, error));
        return count;
    }

    // Raises what an error stands for.
    static void ThrowIf(const asio::error_code& error);

protected:
    void Disposing() override { Close(); }

private:
    std::int64_t Limit() const;
    // False, with the error timed_out, when that time has come.
    bool Wait(short event, std::int64_t until, asio::error_code& error);

    const Settings settings_;
    // Its own, so that none of the shared threads wakes up for bytes that only this one's threads wait for.
    asio::io_context context_{1};
    asio::ip::tcp::socket socket_{context_};
    std::int64_t readUntil_ = 0;
    std::int64_t writeUntil_ = 0;

    mutable std::mutex lock_;
    bool isClosed_ = false;
    std::atomic<bool> isConnected_{false};
    std::optional<IPEndPoint> remoteAddress_;
};

}  // namespace Varnis::Net
