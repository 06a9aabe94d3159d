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

// A connection whose calls block the thread that makes them. One thread may read while another one writes,
// and any thread may close the connection, which ends all waits.
//
// Raises TimeoutException when a call takes too long, and SocketException for all other failures.
class TcpClient final : public IO::SequentialStream {
public:
    struct Settings {
        // For connecting, and for every single read and write. 0 or less waits without a limit.
        std::int32_t TimeoutMS = 0;
        // True sends small pieces at once.
        bool NoDelay = true;
        // The least size of the operating system's buffers, in bytes.
        std::int32_t BufferSize = 0;
    };

    TcpClient() : TcpClient(Settings()) {}
    explicit TcpClient(const Settings& settings) : settings_(settings) {}

    // Connects to the first end point that can be reached. Allowed once for each client.
    void Connect(const std::vector<IPEndPoint>& endPoints);

    // True from Connect to Close. A connection that the other end has closed only shows when reading or
    // writing.
    bool IsConnected() const noexcept { return isConnected_; }
    // Empty until the client is connected.
    std::optional<IPEndPoint> RemoteAddress() const;

    // Returns 0 when the other end has closed the connection.
    std::size_t Read(std::span<std::uint8_t> buffer) override;
    void Write(std::span<const std::uint8_t> data) override;

    // Also ends a running Connect. False if the client was closed already.
    bool Close();

    // ---- What TLS asks of the layer below it

    using lowest_layer_type = asio::ip::tcp::socket::lowest_layer_type;
    using executor_type = asio::ip::tcp::socket::executor_type;

    lowest_layer_type& lowest_layer() { return socket_.lowest_layer(); }
    executor_type get_executor() { return socket_.get_executor(); }

    // TLS may read and write several times for one operation. All these calls together get the time of a
    // single one, which begins here.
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

    // Raises the exception for an error; does nothing without one.
    static void ThrowIf(const asio::error_code& error);

protected:
    void Disposing() override { Close(); }

private:
    std::int64_t Limit() const;
    // Returns false, with the error timed_out, if the time `until` has come.
    bool Wait(short event, std::int64_t until, asio::error_code& error);

    const Settings settings_;
    // A context of its own, so that no shared thread wakes up for bytes that a caller of this client waits
    // for.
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
