#pragma once

#include <array>
#include <asio/io_context.hpp>
#include <asio/ip/udp.hpp>
#include <cstdint>
#include <netinet/in.h>
#include <span>
#include <sys/socket.h>
#include <vector>

#include "framework/rooms/sockets/Pass.h"
#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

// The datagrams of a server. Each system call takes many of them, which costs less than half of one call for
// each.
class DatagramSocket {
public:
    struct Address {
        sockaddr_storage Bytes{};
        socklen_t Length = 0;
    };

    // Raises SocketException if the port is in use.
    DatagramSocket(asio::io_context& context, const asio::ip::udp::endpoint& place);

    asio::ip::udp::socket& Socket() noexcept { return socket_; }

    // Passes on the datagrams that have arrived, at most a few hundred.
    template <class Take>
    void Receive(Take&& take) {
        for (int round = 0; round < 8; ++round) {
            const int count = ReceiveSome();
            for (int i = 0; i < count; ++i)
                take(std::span<const std::uint8_t>(received_[i].data(), heads_[i].msg_len), addresses_[i],
                     heads_[i].msg_hdr.msg_namelen);
            if (count < kBatch) return;
        }
    }

    // Queues a datagram for the next Flush.
    void Send(const Pass& pass, std::span<const std::uint8_t> datagram, const Address& to);
    void Flush();

private:
    static constexpr int kBatch = 64;

    int ReceiveSome();

    struct Waiting {
        std::size_t Begin = 0;
        std::size_t Size = 0;
        Address To;
    };

    asio::ip::udp::socket socket_;
    std::array<mmsghdr, kBatch> heads_{};
    std::array<iovec, kBatch> places_{};
    std::array<sockaddr_storage, kBatch> addresses_{};
    std::vector<std::array<std::uint8_t, Pass::Size + LongestDatagram>> received_{kBatch};
    std::vector<std::uint8_t> bytes_;
    std::vector<Waiting> waiting_;
};

}  // namespace Varnis::Rooms
