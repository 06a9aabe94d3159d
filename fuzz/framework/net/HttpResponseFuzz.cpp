/*
 * Parses the input as an HTTP response and writes a new one from its status, location and body,
 * for CheckRewriting.
 */
#include "framework/core/stream/MemoryStream.h"
#include "framework/core/util/Utf16.h"
#include "framework/net/http/HttpResponse.h"
#include "framework/net/http/Url.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

// Rewrites a response in its simplest form: with a length, and without unimportant parts.
void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view bytes) {
        Http::HttpResponse response(MakeRef<IO::MemoryStream>(BytesOf(bytes)));
        const std::vector<std::uint8_t> body = response.ReadContentToEnd();
        std::string written = response.Status + "\r\n";
        // A relative location is resolved against a fixed folder, so the written one no longer
        // depends on where it is read.
        if (!response.Location.empty())
            written +=
                "Location: " + Http::Url("http://host/folder/").Follow(response.Location).ToString() + "\r\n";
        // The length is that of the body as it was read, whatever the input said about it.
        return written + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
               std::string(AsText(body));
    });
}
