#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <future>
#include <gtest/gtest.h>

#include "framework/core/threading/TaskExt.h"
#include "framework/core/util/Utf16.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/io/files/StreamReads.h"
#include "framework/net/http/EngineWebClient.h"
#include "framework/net/http/ResourceHttpClient.h"
#include "framework/net/http/WWWDownloaderStream.h"
#include "framework/net/http/WebClient.h"
#include "framework/net/http/server/CertificateAuthority.h"
#include "framework/net/http/server/HttpServer.h"
#include "platform/engine/Application.h"
#include "platform/engine/WebRequest.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/net/wire/TestServer.h"

using namespace Varnis;
using namespace Varnis::Http;

namespace {

std::string TextOf(const std::vector<std::uint8_t>& bytes) {
    return std::string(AsText(bytes));
}

const CertificateAuthority& TrustedAuthority() {
    static const CertificateAuthority authority;
    static const bool isTrusted = (TrustAuthority(authority.Certificate()), true);
    EXPECT_TRUE(isTrusted);
    return authority;
}

}  // namespace

// Has a server that runs on its own thread.
class WebClientThreads : public testing::Test {
protected:
    WebClientThreads() {
        folder_.Write("hello.txt", "hello, 世界");
        while (large_.size() < 500'000) large_ += std::to_string(large_.size()) + "\n";
        folder_.Write("large.bin", large_);
    }

    Url At(std::string_view path) const { return Url(server_.AddressOf(path)); }

    HttpServer::Settings WithTls(const CertificateAuthority& authority, const std::string& host) const {
        return {.Folder = folder_.Path(), .Tls = authority.Issue({host})};
    }

    TempFolder folder_;
    std::string large_;
    // The last request. The server stores it before it answers.
    HttpServer::Request last_;
    HttpServer server_{{.Folder = folder_.Path(),
                        .OnRequest = [this](const HttpServer::Request& request) { last_ = request; }}};
};

TEST_F(WebClientThreads, SendsItsHeadToTheLetter) {
    WebClient client(At("/hello.txt?a=我&b"));
    client.Request.Params.Put("Range", "bytes=7-");
    client.Request.Params.Put("X-Other", "1");
    const Ref<IO::Stream> body = client.Connect();
    ASSERT_TRUE(body);
    EXPECT_EQ(client.Response->StatusCode(), 206);
    EXPECT_EQ(client.Response->ContentLength, 6);
    EXPECT_EQ(TextOf(client.Response->ReadContentToEnd()), "世界");
    EXPECT_EQ(last_.Head,
              "GET /hello.txt?a=%E6%88%91&b HTTP/1.1\r\n"
              "Accept: text/html, image/gif, image/jpeg, *; q=.2, */*; q=.2\r\n"
              "Referer: \r\n"
              "Accept-Language: zh-CN\r\n"
              "Accept-Encoding: identity\r\n"
              "User-Agent: Mozilla/5.0 (Windows NT 6.1; WOW64) AppleWebKit/537.36 (KHTML, like Gecko) "
              "Chrome/39.0.2171.95 Safari/537.36\r\n"
              "Host: 127.0.0.1:" +
                  std::to_string(server_.Port()) +
                  "\r\n"
                  "Connection: keep-alive\r\n"
                  "Cache-Control: no-cache\r\n"
                  "Range: bytes=7-\r\n"
                  "X-Other: 1\r\n"
                  "\r\n");

    EXPECT_EQ(WebClient::Post(At("/hello.txt?a=我&b")), "hello, 世界");
    EXPECT_EQ(last_.Head,
              "POST /hello.txt HTTP/1.1\r\n"
              "Host: 127.0.0.1:" +
                  std::to_string(server_.Port()) +
                  "\r\n"
                  "Referer: " +
                  At("/hello.txt?a=我&b").ToString() +
                  "\r\n"
                  "Content-Length: 13\r\n"
                  "Content-Type: application/x-www-form-urlencoded\r\n"
                  "User-Agent: Mozilla/5.0 (Windows NT 6.1; WOW64) AppleWebKit/537.36 (KHTML, like Gecko) "
                  "Chrome/39.0.2171.95 Safari/537.36\r\n"
                  "Connection: keep-alive\r\n"
                  "Cache-Control: no-cache\r\n"
                  "Accept: text/html, image/gif, image/jpeg, *; q=.2, */*; q=.2\r\n"
                  "\r\n");
    EXPECT_EQ(last_.Body, "a=%E6%88%91&b");

    // A value must not add lines to the head.
    client.Request.Params.Put("X-Other", "1\r\nHost: other");
    EXPECT_FALSE(client.Connect());
    EXPECT_TRUE(client.Error);
}

TEST_F(WebClientThreads, ReadsWholeBodies) {
    server_.SetAnswer("/hello.txt", {.IsChunked = true, .BytesPerSecond = 200});
    EXPECT_EQ(WebClient::DownloadString(At("/hello.txt")), "hello, 世界");
    EXPECT_EQ(
        WebClient::DownloadString(At("/hello.txt"), [](auto bytes) { return std::to_string(bytes.size()); }),
        "13");
    EXPECT_EQ(TextOf(WebClient::Get(At("/large.bin"))), large_);
    server_.SetAnswer("/large.bin", {.IsChunked = true});
    EXPECT_EQ(TextOf(WebClient::Get(At("/large.bin"))), large_);

    WebClient client(At("/missing"));
    EXPECT_TRUE(client.Connect());
    EXPECT_EQ(client.Response->StatusCode(), 404);
    EXPECT_FALSE(client.Exist());
    EXPECT_FALSE(WebClient::Exist(At("/%2E%2e/hello.txt")));
    EXPECT_TRUE(WebClient::Exist(At("/hello.txt")));
}

TEST_F(WebClientThreads, CutAndWrongBodiesFail) {
    server_.SetAnswer("/cut", {.Raw = "HTTP/1.1 200 OK\r\nContent-Le"});
    server_.SetAnswer("/closed", {.Raw = ""});
    for (const char* path : {"/cut", "/closed"})
        EXPECT_EQ(ErrorOf([&] { WebClient::DownloadString(At(path)); }), "EOF of stream") << path;

    for (const bool isChunked : {false, true}) {
        server_.SetAnswer("/large.bin", {.IsChunked = isChunked, .CutAfter = std::ssize(large_)});
        EXPECT_EQ(ErrorOf([&] { WebClient::Get(At("/large.bin")); }),
                  isChunked ? "EOF of stream" : "no error");
        server_.SetAnswer("/large.bin", {.IsChunked = isChunked, .CutAfter = 300'000});
        EXPECT_EQ(ErrorOf([&] { WebClient::Get(At("/large.bin")); }), "EOF of stream");
    }
    server_.SetAnswer("/hello.txt", {.LengthError = 1});
    EXPECT_EQ(ErrorOf([&] { WebClient::Get(At("/hello.txt")); }), "EOF of stream");
    server_.SetAnswer("/hello.txt", {.LengthError = -8});
    EXPECT_EQ(WebClient::DownloadString(At("/hello.txt")), "hello");
}

TEST_F(WebClientThreads, FollowsRedirects) {
    const HttpServer other({.Folder = folder_.Path()});
    server_.SetAnswer("/moved", {.Redirect = other.AddressOf("/hello.txt")});
    EXPECT_EQ(WebClient::DownloadString(At("/moved")), "hello, 世界");

    // An answer with any status can redirect.
    server_.SetAnswer("/200",
                      {.Raw = "HTTP/1.1 200 OK\r\nLocation: " + other.AddressOf("/hello.txt") + "\r\n\r\n"});
    EXPECT_EQ(WebClient::DownloadString(At("/200")), "hello, 世界");

    server_.SetAnswer("/20", {.Redirect = server_.AddressOf("/20")});
    EXPECT_EQ(ErrorOf([&] { WebClient::Get(At("/20")); }), "The server redirects without end.");
    server_.SetAnswer("/relative", {.Redirect = "/hello.txt"});
    EXPECT_EQ(WebClient::DownloadString(At("/relative")), "hello, 世界");

    // After a POST, the redirected request is a GET.
    EXPECT_EQ(WebClient::Post(At("/relative?a=b")), "hello, 世界");
    EXPECT_EQ(last_.Method(), "GET");
}

TEST_F(WebClientThreads, StaysWithIPv6) {
    std::unique_ptr<HttpServer> first;
    try {
        first = std::make_unique<HttpServer>(HttpServer::Settings{
            .Folder = folder_.Path(), .Address = "::1", .OnRequest = [this](const auto& request) {
                last_ = request;
            }});
    } catch (const Exception&) {
        GTEST_SKIP() << "This machine has no IPv6.";
    }
    EXPECT_TRUE(WebClient::Exist(Url(first->AddressOf("/hello.txt"))));
    EXPECT_NE(last_.Head.find("\r\nHost: [::1]:"), std::string::npos);
    first->SetAnswer("/moved", {.Redirect = server_.AddressOf("/hello.txt")});
    EXPECT_EQ(WebClient::DownloadString(Url(first->AddressOf("/moved"))), "hello, 世界");
}

TEST_F(WebClientThreads, WaitsNoLongerThanItsTimeout) {
    // Accepts connections, but never answers.
    asio::io_context context;
    asio::ip::tcp::acceptor silent(context, {asio::ip::address_v4::loopback(), 0});
    const std::uint16_t port = silent.local_endpoint().port();
    const std::string place = "127.0.0.1:" + std::to_string(port);
    for (const std::string scheme : {"http://", "https://", "http://"}) {
        WebClient client(Url(scheme + place));
        client.TimeoutMS = 50;
        EXPECT_FALSE(client.Connect());
        EXPECT_THROW(std::rethrow_exception(client.Error), TimeoutException) << scheme;
        // With so short a queue, the third client cannot even connect.
        silent.listen(0);
    }

    server_.SetAnswer("/large.bin", {.BytesPerSecond = 1});
    WebClient client(At("/large.bin"));
    client.TimeoutMS = 500;
    const Ref<IO::Stream> body = client.Connect();
    ASSERT_TRUE(body);
    EXPECT_THROW(body->ReadByte(), TimeoutException);

    silent.close();
    const WireClient::ClosedServer closed(port);
    EXPECT_EQ(ErrorOf([&] { WebClient::Get(Url("http://" + place)); }), "Connection refused");
    EXPECT_EQ(ErrorOf([&] { WebClient::Get(Url("ftp://" + place)); }), "url must start with HTTP or HTTPS.");
}

TEST_F(WebClientThreads, ChecksCertificates) {
    const HttpServer secure(WithTls(TrustedAuthority(), "127.0.0.1"));
    const Url url(secure.AddressOf("/large.bin"));
    EXPECT_EQ(TextOf(WebClient::Get(url)), large_);

    const HttpServer otherHost(WithTls(TrustedAuthority(), "127.0.0.2"));
    const HttpServer otherAuthority(WithTls(CertificateAuthority(), "127.0.0.1"));
    for (const HttpServer* server : {&otherHost, &otherAuthority}) {
        WebClient client(Url(server->AddressOf("/hello.txt")));
        EXPECT_FALSE(client.Connect());
        EXPECT_NE(ErrorOf([&] { std::rethrow_exception(client.Error); }).find("certificate verify failed"),
                  std::string::npos);
    }

    // The host has to be named in the certificate, be it a name or an address.
    const HttpServer named(WithTls(TrustedAuthority(), "localhost"));
    const std::string port = std::to_string(named.Port());
    EXPECT_TRUE(WebClient::Exist(Url("https://localhost:" + port + "/hello.txt")));
    EXPECT_FALSE(WebClient::Exist(Url("https://127.0.0.1:" + port + "/hello.txt")));

    // The callback gets the certificate, and can refuse one that is valid.
    WebClient strict(url);
    std::size_t size = 0;
    strict.Request.OnRemoteCertificateValidation = [&](std::span<const std::uint8_t> certificate,
                                                       std::string_view error) {
        size = error.empty() ? certificate.size() : 0;
        return false;
    };
    EXPECT_FALSE(strict.Connect());
    EXPECT_GT(size, 100u);
}

TEST_F(WebClientThreads, ShowsWhoItIs) {
    const CertificateAuthority clients;
    HttpServer::Settings settings = WithTls(TrustedAuthority(), "127.0.0.1");
    settings.ClientAuthority = clients.Certificate();
    const HttpServer server(std::move(settings));
    WebClient client(Url(server.AddressOf("/hello.txt")));
    EXPECT_FALSE(client.Exist());
    client.Request.Certificates = {clients.Issue({"client"}), CertificateAuthority().Issue({"client"})};
    for (const SslProtocols protocol :
         {SslProtocols::Tls12, SslProtocols::Tls13, SslProtocols::Tls12AndLater}) {
        client.Request.SslProtocol = protocol;
        EXPECT_TRUE(client.Exist());
    }
    client.Request.OnLocalCertificateValidation = [](std::string_view host, const auto& certificates) {
        return host == "127.0.0.1" ? &certificates[1] : &certificates[0];
    };
    EXPECT_FALSE(client.Exist());
}

TEST_F(WebClientThreads, SurvivesAServerThatHangsUp) {
    for (const bool isSecure : {false, true}) {
        HttpServer::Settings settings = isSecure ? WithTls(TrustedAuthority(), "127.0.0.1")
                                                 : HttpServer::Settings{.Folder = folder_.Path()};
        std::vector<std::size_t> sizes;
        settings.OnRequest = [&](const HttpServer::Request& request) {
            sizes.push_back(request.Body.size());
        };
        HttpServer server(std::move(settings));
        WebClient client(Url(server.AddressOf("/hello.txt")));
        client.Request.Method = HttpRequest::METHOD_POST;
        // The server does not accept so much, and closes the connection.
        client.Request.Content.emplace(20'000'000);
        EXPECT_FALSE(client.Connect());
        EXPECT_TRUE(client.Error);
        client.Request.Content.emplace(3);
        EXPECT_TRUE(client.Exist());
        // An incomplete request is not reported.
        EXPECT_EQ(sizes, std::vector<std::size_t>{3});
    }
}

TEST_F(WebClientThreads, AnswersInTheBackground) {
    std::promise<Text> posted;
    WebClient::PostAsync(At("/hello.txt"), [&](const Text& answer) { posted.set_value(answer); });
    EXPECT_EQ(posted.get_future().get(), "hello, 世界");

    for (const bool isCut : {false, true}) {
        server_.SetAnswer("/hello.txt", {.CutAfter = isCut ? 5 : 13});
        std::promise<bool> hasBody;
        WebClient::GetAsync(At("/hello.txt"), [&](const auto& body) { hasBody.set_value(body.has_value()); });
        EXPECT_EQ(hasBody.get_future().get(), !isCut);
    }

    const auto client = MakeRef<WebClient>(At("/large.bin"));
    const Ref<IO::Stream> body = TaskExt::WaitForResult(client->ConnectAsync());
    EXPECT_EQ(body->ReadByte(), '0');
    client->Dispose();
    EXPECT_THROW(while (body->ReadByte() >= 0), Exception);
}

TEST_F(WebClientThreads, StreamsWhileItDownloads) {
    const auto stream = WWWDownloaderStream::CreateDownlader(At("/large.bin"), false, 100'000, 10'000);
    EXPECT_EQ(stream->Response()->ContentLength, std::ssize(large_));
    stream->Start();
    EXPECT_EQ(TextOf(IO::IOUtil::ReadToEnd(*stream)), large_);
    EXPECT_FALSE(stream->Error());

    server_.SetAnswer("/none", {.Raw = ""});
    const auto failing = WWWDownloaderStream::CreateDownlader(At("/none"), false, 100, 10);
    EXPECT_TRUE(failing->WWWError());
    failing->Start();
    EXPECT_EQ(failing->ReadByte(), -1);
    EXPECT_TRUE(failing->Error());
}

TEST_F(WebClientThreads, ServesResources) {
    IO::DefaultResourceLoader::SetHttp(MakeRef<ResourceHttpClient>());
    IO::DefaultResourceLoader loader;
    const std::string url = server_.AddressOf("/hello.txt");
    EXPECT_EQ(TextOf(loader.LoadData(url).value()), "hello, 世界");
    EXPECT_EQ(IO::IOUtil::ReadAllText(*loader.OpenStream(url)), "hello, 世界");
    EXPECT_EQ(IO::IOUtil::ReadAllText(*TaskExt::WaitForResult(loader.OpenStreamAsync(url))), "hello, 世界");
    EXPECT_TRUE(loader.TryExistWithHttp(url));
    for (const std::string& missing : {server_.AddressOf("/missing"), std::string("http://a b/")}) {
        EXPECT_FALSE(loader.LoadData(missing));
        EXPECT_FALSE(TaskExt::WaitForResult(loader.OpenStreamAsync(missing)));
        EXPECT_FALSE(loader.TryExistWithHttp(missing));
    }
    IO::DefaultResourceLoader::SetHttp(nullptr);
}

TEST_F(WebClientThreads, ServesTheRequestsOfTheEngine) {
    const Engine::Application application({.webClient = std::make_shared<EngineWebClient>()});
    server_.SetAnswer("/cut.bin", {.CutAfter = 1000});
    folder_.Write("cut.bin", large_);
    const struct {
        std::string path;
        int code;
        std::string body;
    } cases[] = {{"/large.bin", 200, large_}, {"/missing", 404, ""}, {"/cut.bin", 0, ""}};
    for (const auto& test : cases) {
        const auto request = Engine::WebRequest::Get(server_.AddressOf(test.path));
        while (!request->IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(request->ResponseCode(), test.code) << request->Error();
        EXPECT_EQ(request->Error().empty(), test.code == 200);
        if (test.code == 200) EXPECT_TRUE(request->Text() == test.body);
    }
}
