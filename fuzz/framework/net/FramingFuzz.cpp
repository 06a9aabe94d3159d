#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "framework/core/base/ExceptionExt.h"
#include "framework/net/wire/MessagePool.h"
#include "framework/net/wire/ProtocolDecoding.h"
#include "fuzz/framework/io/Port.h"

using namespace Varnis;

namespace {

constexpr std::int32_t kLimit = 100000;

// The size of the body of a package, or the error in reading it.
std::string BodyOf(Wire::RecvMessage& message) {
    try {
        if (message.PkgType == Wire::PackageType::PKG_MESSAGE)
            return std::to_string(message.ReadBodyBinary().DataSegment().size()) + " " +
                   message.ReadBody()->GetType().FullName();
        const Ref<Wire::SystemMessage> system = message.ReadBodySystemMessage();
        return system != nullptr ? system->ToString() : "none";
    } catch (const Exception& error) {
        return error.Message();
    }
}

// The packages that the decoder finds in a stream that arrives in pieces of this size.
std::string Decoded(std::span<const std::uint8_t> stream, std::size_t pieceSize) {
    static const auto& codec = *new Ref<const Samples::Port::PortCodec>(MakeRef<Samples::Port::PortCodec>());
    WireClient::MessagePool pool(codec);
    std::string packages;
    bool isBroken = false;
    Wire::ProtocolDecoding decoding(
        kLimit, [&] { return pool.AllocRecv(); },
        [&](Wire::RecvMessage& message, const std::exception_ptr& error) {
            isBroken = error != nullptr;
            packages += message.ToString() +
                        (isBroken ? ExceptionExt::ErrorOf(error).what() : BodyOf(message)) + "\n";
        });
    while (!stream.empty() && !isBroken) {
        const std::size_t size = std::min(pieceSize, stream.size());
        decoding.OnReceived(stream.first(size));
        stream = stream.subspan(size);
    }
    return packages;
}

}  // namespace

// The first byte is the size of the pieces, which must make no difference.
void Try(std::string_view input) {
    if (input.empty()) return;
    const std::span<const std::uint8_t> stream = BytesOf(input.substr(1));
    const std::string whole = Decoded(stream, stream.size());
    const std::string pieces = Decoded(stream, 1 + static_cast<std::uint8_t>(input.front()));
    if (whole == pieces) return;
    std::fprintf(stderr, "In one piece:\n%s\nIn several:\n%s\n", whole.c_str(), pieces.c_str());
    std::abort();
}
