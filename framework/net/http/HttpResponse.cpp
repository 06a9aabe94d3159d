#include "framework/net/http/HttpResponse.h"

#include <array>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/TextOrder.h"
#include "framework/net/http/BodyStreams.h"
#include "framework/net/http/HttpLines.h"
#include "framework/net/http/WebClient.h"

namespace Varnis::Http {

namespace {

constexpr std::size_t kMaxHead = 1 << 20;
constexpr std::size_t kMaxContent = 16 << 20;

}  // namespace

HttpResponse::HttpResponse(Ref<IO::Stream> connection) {
    ReadHead(*connection);
    input_ = BodyOf(std::move(connection));
}

void HttpResponse::ReadHead(IO::Stream& input) {
    std::size_t size = 0;
    while (true) {
        const std::string line = ReadWholeLine(input);
        size += line.size() + 2;
        if (size > kMaxHead) throw InvalidDataException("The head of an HTTP response is too long.");
        if (line.empty()) {
            if (!IsInterim()) break;
            Status.clear();
        } else if (Status.empty() && StartsWithIgnoreCase(line, "HTTP")) {
            Status = line;
        } else if (!IsInterim()) {
            Params.TryParseLine(line, PropertiesFormat::HTTP());
            TakeValue(line);
        }
    }
    if (Status.empty()) throw InvalidDataException("The answer has no HTTP status.");
}

bool HttpResponse::IsInterim() const {
    const std::int32_t code = StatusCode();
    // After status 101 the connection speaks another protocol.
    return code >= 100 && code < 200 && code != 101;
}

Ref<IO::Stream> HttpResponse::BodyOf(Ref<IO::Stream> connection) const {
    const std::int32_t code = StatusCode();
    // Answers with these codes have no body, even if their heads give a length.
    if (code == 204 || code == 304) return MakeRef<ResponseInputStream>(std::move(connection), 0);
    if (IsChunk) return MakeRef<ChunkInputStream>(std::move(connection));
    if (hasLength_) return MakeRef<ResponseInputStream>(std::move(connection), ContentLength);
    return MakeRef<RestInputStream>(std::move(connection));
}

void HttpResponse::TakeValue(std::string_view line) {
    Text value;
    if (WebClient::TryGetResponseValue(line, "Content-Length", value)) {
        ContentLength = ParseNumber<std::int64_t>(value);
        if (ContentLength < 0) throw FormatException("The length of an HTTP response is negative.");
        hasLength_ = true;
    } else if (WebClient::TryGetResponseValue(line, "Content-Type", value)) {
        ContentType = value.Str();
    } else if (WebClient::TryGetResponseValue(line, "Location", value)) {
        Location = value.Str();
    } else if (WebClient::TryGetResponseValue(line, "Content-Encoding", value)) {
        IsGzip = ToLower(value).find("gzip") != std::string::npos;
    } else if (WebClient::TryGetResponseValue(line, "Transfer-Encoding", value)) {
        IsChunk = ToLower(value).find("chunked") != std::string::npos;
    }
}

std::int32_t HttpResponse::StatusCode() const {
    const std::size_t code = Status.find(' ');
    std::int32_t number = 0;
    if (code != std::string::npos) TryParseNumber(std::string_view(Status).substr(code + 1, 3), number);
    return number;
}

std::vector<std::uint8_t> HttpResponse::ReadContentToEnd() {
    std::vector<std::uint8_t> content;
    std::array<std::uint8_t, 32 * 1024> part;
    while (const std::size_t count = input_->Read(part)) {
        if (content.size() + count > kMaxContent)
            throw InvalidDataException("The body of an HTTP response is too long.");
        content.insert(content.end(), part.begin(), part.begin() + count);
    }
    return content;
}

std::string HttpResponse::ToString() const {
    std::string text = Status + std::string(WebClient::LINE_BREAK);
    for (const auto& [name, value] : Params)
        text += name.Str() + " : " + value.Str() + std::string(WebClient::LINE_BREAK);
    return text;
}

}  // namespace Varnis::Http
