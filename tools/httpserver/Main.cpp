#include <fstream>
#include <iostream>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <unistd.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "framework/net/http/server/CertificateAuthority.h"
#include "framework/net/http/server/HttpServer.h"

using namespace Varnis;
using Http::HttpServer;

namespace {

constexpr std::string_view Usage =
    R"(httpserver FOLDER [OPTION...]    serves the files of a folder until it is stopped, and names each request

    --port NUMBER            8080 otherwise
    --address IP             127.0.0.1 otherwise, which only this machine reaches
    --tls FILE               speaks HTTPS; FILE gets the certificate that clients have to trust: SSL_CERT_FILE=FILE
                             for programs of this project, --cacert FILE for curl

    --redirect PATH URL      sends clients elsewhere
    --chunked PATH           sends chunks, without a length
    --length PATH NUMBER     announces so many bytes too many, or too few if it is negative
    --cut PATH NUMBER        hangs up after so many bytes
    --slow PATH NUMBER       sends so many bytes a second
)";

class Arguments {
public:
    explicit Arguments(std::span<char* const> arguments) : left_(arguments) {}

    bool IsEmpty() const { return left_.empty(); }
    std::string Next() {
        if (left_.empty()) throw ArgumentException("The last option lacks a value.");
        const std::string next = left_.front();
        left_ = left_.subspan(1);
        return next;
    }
    template <class T>
    T NextNumber() {
        const std::string text = Next();
        T number{};
        if (!TryParseNumber(text, number)) throw ArgumentException(text + " is no fitting number.");
        return number;
    }

private:
    std::span<char* const> left_;
};

struct Order {
    HttpServer::Settings Settings;
    std::map<std::string, HttpServer::Answer> Answers;
    std::string AuthorityFile;
};

Order ReadOrder(Arguments arguments) {
    Order order;
    order.Settings.Folder = arguments.Next();
    order.Settings.Port = 8080;
    if (!std::filesystem::is_directory(order.Settings.Folder))
        throw ArgumentException("There is no folder " + order.Settings.Folder.string() + ".");
    while (!arguments.IsEmpty()) {
        const std::string option = arguments.Next();
        if (option == "--port") {
            order.Settings.Port = arguments.NextNumber<std::uint16_t>();
        } else if (option == "--address") {
            order.Settings.Address = arguments.Next();
        } else if (option == "--tls") {
            order.AuthorityFile = arguments.Next();
        } else if (option == "--redirect") {
            HttpServer::Answer& answer = order.Answers[arguments.Next()];
            answer.Redirect = arguments.Next();
        } else if (option == "--chunked") {
            order.Answers[arguments.Next()].IsChunked = true;
        } else if (option == "--length") {
            HttpServer::Answer& answer = order.Answers[arguments.Next()];
            answer.LengthError = arguments.NextNumber<std::int64_t>();
        } else if (option == "--cut") {
            HttpServer::Answer& answer = order.Answers[arguments.Next()];
            answer.CutAfter = arguments.NextNumber<std::int64_t>();
        } else if (option == "--slow") {
            HttpServer::Answer& answer = order.Answers[arguments.Next()];
            answer.BytesPerSecond = arguments.NextNumber<std::int64_t>();
        } else {
            throw ArgumentException("There is no option " + option + ".");
        }
    }
    return order;
}

void Serve(Order order) {
    if (!order.AuthorityFile.empty()) {
        const Http::CertificateAuthority authority;
        order.Settings.Tls = authority.Issue({"localhost", "127.0.0.1", order.Settings.Address});
        std::ofstream file(order.AuthorityFile);
        file << authority.Certificate();
        if (!file.flush()) throw IOException(order.AuthorityFile + " cannot be written.");
    }
    order.Settings.OnRequest = [](const HttpServer::Request& request) {
        std::cout << request.Method() << ' ' << request.Target() << std::endl;
    };
    HttpServer server(std::move(order.Settings));
    for (const auto& [path, answer] : order.Answers) server.SetAnswer(path, answer);
    std::cout << "Serving at " << server.AddressOf("/") << std::endl;
    while (true) pause();
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    Exception::SetStackDepth(0);
    if (argc == 1) {
        std::cerr << Usage;
        return 2;
    }
    try {
        Serve(ReadOrder(Arguments(std::span(argv, static_cast<std::size_t>(argc)).subspan(1))));
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
