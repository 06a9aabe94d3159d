#include "framework/rooms/sockets/SocketNetwork.h"

#include <algorithm>
#include <array>
#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/udp.hpp>
#include <optional>
#include <vector>

#include "framework/net/TcpMessages.h"
#include "framework/rooms/sockets/Pass.h"

namespace Varnis::Rooms {

using asio::ip::tcp;
using asio::ip::udp;

namespace {

class SocketLine final : public ClientLine {
public:
    SocketLine(const std::string& host, std::uint16_t port) {
        const auto connected = [this](const asio::error_code& error, const auto&) { OnConnected(error); };
        asio::error_code isName;
        const auto address = asio::ip::make_address(host, isName);
        if (!isName) {
            asio::async_connect(socket_, std::array{tcp::endpoint(address, port)}, connected);
            return;
        }
        resolver_.async_resolve(host, std::to_string(port), tcp::resolver::numeric_service,
                                [this, connected](const asio::error_code& error, const auto& found) {
                                    if (error) return Lose(error.message());
                                    asio::async_connect(socket_, found, connected);
                                });
    }
    ~SocketLine() override { Close(); }

    void Send(std::span<const std::uint8_t> message) override {
        if (messages_)
            messages_->Send(message);
        else
            early_.emplace_back(message.begin(), message.end());
    }

    void SendDatagram(std::span<const std::uint8_t> datagram) override {
        if (!pass_ || datagram.size() > LongestDatagram) return;
        std::array<std::uint8_t, Pass::Size + LongestDatagram> bytes;
        pass_->Write(bytes.data());
        std::ranges::copy(datagram, bytes.begin() + Pass::Size);
        asio::error_code ignored;
        datagrams_.send_to(asio::buffer(bytes.data(), Pass::Size + datagram.size()), server_, 0, ignored);
    }

    void Close() override {
        if (messages_) messages_->Close();
        resolver_.cancel();
        asio::error_code ignored;
        socket_.close(ignored);
        datagrams_.close(ignored);
    }

    void Poll(LineListener& listener) override {
        listener_ = &listener;
        context_.restart();
        context_.poll();
        while (pass_ && datagrams_.is_open()) {
            std::array<std::uint8_t, Pass::Size + LongestDatagram> bytes;
            asio::error_code error;
            const std::size_t count = datagrams_.receive(asio::buffer(bytes), 0, error);
            if (error == asio::error::would_block) break;
            // All other errors concern a single datagram, or also show on the connection.
            if (error) break;
            if (Pass::Read(std::span(bytes).first(count)) == pass_)
                listener.OnDatagram(std::span(bytes).first(count).subspan(Pass::Size));
        }
        if (lost_) listener.OnLost(*std::exchange(lost_, std::nullopt));
    }

private:
    void Lose(std::string_view reason) {
        if (!lost_) lost_ = reason;
    }

    void OnConnected(const asio::error_code& error) {
        if (error) return Lose(error.message());
        asio::error_code ignored;
        socket_.set_option(tcp::no_delay(true), ignored);
        const tcp::endpoint server = socket_.remote_endpoint(ignored);
        server_ = {server.address(), server.port()};
        messages_ =
            std::make_shared<Net::TcpMessages>(std::move(socket_), Net::TcpMessages::Limits{LongestOfServer});
        messages_->OnMessage = [this](std::span<const std::uint8_t> message) {
            if (pass_)
                listener_->OnMessage(message);
            else
                Begin(message);
        };
        messages_->OnClosed = [this](std::string_view reason) { Lose(reason); };
        messages_->Start();
        for (const auto& message : early_) messages_->Send(message);
        early_.clear();
    }

    void Begin(std::span<const std::uint8_t> message) {
        const std::optional<Pass> pass = Pass::Read(message);
        if (!pass) return Lose("this is no server of rooms");
        asio::error_code error;
        datagrams_.open(server_.protocol(), error);
        // The socket is not connected to the server's address, since a server with several addresses may
        // answer from another one. The pass proves that a datagram comes from the server.
        if (!error) datagrams_.non_blocking(true, error);
        if (error) return Lose(error.message());
        pass_ = pass;
    }

    asio::io_context context_{1};
    tcp::resolver resolver_{context_};
    tcp::socket socket_{context_};
    udp::socket datagrams_{context_};
    udp::endpoint server_;
    std::shared_ptr<Net::TcpMessages> messages_;
    std::vector<std::vector<std::uint8_t>> early_;
    std::optional<Pass> pass_;
    std::optional<std::string> lost_;
    LineListener* listener_ = nullptr;
};

}  // namespace

SocketNetwork& SocketNetwork::Instance() {
    static SocketNetwork& network = *new SocketNetwork();
    return network;
}

std::unique_ptr<ClientLine> SocketNetwork::Open(const std::string& host, std::uint16_t port) {
    return std::make_unique<SocketLine>(host, port);
}

}  // namespace Varnis::Rooms
