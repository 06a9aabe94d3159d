/*
 * Writes a request as HTTP/1.1 text. Write picks the lines by method, and Head collects and checks
 * them; the stream gets nothing until the head is complete, so a refused line leaves no half
 * request behind. Methods other than GET, HEAD and POST write nothing.
 */
#include "framework/net/http/HttpRequest.h"

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Utf16.h"
#include "framework/net/http/WebClient.h"

namespace Varnis::Http {

namespace {

// Gathers the head in one string. End moves that string out, so each object serves for one
// request.
class Head {
public:
    // Raises ArgumentException for a line break, which would let the text add header lines of its own.
    void Line(std::string_view line) {
        if (line.find_first_of("\r\n") != std::string_view::npos)
            throw ArgumentException("A line of an HTTP request holds a line break.");
        text_ += line;
        text_ += WebClient::LINE_BREAK;
    }
    void Line(std::string_view name, std::string_view value) {
        // Joined first, so the check for line breaks covers the name as well as the value.
        Line(std::string(name) + ": " + std::string(value));
    }
    void Lines(const Properties& params) {
        for (const auto& [name, value] : params) Line(name, value);
    }
    std::string End() {
        // The empty line marks the end of the head for the server.
        Line("");
        return std::move(text_);
    }

private:
    std::string text_;
};

}  // namespace

HttpRequest::HttpRequest() : OnRemoteCertificateValidation(WebClient::ValidateServerCertificate) {}

void HttpRequest::Write(IO::Stream& output, const Url& url) const {
    Head head;
    if (Method == METHOD_GET || Method == METHOD_HEAD) {
        head.Line(Method + " " + url.Path() + url.Query() + " HTTP/1.1");
        head.Line("Accept", Accept);
        head.Line("Referer", Referer);
        head.Line("Accept-Language", AcceptLanguage);
        head.Line("Accept-Encoding", AcceptEncoding);
        head.Line("User-Agent", UserAgent);
        head.Line("Host", url.HostText());
        head.Line("Connection", Connection);
        head.Line("Cache-Control", CacheControl);
        head.Lines(Params);
        output.Write(BytesOf(head.End()));
    } else if (Method == METHOD_POST) {
        // Without Content, a POST sends the query as its body, minus the leading question mark:
        // "?a=1&b=2" becomes "a=1&b=2" with a Content-Length of 7. An empty query needs the 0,
        // since substr(1) would raise out_of_range.
        const std::string_view query = std::string_view(url.Query()).substr(url.Query().empty() ? 0 : 1);
        const std::string_view body = Content ? AsText(*Content) : query;
        head.Line(Method + " " + url.Path() + " HTTP/1.1");
        head.Line("Host", url.HostText());
        head.Line("Referer", Referer);
        head.Line("Content-Length", std::to_string(body.size()));
        head.Line("Content-Type", ContentType);
        head.Line("User-Agent", UserAgent);
        head.Line("Connection", Connection);
        head.Line("Cache-Control", CacheControl);
        head.Line("Accept", Accept);
        // Params follow the fixed lines and pass the same check.
        head.Lines(Params);
        output.Write(BytesOf(head.End()));
        output.Write(BytesOf(body));
    }
}

}  // namespace Varnis::Http
