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
// It supports ranges and keeps connections open. For single paths it can answer as bad servers and bad
// networks do:
//
//     server.SetAnswer("/worlds/island.bin", {.IsChunked = true, .CutAfter = 1000});
//
// The server runs on a thread of its own, from the constructor to the destructor, which cuts all connections.
// Any thread may call it.
class HttpServer {
public:
    // A request as it came in. A head or a body of more than 1 MiB closes the connection.
    struct Request {
        std::string Head;  // ends with the empty line
        std::string Body;

        std::string_view Method() const;
        std::string_view Target() const;  // path and query, still escaped
    };

    struct Settings {
        std::filesystem::path Folder;
        // The default can only be reached from this machine.
        std::string Address = "127.0.0.1";
        std::uint16_t Port = 0;  // 0 takes any free port
        // With a certificate the server speaks TLS only. See CertificateAuthority.
        std::optional<CertificateWithKey> Tls;
        // If set, clients have to show a certificate too, issued by the authority with this certificate.
        std::string ClientAuthority;
        // Called on the server's thread, before the answer.
        std::function<void(const Request&)> OnRequest;
        // Makes the body of every answer, in the place of the files. Called on the server's thread.
        std::function<std::string(const Request&)> Respond;
    };

    // How the answer to a path differs from the usual one.
    struct Answer {
        std::string Redirect;                  // sends the client to this address
        bool IsChunked = false;                // sends the body in chunks, and not its length
        std::int64_t LengthError = 0;          // is added to the length that the head announces
        std::optional<std::int64_t> CutAfter;  // closes the connection after so many bytes of the body
        std::int64_t BytesPerSecond = 0;       // of the body; 0 sends it as fast as possible
        std::optional<std::string> Raw;  // sends these bytes and nothing else, and closes the connection
    };

    // Takes connections once it returns. Raises SocketException if the port is in use.
    explicit HttpServer(Settings settings);
    ~HttpServer();

    std::uint16_t Port() const noexcept;
    // "http://127.0.0.1:40000/a.bin" for "/a.bin".
    std::string AddressOf(std::string_view path) const;

    // Applies from the next request on. The path has no escapes and no query.
    void SetAnswer(const std::string& path, Answer answer);

private:
    class Service;
    const std::unique_ptr<Service> service_;
};

}  // namespace Varnis::Http
