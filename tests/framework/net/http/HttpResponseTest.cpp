/*
 * Feeds raw HTTP answers to HttpResponse through a stream that delivers a few bytes at a time, so
 * that lines, chunk sizes and bodies arrive in pieces. The constructor reads the head, and the
 * body is read afterwards through ReadContentToEnd or InputStream. The tests cover the fields
 * taken from the head, where a body ends, which answers are skipped and which message each broken
 * answer gives.
 */
#include <gtest/gtest.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Utf16.h"
#include "framework/net/http/HttpResponse.h"
#include "framework/net/http/WebClient.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/io/stream/SlowStream.h"

using namespace Varnis;
using Http::HttpResponse;
using Http::WebClient;

namespace {

// A stream that returns a few bytes at a time.
Ref<IO::Stream> Arriving(std::string_view bytes) {
    return MakeRef<SlowStream>(std::vector<std::uint8_t>(bytes.begin(), bytes.end()));
}

std::string BodyOf(std::string_view answer) {
    return std::string(AsText(HttpResponse(Arriving(answer)).ReadContentToEnd()));
}

std::string Repeat(std::string_view text, std::size_t count) {
    std::string all;
    for (std::size_t i = 0; i < count; ++i) all += text;
    return all;
}

}  // namespace

TEST(HttpResponse, ReadsTheHead) {
    // A header before the status line is kept, and names and values are matched in any case.
    // Spaces around a value are dropped, and so is a line without a colon. Time is split at its
    // first colon, so 12:30 stays whole. The two bytes of the last value are not ASCII and are
    // printed as two question marks.
    const HttpResponse response(Arriving(
        "Early: 1\r\nhttp/1.1 206 Partial Content\r\ncontent-length:  3 \r\nContent-Type: text/xml\r\n"
        "Content-Encoding: x-GZIP\r\nNo separator\r\nTime: 12:30\r\nX: \xC3\xA9\r\n\r\nabcdef"));
    EXPECT_EQ(response.Status, "http/1.1 206 Partial Content");
    EXPECT_EQ(response.StatusCode(), 206);
    EXPECT_EQ(response.ContentLength, 3);
    EXPECT_EQ(response.ContentType, "text/xml");
    EXPECT_TRUE(response.IsGzip);
    EXPECT_FALSE(response.IsChunk);
    EXPECT_EQ(response.Location, "");
    EXPECT_EQ(response.ToString(),
              "http/1.1 206 Partial Content\r\nEarly : 1\r\ncontent-length : 3\r\nContent-Type : text/xml\r\n"
              "Content-Encoding : x-GZIP\r\nTime : 12:30\r\nX : ??\r\n");
}

TEST(HttpResponse, ReadsBodies) {
    const std::string ok = "HTTP/1.1 200 OK\r\n";
    const std::string chunked = ok + "Transfer-Encoding: Chunked\r\nContent-Length: 2\r\n\r\n";
    // A body ends at its length, at the end of the stream or with the chunk of size 0. Chunks win
    // over Content-Length, which is 2 here although hello has 5 bytes. The answers 304 and 204
    // have no body whatever follows. Chunk sizes are hexadecimal, so 00A means 10 bytes, and the
    // line break in the next chunk is data.
    const struct {
        std::string answer;
        std::string_view body;
    } cases[] = {
        {ok + "Content-Length: 5\r\n\r\nhello, and the next answer", "hello"},
        {ok + "\r\nuntil the end", "until the end"},
        {"HTTP/1.1 304 Not Modified\r\nContent-Length: 5\r\n\r\n", ""},
        {"HTTP/1.1 204 No Content\r\n\r\nand the next answer", ""},
        {chunked + "5\r\nhello\r\n0\r\n\r\n", "hello"},
        {chunked + " 00A \r\n0123456789\r\n1\r\n\n\r\n0\r\nTrailer: 1", "0123456789\n"},
    };
    for (const auto& test : cases) EXPECT_EQ(BodyOf(test.answer), test.body) << test.answer;

    // The response is a temporary, so the body stream must work after the response is gone.
    const Ref<IO::Stream> body =
        HttpResponse(Arriving(chunked + "1\r\na\r\n0\r\n\r\n5\r\nmore!")).InputStream();
    EXPECT_EQ(body->ReadByte(), 'a');
    // After its end, a body returns nothing more, even if the connection has more bytes.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(body->ReadByte(), -1);
    EXPECT_THROW(body->WriteByte(1), NotSupportedException);
}

TEST(HttpResponse, SkipsAnswersThatOnlyAnnounceAnother) {
    HttpResponse response(
        Arriving("HTTP/1.1 100 Continue\r\n\r\n"
                 "HTTP/1.1 103 Early Hints\r\nLocation: /style.css\r\nContent-Length: 9\r\n\r\n"
                 "HTTP/1.1 200 OK\r\nServer: x\r\n\r\nhello"));
    EXPECT_EQ(response.ToString(), "HTTP/1.1 200 OK\r\nServer : x\r\n");
    // Nothing from the skipped heads may remain, such as the Location of the 103 answer.
    EXPECT_EQ(response.Location, "");
    EXPECT_EQ(AsText(response.ReadContentToEnd()), "hello");
    // After this answer the connection no longer uses HTTP, so no other answer is expected.
    EXPECT_EQ(HttpResponse(Arriving("HTTP/1.1 101 Switching Protocols\r\n\r\n")).StatusCode(), 101);
}

TEST(HttpResponse, RefusesWhatIsBrokenOrCutOff) {
    const std::string ok = "HTTP/1.1 200 OK\r\n";
    const std::string chunked = ok + "Transfer-Encoding: chunked\r\n\r\n";
    const std::string badChunk = "Maybe exists 'chunk-ext' field.";
    const std::string longLine = "A line of an HTTP response is too long.";
    // The largest signed 64-bit number is accepted as a length and fails when the data ends, while
    // one more overflows. The chunk size 8000000000000000 is 2 to the power of 63 and does not fit
    // either. The 70000 zeros still mean 0, but their line is too long. In the last case each line
    // is short enough, but 1100 lines of 1008 bytes make a head of 1108800 bytes.
    const struct {
        std::string answer;
        std::string failure;
    } cases[] = {
        {"", "EOF of stream"},
        {ok, "EOF of stream"},
        {"HTTP/1.1 100 Continue\r\n\r\n", "EOF of stream"},
        {ok + "Content-Length: 0\r\n", "EOF of stream"},
        {ok + "Content-Length: 5\r\n\r\nhell", "EOF of stream"},
        {ok + "Content-Length: 5 bytes\r\n\r\nhello", "Input was not in a correct format."},
        {ok + "Content-Length: -5\r\n\r\nhello", "The length of an HTTP response is negative."},
        {ok + "Content-Length: 9223372036854775807\r\n\r\nhello", "EOF of stream"},
        {ok + "Content-Length: 9223372036854775808\r\n\r\nhello",
         "Arithmetic operation resulted in an overflow."},
        {"SSH-2.0\r\n\r\n", "The answer has no HTTP status."},
        {chunked, "EOF of stream"},
        {chunked + "5\r\nhel", "EOF of stream"},
        {chunked + "5\r\nhello", "EOF of stream"},
        {chunked + "5\r\nhello\r\n", "EOF of stream"},
        {chunked + "5\r\nhello\r\n0", "EOF of stream"},
        {chunked + "5\r\nhello!\r\n0\r\n\r\n", "A chunk is longer than its size."},
        {chunked + "5;name=value\r\nhello\r\n0\r\n\r\n", badChunk},
        {chunked + "\r\n", badChunk},
        {chunked + "-5\r\nhello\r\n0\r\n\r\n", badChunk},
        {chunked + "8000000000000000\r\nhello\r\n0\r\n\r\n", badChunk},
        {"HTTP/1.1 200 " + Repeat("x", 70000), longLine},
        {chunked + Repeat("0", 70000), longLine},
        {ok + Repeat("Name: " + Repeat("x", 1000) + "\r\n", 1100),
         "The head of an HTTP response is too long."},
    };
    // Some answers have 70000 characters or more, so a failure prints just the first 200.
    for (const auto& test : cases)
        EXPECT_EQ(ErrorOf([&] { BodyOf(test.answer); }), test.failure) << test.answer.substr(0, 200);
}

TEST(HttpResponse, LinesEndWithBothCharacters) {
    const Ref<IO::Stream> lines = Arriving("one\ntwo\r\n\r\nthree");
    // A single line feed does not end a line and stays in the text.
    EXPECT_EQ(WebClient::ReadLine(*lines), "one\ntwo");
    EXPECT_EQ(WebClient::ReadLine(*lines), "");
    EXPECT_EQ(WebClient::ReadLine(*lines), "thr");
    // The end of the stream gives null, which tells it apart from the empty line above.
    EXPECT_EQ(WebClient::ReadLine(*lines), nullptr);
}
