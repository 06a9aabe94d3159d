#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/base/Exceptions.h"
#include "framework/net/http/WebClient.h"

using namespace Varnis;
using namespace Varnis::Http;

// Without the stop, the time limit would end the wait only after half a minute.
TEST(WebClientStopThreads, EndsEveryWaitForASilentServer) {
    asio::io_context context;
    asio::ip::tcp::acceptor acceptor(context, {asio::ip::address_v4::loopback(), 0});
    const std::string port = std::to_string(acceptor.local_endpoint().port());
    const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\n";
    struct Case {
        std::string Address;
        std::string Sent;
    };
    for (const auto& [address, sent] : {Case{"http://127.0.0.1:", ""}, Case{"http://127.0.0.1:", head},
                                        Case{"http://localhost:", ""}, Case{"https://127.0.0.1:", ""}}) {
        const auto client = MakeRef<WebClient>(Url(address + port));
        std::thread reader([&] {
            if (const Ref<IO::Stream> body = client->Connect()) EXPECT_THROW(body->ReadByte(), IOException);
        });
        asio::ip::tcp::socket connection = acceptor.accept();
        asio::write(connection, asio::buffer(sent));
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        const auto start = std::chrono::steady_clock::now();
        client->Stop();
        reader.join();
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << address << sent;
        client->Connect();
        EXPECT_THROW(std::rethrow_exception(client->Error), OperationCanceledException);
    }
}
