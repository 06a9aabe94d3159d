#pragma once

#include <chrono>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>

namespace Varnis::Net {

// The way between clients and a server of this machine, through a port of its own, for those who want to see
// what becomes of them on a bad one. Connections and datagrams go to the same port of the server. Everything
// gets through at once, until somebody asks for less. It runs on a thread of its own; any thread may call it.
class BadWay {
public:
    enum class End : std::uint8_t {
        Close,    // in order
        Reset,    // broken off
        Silence,  // open, but nobody reads or writes any more
    };
    // Of connections.
    struct Fault {
        // So many bytes of the server still reach clients. The next one brings the fault, once.
        std::int64_t After = std::numeric_limits<std::int64_t>::max();
        // Then it is the bytes of clients that still reach the server.
        bool IsOfClients = false;
        // Comes in its place.
        std::string Garbage;
        End Then = End::Close;
        // Until then, so many bytes come in one piece.
        std::int64_t Piece = 1 << 16;
    };
    // In each direction.
    struct Quality {
        std::chrono::milliseconds Delay{0};
        std::chrono::milliseconds Jitter{0};  // more or less than that
        // Of 100 packets. Datagrams are gone then; connections repeat theirs, which takes longer.
        int Lost = 0;
    };

    explicit BadWay(std::uint16_t server) : BadWay(server, Quality()) {}
    BadWay(std::uint16_t server, const Quality& quality);
    ~BadWay();

    std::uint16_t Port() const;

    // Takes the place of the fault before, whether it has come or not.
    void Await(const Fault& fault);
    // As when a cable is pulled, and put in again.
    void Cut(bool isCut);

private:
    class Service;
    const std::unique_ptr<Service> service_;
};

}  // namespace Varnis::Net
