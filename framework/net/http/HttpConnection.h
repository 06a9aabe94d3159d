#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "framework/core/stream/SequentialStream.h"
#include "framework/net/TcpClient.h"
#include "framework/net/http/HttpRequest.h"

namespace Varnis::Http {

// A connection to a web server, with or without TLS. Its calls block the calling thread. An operation that
// takes longer than `timeoutMS` raises TimeoutException; other failures raise SocketException. Reading goes
// through a buffer, so reading single bytes is cheap.
class HttpConnection : public IO::SequentialStream {
public:
    // `bufferSize` is the least size of the operating system's buffers, in bytes.
    HttpConnection(std::int32_t timeoutMS, std::int32_t bufferSize);
    ~HttpConnection() override;

    // Connects to the first end point that can be reached. From then on another thread may dispose the
    // connection, which ends every wait.
    void Connect(const std::vector<Net::IPEndPoint>& endPoints) { client_.Connect(endPoints); }

    // Switches the connection to TLS. The server has to prove that it is `host`.
    void StartTls(const std::string& host, const HttpRequest& request);

    Net::AddressFamily Family() const { return Net::FamilyOf(client_.RemoteAddress()->address()); }

    std::size_t Read(std::span<std::uint8_t> buffer) override;
    int ReadByte() override;
    void Write(std::span<const std::uint8_t> data) override;

protected:
    void Disposing() override { client_.Close(); }

private:
    struct Tls;

    std::size_t Receive(std::span<std::uint8_t> buffer);

    Net::TcpClient client_;
    std::unique_ptr<Tls> tls_;

    std::vector<std::uint8_t> buffer_;
    std::span<const std::uint8_t> received_;  // the part of the buffer that has not been read
};

}  // namespace Varnis::Http
