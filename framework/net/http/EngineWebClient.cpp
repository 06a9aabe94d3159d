/*
 * Runs one blocking GET through a WebClient of its own, hands the body to the receiver in parts of
 * at most 32 KiB, and raises a failure kept in Error before reading anything.
 */
#include "framework/net/http/EngineWebClient.h"

#include <array>
#include <cstdint>
#include <exception>

#include "framework/net/http/WebClient.h"

namespace Varnis::Http {

int EngineWebClient::Get(const std::string& address, const Receiver& receive) {
    WebClient client{Url(address)};
    const Ref<IO::Stream> body = client.Connect();
    if (client.Error) std::rethrow_exception(client.Error);
    std::array<std::uint8_t, 32 * 1024> part;
    while (const std::size_t count = body->Read(part)) receive({part.data(), count});
    return client.Response->StatusCode();
}

}  // namespace Varnis::Http
