/*
 * Accepts connections in a coroutine on the given context and passes each socket to the callback.
 * The coroutine shares the acceptor with the listener, so it can still ask whether the acceptor is
 * open when the listener is gone. Closing the acceptor is what ends the loop.
 */
#include "framework/net/TcpListener.h"

#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/redirect_error.hpp>
#include <asio/steady_timer.hpp>
#include <asio/use_awaitable.hpp>
#include <chrono>
#include <exception>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/net/SocketException.h"

namespace Varnis::Net {

using asio::use_awaitable;
using asio::ip::tcp;

namespace {

asio::awaitable<void> TakeConnections(std::shared_ptr<tcp::acceptor> acceptor, TcpListener::Serve serve) {
    asio::steady_timer pause(acceptor->get_executor());
    while (acceptor->is_open()) {
        asio::error_code error;
        tcp::socket socket = co_await acceptor->async_accept(asio::redirect_error(use_awaitable, error));
        if (!error) {
            // A failure here is ignored: the connection works without the option, and the next
            // round starts with a new error.
            socket.set_option(tcp::no_delay(true), error);
            // An exception that left the coroutine would end the loop, and asio::detached would
            // drop it silently.
            try {
                serve(std::move(socket));
            } catch (...) {
                Log::LoggerFactory::GetLogger("TcpListener")
                    ->Error("A connection could not be served", std::current_exception());
            }
        } else if (acceptor->is_open()) {
            // Without a free file handle, the next try would fail at once.
            pause.expires_after(std::chrono::milliseconds(50));
            co_await pause.async_wait(asio::redirect_error(use_awaitable, error));
        }
    }
}

}  // namespace

// The try covers the initializers too, so a malformed address or a port in use ends as
// SocketException. The place is read after binding, and so holds the real port when 0 was asked
// for.
TcpListener::TcpListener(asio::io_context& context, const std::string& address, std::uint16_t port,
                         Serve serve) try
    : acceptor_(
          std::make_shared<tcp::acceptor>(context, tcp::endpoint(asio::ip::make_address(address), port))),
      place_(acceptor_->local_endpoint()) {
    asio::co_spawn(context, TakeConnections(acceptor_, std::move(serve)), asio::detached);
} catch (const asio::system_error& error) {
    throw SocketException(error.what());
}

TcpListener::~TcpListener() {
    asio::error_code ignored;
    // Ends a pending accept with an error. A coroutine in its pause notices the closed acceptor
    // when the pause is over.
    acceptor_->close(ignored);
}

}  // namespace Varnis::Net
