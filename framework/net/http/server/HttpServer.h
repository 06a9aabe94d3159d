#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/net/http/Certificates.h"

namespace Varnis::Http {

// Serves the files of a folder, for tests and for people who try out downloads:
//
//     HttpServer server({.Folder = "data"});
//     WebClient::Get(Url(server.AddressOf("/worlds/island.bin")));
//
// It knows ranges and keeps connections open. For single paths it answers the way that bad servers and bad
// networks do:
//
//     server.SetAnswer("/worlds/island.bin", {.IsChunked = true, .CutAfter = 1000});
//
// The server runs on a thread of its own, from the constructor to the destructor, which cuts all connections.
// Any thread may call it.
class HttpServer {
public:
    // As it came in. One with more than 1 MiB of head or body ends the connection.
    struct Request {
        std::string Head;  // with the empty line at its end
        std::string Body;

        std::string_view Method() const;
        std::string_view Target() const;  // path and query, escaped
    };

    struct Settings {
        std::filesystem::path Folder;
        // Only this machine reaches the usual one.
        std::string Address = "127.0.0.1";
        std::uint16_t Port = 0;  // 0 takes any that is free
        // With a certificate the server speaks TLS, and nothing else. See CertificateAuthority.
        std::optional<CertificateWithKey> Tls;
        // Then also clients have to show a certificate, from the authority with this one.
        std::string ClientAuthority;
        // Called on the server's thread, before the answer.
        std::function<void(const Request&)> OnRequest;
    };

    // What differs from the usual answer to a path.
    struct Answer {
        std::string Redirect;                  // sends the client to this address
        bool IsChunked = false;                // sends chunks, without the length of the whole
        std::int64_t LengthError = 0;          // announces so many bytes more, or less, than there are
        std::optional<std::int64_t> CutAfter;  // closes the connection after so many bytes of the body
        std::int64_t BytesPerSecond = 0;       // of the body; 0 is as fast as it goes
        std::optional<std::string> Raw;  // sends these bytes and nothing else, and closes the connection
    };

    // Takes connections when it returns. A port that is taken raises SocketException.
    explicit HttpServer(Settings settings);
    ~HttpServer();

    std::uint16_t Port() const noexcept;
    // "http://127.0.0.1:40000/a.bin" for "/a.bin".
    std::string AddressOf(std::string_view path) const;

    // From the next request on. The path is that of the address, without escapes.
    void SetAnswer(const std::string& path, Answer answer);

private:
    class Service;
    const std::unique_ptr<Service> service_;
};

}  // namespace Varnis::Http
