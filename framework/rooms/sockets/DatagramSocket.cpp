#include "framework/rooms/sockets/DatagramSocket.h"

#include <algorithm>

#include "framework/net/SocketException.h"

namespace Varnis::Rooms {

namespace {

// In bytes: what arrives at a full server within a few milliseconds.
constexpr int kBufferSize = 4 << 20;

}  // namespace

DatagramSocket::DatagramSocket(asio::io_context& context, const asio::ip::udp::endpoint& place) try
    : socket_(context, place) {
    socket_.non_blocking(true);
    asio::error_code ignored;
    socket_.set_option(asio::socket_base::receive_buffer_size(kBufferSize), ignored);
    socket_.set_option(asio::socket_base::send_buffer_size(kBufferSize), ignored);
} catch (const asio::system_error& error) {
    throw Net::SocketException(error.what());
}

int DatagramSocket::ReceiveSome() {
    for (int i = 0; i < kBatch; ++i) {
        places_[i] = {received_[i].data(), received_[i].size()};
        heads_[i].msg_hdr = {};
        heads_[i].msg_hdr.msg_iov = &places_[i];
        heads_[i].msg_hdr.msg_iovlen = 1;
        heads_[i].msg_hdr.msg_name = &addresses_[i];
        heads_[i].msg_hdr.msg_namelen = sizeof addresses_[i];
    }
    return std::max(::recvmmsg(socket_.native_handle(), heads_.data(), kBatch, MSG_DONTWAIT, nullptr), 0);
}

void DatagramSocket::Send(const Pass& pass, std::span<const std::uint8_t> datagram, const Address& to) {
    const std::size_t begin = bytes_.size();
    bytes_.resize(begin + Pass::Size);
    pass.Write(bytes_.data() + begin);
    bytes_.insert(bytes_.end(), datagram.begin(), datagram.end());
    waiting_.push_back({begin, Pass::Size + datagram.size(), to});
}

void DatagramSocket::Flush() {
    std::array<mmsghdr, kBatch> heads;
    std::array<iovec, kBatch> places;
    for (std::size_t first = 0; first < waiting_.size();) {
        const auto count = std::min<std::size_t>(kBatch, waiting_.size() - first);
        for (std::size_t i = 0; i < count; ++i) {
            Waiting& datagram = waiting_[first + i];
            places[i] = {bytes_.data() + datagram.Begin, datagram.Size};
            heads[i] = {};
            heads[i].msg_hdr.msg_iov = &places[i];
            heads[i].msg_hdr.msg_iovlen = 1;
            heads[i].msg_hdr.msg_name = &datagram.To.Bytes;
            heads[i].msg_hdr.msg_namelen = datagram.To.Length;
        }
        const int sent =
            ::sendmmsg(socket_.native_handle(), heads.data(), static_cast<unsigned>(count), MSG_DONTWAIT);
        // A datagram that cannot be sent is dropped. Datagrams may get lost anyway.
        first += static_cast<std::size_t>(std::max(sent, 1));
    }
    waiting_.clear();
    bytes_.clear();
}

}  // namespace Varnis::Rooms
