#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/io/IHttpClient.h"
#include "framework/io/Properties.h"

namespace Varnis::Http {

// The answer of a web server: the head, and the body as a stream. Interim answers, such as "100 Continue",
// are skipped.
class HttpResponse : public IO::IHttpResponse {
public:
    // Reads the head; the body is read from the connection later. Raises EOFException if the connection ends
    // within the head, InvalidDataException if the head is longer than 1 MiB or has no status, and
    // FormatException if the length is no number or negative.
    explicit HttpResponse(Ref<IO::Stream> connection);

    Properties Params;   // every line of the head, by name
    std::string Status;  // "HTTP/1.1 200 OK"
    std::string ContentType;
    std::int64_t ContentLength = 0;  // 0 also if the server gave none
    std::string Location;
    bool IsGzip = false;  // InputStream is still packed then; read it through an IO::GZipStream
    bool IsChunk = false;

    // 0 if there is no number in the status line.
    std::int32_t StatusCode() const override;

    // The body, see BodyStreams.h. Disposing it closes the connection.
    Ref<IO::Stream> InputStream() override { return input_; }
    // Reads the rest of the body. Raises InvalidDataException if that is more than 16 MiB; read larger bodies
    // from the stream.
    std::vector<std::uint8_t> ReadContentToEnd() override;

    // The head as text.
    std::string ToString() const;

private:
    void ReadHead(IO::Stream& input);
    bool IsInterim() const;
    Ref<IO::Stream> BodyOf(Ref<IO::Stream> connection) const;
    void TakeValue(std::string_view line);

    bool hasLength_ = false;
    Ref<IO::Stream> input_;
};

}  // namespace Varnis::Http
