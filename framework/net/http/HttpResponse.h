#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/io/IHttpClient.h"
#include "framework/io/Properties.h"

namespace Varnis::Http {

// What a server answered: the head, and the body as a stream. Answers that only announce another one, such as
// "100 Continue", are skipped.
class HttpResponse : public IO::IHttpResponse {
public:
    // Reads the head from the connection, which then holds the body. EOFException when it ends before,
    // InvalidDataException for a head of more than 1 MiB or without a status, FormatException for a length
    // that is none.
    explicit HttpResponse(Ref<IO::Stream> connection);

    Properties Params;   // every line of the head, by name
    std::string Status;  // "HTTP/1.1 200 OK"
    std::string ContentType;
    std::int64_t ContentLength = 0;  // 0 also when none was given
    std::string Location;
    bool IsGzip = false;  // the body then comes as it is, for an IO::GZipStream
    bool IsChunk = false;

    // 0 when the status has none.
    std::int32_t StatusCode() const override;

    // Closes the connection when it is disposed. See BodyStreams.h.
    Ref<IO::Stream> InputStream() override { return input_; }
    // What the stream still holds, in an array that grows with the bytes that arrive. InvalidDataException
    // for more than 16 MiB: whoever expects so much reads the stream.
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
