/*
 * Splits the bytes of a socket into messages and joins outgoing messages into writes. One
 * coroutine reads a length, then that many bytes, and calls OnMessage. Send collects bytes in
 * waiting_ while a single write sends those in sending_. Failures of either direction end in Fail,
 * which closes the socket before it reports. Running operations hold a shared pointer to the
 * object, so a shared_ptr must own it.
 */
#include "framework/net/TcpMessages.h"

#include <array>
#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/post.hpp>
#include <asio/read.hpp>
#include <asio/redirect_error.hpp>
#include <asio/use_awaitable.hpp>
#include <asio/write.hpp>

#include "framework/net/sockets/Trunk.h"

namespace Varnis::Net {

void TcpMessages::Start() {
    asio::co_spawn(socket_.get_executor(), Read(), asio::detached);
}

asio::awaitable<void> TcpMessages::Read() {
    const auto self = shared_from_this();
    asio::error_code error;
    std::array<std::uint8_t, 4> head{};
    while (true) {
        co_await asio::async_read(socket_, asio::buffer(head),
                                  asio::redirect_error(asio::use_awaitable, error));
        if (error) break;
        std::uint32_t length = 0;
        // The bytes 2C 01 00 00 give 0x2C + (0x01 << 8) = 300.
        for (std::size_t i = 0; i < head.size(); ++i) length |= std::uint32_t{head[i]} << (8 * i);
        if (length > limits_.LongestMessage) co_return Fail("a message was too long");
        // One read may bring only a part, so this repeats until `length` bytes are there. A length
        // of 0 skips the loop and delivers an empty message.
        for (std::size_t position = 0; position < length && !error;) {
            const std::span<std::uint8_t> missing = Sockets::Trunk::Missing(
                received_, static_cast<std::int32_t>(position), static_cast<std::int32_t>(length));
            position += co_await socket_.async_read_some(asio::buffer(missing.data(), missing.size()),
                                                         asio::redirect_error(asio::use_awaitable, error));
        }
        if (error) break;
        // The span points into received_, which the next message reuses, so a callback must copy
        // what it wants to keep.
        OnMessage(std::span(received_).first(length));
        // OnMessage may have called Close, which ends the reading without OnClosed.
        if (!socket_.is_open()) co_return;
    }
    Fail(error == asio::error::eof ? "the other end closed the connection" : error.message());
}

void TcpMessages::Send(std::span<const std::uint8_t> message) {
    if (!socket_.is_open()) return;
    const auto length = static_cast<std::uint32_t>(message.size());
    for (int i = 0; i < 4; ++i) waiting_.push_back(static_cast<std::uint8_t>(length >> (8 * i)));
    waiting_.insert(waiting_.end(), message.begin(), message.end());
    // If a write is running, its handler picks up waiting_ later, so several messages can leave in
    // one write.
    if (sending_.empty()) return Write();
    // sending_ counts in full until its write is done. A message that starts a write at once is
    // not measured here.
    if (waiting_.size() + sending_.size() <= limits_.MostUnsentBytes) return;
    // Posted, since the caller of Send may not expect OnClosed within its call.
    asio::post(socket_.get_executor(),
               [self = shared_from_this()] { self->Fail("too much waits to be read"); });
}

void TcpMessages::Write() {
    // The running write refers to the memory of sending_, so new bytes must go to the other vector
    // until the handler clears it.
    sending_.swap(waiting_);
    waiting_.clear();
    asio::async_write(socket_, asio::buffer(sending_),
                      [self = shared_from_this()](const asio::error_code& error, std::size_t) {
                          self->sending_.clear();
                          // The reading side reports a failure.
                          if (!error && !self->waiting_.empty()) self->Write();
                      });
}

void TcpMessages::Close() {
    asio::error_code ignored;
    socket_.close(ignored);
}

void TcpMessages::Fail(std::string_view reason) {
    // The first failure closes the socket, so a later one stops here and OnClosed runs at most
    // once.
    if (!socket_.is_open()) return;
    Close();
    OnClosed(reason);
}

}  // namespace Varnis::Net
