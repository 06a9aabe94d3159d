#pragma once

#include <chrono>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>

namespace Varnis::Net {

// Stands between clients and a server of this machine, on a port of its own, so that a test can see how both
// cope with a bad network. It passes on connections and datagrams to the same port of the server: at once and
// unharmed, unless a Quality or a Fault says otherwise. It has a thread of its own; any thread may call it.
class BadWay {
public:
    enum class End : std::uint8_t {
        Close,    // closes the connection in order
        Reset,    // breaks the connection off
        Silence,  // leaves the connection open, but passes nothing on any more
    };
    // A fault that happens once, in a connection.
    struct Fault {
        // How many more bytes from the server reach clients. The next byte brings the fault.
        std::int64_t After = std::numeric_limits<std::int64_t>::max();
        // True counts the bytes from clients to the server instead.
        bool IsOfClients = false;
        // Sent in place of the bytes that are held back.
        std::string Garbage;
        End Then = End::Close;
        // Until the fault, bytes are passed on in pieces of at most this size.
        std::int64_t Piece = 1 << 16;
    };
    // How good the network is, in each direction.
    struct Quality {
        std::chrono::milliseconds Delay{0};
        std::chrono::milliseconds Jitter{0};  // the delay varies by up to this much, up or down
        // Percentage of lost packets. A lost datagram is gone; what a connection loses arrives later.
        int Lost = 0;
        // In kbit/s, for each connection and for the datagrams of each client; 0 is as wide as needed.
        // Datagrams that would wait for the line longer than its Queue are lost.
        int Width = 0;
    };
    static constexpr std::chrono::milliseconds Queue{400};

    explicit BadWay(std::uint16_t server) : BadWay(server, Quality()) {}
    BadWay(std::uint16_t server, const Quality& quality);
    // Stands at another address of this machine than the server, on the same port. So clients that are told
    // another port of the server find the way to that one, too.
    BadWay(const std::string& address, const std::string& server, std::uint16_t port)
        : BadWay(address, server, port, Quality()) {}
    BadWay(const std::string& address, const std::string& server, std::uint16_t port, const Quality& quality);
    ~BadWay();

    std::uint16_t Port() const;

    // Replaces the last fault, whether it has happened or not.
    void Await(const Fault& fault);
    // While cut, datagrams are lost, and connections hold their bytes and their ends back until the way is
    // whole again.
    void Cut(bool isCut);
    // The bytes of all datagrams that the server has sent to clients.
    std::int64_t Sent() const;

private:
    class Service;
    const std::unique_ptr<Service> service_;
};

}  // namespace Varnis::Net
