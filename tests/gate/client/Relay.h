#pragma once

#include <algorithm>
#include <array>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/redirect_error.hpp>
#include <asio/use_awaitable.hpp>
#include <asio/write.hpp>
#include <cstdint>
#include <future>
#include <limits>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace Gate::Client {

// The way between clients and a server of this machine, through a port of its own. All bytes get through,
// until the fault comes that a test asks for.
class Relay {
public:
    enum class End : std::uint8_t {
        Close,    // in order
        Reset,    // broken off
        Silence,  // open, but nobody reads or writes any more
    };
    struct Fault {
        // So many bytes of the server still reach clients. The next one brings the fault, once.
        std::int64_t After = std::numeric_limits<std::int64_t>::max();
        // Comes in its place.
        std::string Garbage;
        End Then = End::Close;
        // Until then, so many bytes come in one piece.
        std::int64_t Piece = 1 << 16;
    };

    explicit Relay(std::uint16_t server) : server_(asio::ip::address_v4::loopback(), server) {
        asio::co_spawn(context_, TakeConnections(), asio::detached);
        thread_ = std::thread([this] { context_.run(); });
    }
    ~Relay() {
        context_.stop();
        thread_.join();
    }

    std::uint16_t Port() const { return acceptor_.local_endpoint().port(); }

    // Takes the place of the fault before, whether it has come or not.
    void Await(const Fault& fault) {
        std::promise<void> done;
        asio::post(context_, [&] {
            fault_ = fault;
            silent_.clear();
            done.set_value();
        });
        done.get_future().get();
    }

private:
    using tcp = asio::ip::tcp;

    struct Way {
        tcp::socket Client;
        tcp::socket Server;
        bool IsSilent = false;
    };

    asio::awaitable<void> TakeConnections() {
        while (true) {
            asio::error_code error;
            const auto way = std::make_shared<Way>(co_await acceptor_.async_accept(asio::use_awaitable),
                                                   tcp::socket(context_));
            co_await way->Server.async_connect(server_, asio::redirect_error(asio::use_awaitable, error));
            if (error) continue;
            way->Client.set_option(tcp::no_delay(true));
            way->Server.set_option(tcp::no_delay(true));
            asio::co_spawn(context_, Pass(way, way->Client, way->Server), asio::detached);
            asio::co_spawn(context_, Pass(way, way->Server, way->Client), asio::detached);
        }
    }

    asio::awaitable<void> Pass(std::shared_ptr<Way> way, tcp::socket& from, tcp::socket& to) {
        std::array<char, 1 << 14> buffer;
        asio::error_code error;
        while (true) {
            const auto count = static_cast<std::int64_t>(co_await from.async_read_some(
                asio::buffer(buffer), asio::redirect_error(asio::use_awaitable, error)));
            if (way->IsSilent) co_return;
            if (error) break;
            const bool isFromServer = &from == &way->Server;
            const std::int64_t most = isFromServer ? std::min(fault_.After, count) : count;
            for (std::int64_t sent = 0; sent < most && !error;) {
                const std::int64_t size = std::min(most - sent, fault_.Piece);
                co_await asio::async_write(to, asio::buffer(buffer.data() + sent, size),
                                           asio::redirect_error(asio::use_awaitable, error));
                sent += size;
            }
            if (isFromServer) fault_.After -= most;
            if (most == count) continue;
            const Fault fault = std::exchange(fault_, {});
            co_await asio::async_write(to, asio::buffer(fault.Garbage),
                                       asio::redirect_error(asio::use_awaitable, error));
            way->IsSilent = fault.Then == End::Silence;
            if (way->IsSilent) {
                silent_.push_back(way);
                co_return;
            }
            from.close(error);
            if (fault.Then == End::Reset) {
                to.set_option(asio::socket_base::linger(true, 0), error);
                to.close(error);
            }
            break;
        }
        // The other direction goes on.
        to.shutdown(tcp::socket::shutdown_send, error);
    }

    const tcp::endpoint server_;
    asio::io_context context_{1};
    tcp::acceptor acceptor_{context_, {asio::ip::address_v4::loopback(), 0}};
    Fault fault_;
    std::vector<std::shared_ptr<Way>> silent_;
    std::thread thread_;
};

}  // namespace Gate::Client
