/*
 * Relays TCP connections and UDP datagrams between clients and a server and makes the line between
 * them as bad as asked: slow, narrow, lossy, cut, or broken by a fault after a given number of
 * bytes. Coroutines on one background thread do the work. Each connection has a Pass per
 * direction, which hands bytes to Write and, if they must wait, on to WriteLate; datagrams go
 * through Spoil. Other threads change the shared state through Run, while the count of bytes is
 * atomic and can be read directly.
 */
#include "framework/net/BadWay.h"

#include <algorithm>
#include <array>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ip/udp.hpp>
#include <asio/post.hpp>
#include <asio/redirect_error.hpp>
#include <asio/steady_timer.hpp>
#include <asio/use_awaitable.hpp>
#include <asio/write.hpp>
#include <atomic>
#include <deque>
#include <functional>
#include <future>
#include <map>
#include <random>
#include <system_error>
#include <thread>
#include <vector>

namespace Varnis::Net {

using asio::use_awaitable;
using asio::ip::tcp;
using asio::ip::udp;
using Clock = std::chrono::steady_clock;

// The thread of context_ owns the state that changes while it runs, apart from the atomic sent_,
// which is why there are no locks. The sockets are declared after context_, so they are destroyed
// before it.
class BadWay::Service {
public:
    // With port 0, `own` gets any free one.
    Service(const tcp::endpoint& own, tcp::endpoint server, const Quality& quality)
        : server_(std::move(server)), quality_(quality) {
        // Connections and datagrams come to the same port.
        for (asio::error_code error = asio::error::address_in_use; error;) {
            acceptor_ = tcp::acceptor(context_, own);
            datagrams_ = udp::socket(context_, udp::v4());
            // The TCP port was free, but the same number may be taken for UDP. With port 0 the
            // loop then tries another one; a fixed port ends in an exception.
            datagrams_.bind({own.address(), Port()}, error);
            if (error && own.port() != 0) throw std::system_error(error);
        }
        asio::co_spawn(context_, TakeConnections(), asio::detached);
        asio::co_spawn(context_, TakeDatagrams(), asio::detached);
        thread_ = std::thread([this] { context_.run(); });
    }
    ~Service() {
        // Operations still pending are abandoned. The join must come before the members are
        // destroyed, as the thread uses them.
        context_.stop();
        thread_.join();
    }

    std::uint16_t Port() const { return acceptor_.local_endpoint().port(); }

    void Run(const std::function<void()>& action) {
        std::promise<void> done;
        // Capturing by reference works because the caller waits until the action is done. Called
        // on the service's own thread, this would wait for itself forever.
        asio::post(context_, [&] {
            action();
            done.set_value();
        });
        done.get_future().get();
    }
    void Await(const Fault& fault) {
        fault_ = fault;
        silent_.clear();
    }
    void Cut(bool isCut) { isCut_ = isCut; }
    std::int64_t Sent() const { return sent_; }

private:
    struct Direction {
        explicit Direction(tcp::socket socket) : From(std::move(socket)) {}

        tcp::socket From;
        // What is on its way to the other end, oldest first.
        struct Piece {
            Clock::time_point Due;
            std::vector<char> Bytes;
        };
        std::deque<Piece> Late;
        Clock::time_point FreeFrom;
    };
    struct Way {
        Direction Client;
        Direction Server;
        bool IsSilent = false;
    };
    using WayRef = std::shared_ptr<Way>;
    // A client that sends datagrams.
    struct Guest {
        udp::socket Server;  // from which its datagrams go on to the server
        Clock::time_point UpFreeFrom, DownFreeFrom;
    };
    using GuestRef = std::shared_ptr<Guest>;

    bool HasQuality() const noexcept {
        return quality_.Delay.count() != 0 || quality_.Lost != 0 || quality_.Width != 0;
    }
    // When the line will have sent these bytes, too. `freeFrom` is when it will have sent those before.
    Clock::time_point Transmit(std::size_t bytes, Clock::time_point& freeFrom) const {
        // An idle line starts from now and saves up nothing. At a Width of 1000, 1000 bytes take
        // 1000 * 8000 / 1000 = 8000 µs, so two such packets sent together are through after 8 and
        // 16 ms.
        freeFrom = std::max(freeFrom, Clock::now());
        // Bits by kbit/s are milliseconds.
        if (quality_.Width != 0) freeFrom += std::chrono::microseconds(bytes * 8000 / quality_.Width);
        return freeFrom;
    }
    bool IsLost() { return static_cast<int>(random_() % 100) < quality_.Lost; }
    Clock::duration Delay() {
        // With a Delay of 50 ms and a Jitter of 10 ms the result lies between 40 and 60 ms. Jitter
        // must not be negative, as the range would be upside down.
        const auto jitter = static_cast<int>(quality_.Jitter.count());
        return quality_.Delay +
               std::chrono::milliseconds(std::uniform_int_distribution(-jitter, jitter)(random_));
    }
    asio::awaitable<void> Wait(Clock::time_point time) {
        asio::steady_timer timer(context_, time);
        co_await timer.async_wait(use_awaitable);
    }

    // ---- Connections

    asio::awaitable<void> TakeConnections() {
        while (true) {
            asio::error_code error;
            const auto way = std::make_shared<Way>(Direction(co_await acceptor_.async_accept(use_awaitable)),
                                                   Direction(tcp::socket(context_)));
            co_await way->Server.From.async_connect(server_, asio::redirect_error(use_awaitable, error));
            // If the server cannot be reached, the way goes out of scope, which closes the
            // client's connection.
            if (error) continue;
            way->Client.From.set_option(tcp::no_delay(true));
            way->Server.From.set_option(tcp::no_delay(true));
            // Both coroutines hold the way, so the references into it stay valid until the last
            // one ends.
            asio::co_spawn(context_, Pass(way, way->Client, way->Server), asio::detached);
            asio::co_spawn(context_, Pass(way, way->Server, way->Client), asio::detached);
        }
    }

    asio::awaitable<void> Write(WayRef way, Direction& from, tcp::socket& to, const char* bytes,
                                std::int64_t count, asio::error_code& error) {
        // The direct path is closed while anything is waiting, or new bytes would overtake old
        // ones.
        if (!HasQuality() && !isCut_ && from.Late.empty()) {
            co_await asio::async_write(to, asio::buffer(bytes, count),
                                       asio::redirect_error(use_awaitable, error));
            co_return;
        }
        Clock::time_point due = Transmit(static_cast<std::size_t>(count), from.FreeFrom) + Delay();
        // The sender notices the loss after about this time and repeats the packet.
        if (IsLost()) due += 2 * quality_.Delay + std::chrono::milliseconds(100);
        // TCP keeps its order: a piece due after 45 ms, behind one due after 60 ms, waits for the
        // 60 as well.
        if (!from.Late.empty()) due = std::max(due, from.Late.back().Due);
        from.Late.push_back({due, {bytes, bytes + count}});
        // A size of 1 means that the queue was empty and no WriteLate is running. A second one
        // would write to the socket at the same time.
        if (from.Late.size() == 1) asio::co_spawn(context_, WriteLate(way, from, to), asio::detached);
    }

    asio::awaitable<void> WriteLate(WayRef way, Direction& from, tcp::socket& to) {
        while (!from.Late.empty()) {
            // isCut_ counts as 1 ms here, so a piece that is due on a cut line is looked at again
            // every millisecond and held back, not lost.
            co_await Wait(std::max(from.Late.front().Due, Clock::now() + std::chrono::milliseconds(isCut_)));
            if (isCut_) continue;
            asio::error_code ignored;
            co_await asio::async_write(to, asio::buffer(from.Late.front().Bytes),
                                       asio::redirect_error(use_awaitable, ignored));
            // Removed only after writing, so that Write still sees a filled queue and starts no
            // second writer.
            from.Late.pop_front();
        }
    }

    asio::awaitable<void> Pass(WayRef way, Direction& from, Direction& other) {
        tcp::socket& to = other.From;
        std::array<char, 1 << 14> buffer;
        asio::error_code error;
        while (true) {
            const auto count = static_cast<std::int64_t>(co_await from.From.async_read_some(
                asio::buffer(buffer), asio::redirect_error(use_awaitable, error)));
            // The other direction may have gone silent during the read; what came is then
            // swallowed.
            if (way->IsSilent) co_return;
            if (error) break;
            const bool isCounted = (&from == &way->Client) == fault_.IsOfClients;
            // With After at 100 and two reads of 60 bytes, the first passes whole and leaves 40;
            // of the second, 40 pass and then the fault strikes. The count is shared by all
            // connections.
            const std::int64_t most = isCounted ? std::min(fault_.After, count) : count;
            for (std::int64_t sent = 0; sent < most && !error;) {
                // Piece must be above zero, or the loop would not advance.
                const std::int64_t size = std::min(most - sent, fault_.Piece);
                co_await Write(way, from, to, buffer.data() + sent, size, error);
                sent += size;
            }
            if (isCounted) fault_.After -= most;
            if (most == count) continue;
            const Fault fault = std::exchange(fault_, {});
            co_await asio::async_write(to, asio::buffer(fault.Garbage),
                                       asio::redirect_error(use_awaitable, error));
            way->IsSilent = fault.Then == End::Silence;
            if (way->IsSilent) {
                // Keeps the sockets open after both coroutines have ended, until the next Await or
                // the end of the service.
                silent_.push_back(way);
                co_return;
            }
            from.From.close(error);
            if (fault.Then == End::Reset) {
                // With a linger time of zero, close sends a reset instead of an orderly end.
                to.set_option(asio::socket_base::linger(true, 0), error);
                to.close(error);
            }
            break;
        }
        while (isCut_ || !from.Late.empty()) co_await Wait(Clock::now() + std::chrono::milliseconds(1));
        // Only this direction ends; the other one goes on.
        to.shutdown(tcp::socket::shutdown_send, error);
    }

    // ---- Datagrams

    asio::awaitable<void> TakeDatagrams() {
        std::array<char, 1 << 16> buffer;
        while (true) {
            udp::endpoint client;
            asio::error_code error;
            const std::size_t count = co_await datagrams_.async_receive_from(
                asio::buffer(buffer), client, asio::redirect_error(use_awaitable, error));
            if (error) continue;
            GuestRef& guest = guests_[client];
            if (!guest) {
                // Each client gets a socket of its own towards the server, so an answer arriving
                // there can be matched to its client.
                guest = std::make_shared<Guest>(udp::socket(context_, udp::v4()));
                guest->Server.connect({server_.address(), server_.port()});
                asio::co_spawn(context_, TakeAnswers(guest, client), asio::detached);
            }
            Spoil({buffer.data(), buffer.data() + count}, guest->UpFreeFrom,
                  [guest](const std::vector<char>& bytes) {
                      asio::error_code ignored;
                      guest->Server.send(asio::buffer(bytes), 0, ignored);
                  });
        }
    }

    asio::awaitable<void> TakeAnswers(GuestRef guest, udp::endpoint client) {
        std::array<char, 1 << 16> buffer;
        while (true) {
            asio::error_code error;
            const std::size_t count = co_await guest->Server.async_receive(
                asio::buffer(buffer), asio::redirect_error(use_awaitable, error));
            if (error) continue;
            // Counted before Spoil, so datagrams that get lost on the way are included. Bytes of
            // connections are not.
            sent_ += static_cast<std::int64_t>(count);
            Spoil({buffer.data(), buffer.data() + count}, guest->DownFreeFrom,
                  [this, client](const std::vector<char>& bytes) {
                      asio::error_code ignored;
                      datagrams_.send_to(asio::buffer(bytes), client, 0, ignored);
                  });
        }
    }

    void Spoil(std::vector<char> bytes, Clock::time_point& freeFrom,
               std::function<void(const std::vector<char>& bytes)> send) {
        // Unlike the bytes of a connection, datagrams are dropped while the line is cut.
        if (isCut_ || IsLost()) return;
        if (!HasQuality()) return send(bytes);
        // If the line is already booked for longer than Queue, the datagram is dropped instead of
        // waiting.
        if (freeFrom > Clock::now() + Queue) return;
        const Clock::time_point due = Transmit(bytes.size(), freeFrom) + Delay();
        // The handler holds the timer, which keeps it alive until it fires. Each delayed datagram
        // has its own, so jitter can change their order.
        const auto timer = std::make_shared<asio::steady_timer>(context_, due);
        timer->async_wait([timer, bytes = std::move(bytes), send = std::move(send)](const asio::error_code&) {
            send(bytes);
        });
    }

    const tcp::endpoint server_;
    const Quality quality_;
    asio::io_context context_{1};
    tcp::acceptor acceptor_{context_};
    udp::socket datagrams_{context_};
    std::map<udp::endpoint, GuestRef> guests_;
    // The fixed seed gives the same random numbers in each run.
    std::mt19937 random_{5};
    Fault fault_;
    bool isCut_ = false;
    std::atomic<std::int64_t> sent_ = 0;
    std::vector<WayRef> silent_;
    std::thread thread_;
};

BadWay::BadWay(std::uint16_t server, const Quality& quality)
    : service_(std::make_unique<Service>(tcp::endpoint(asio::ip::address_v4::loopback(), 0),
                                         tcp::endpoint(asio::ip::address_v4::loopback(), server), quality)) {}
// Both ends use the same port number, so the two addresses must differ. They have to be IPv4,
// because the datagram sockets are.
BadWay::BadWay(const std::string& address, const std::string& server, std::uint16_t port,
               const Quality& quality)
    : service_(std::make_unique<Service>(tcp::endpoint(asio::ip::make_address(address), port),
                                         tcp::endpoint(asio::ip::make_address(server), port), quality)) {}
BadWay::~BadWay() = default;

std::uint16_t BadWay::Port() const {
    return service_->Port();
}

void BadWay::Await(const Fault& fault) {
    service_->Run([&] { service_->Await(fault); });
}

void BadWay::Cut(bool isCut) {
    service_->Run([&] { service_->Cut(isCut); });
}

std::int64_t BadWay::Sent() const {
    return service_->Sent();
}

}  // namespace Varnis::Net
