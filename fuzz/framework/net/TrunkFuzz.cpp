/*
 * Feeds the input to the decoder of a NetSession as if it had been received, and encodes each
 * message found into a new stream for CheckRewriting. A tiny codec supplies the message format, so
 * that the framing of the session is what gets exercised. One session serves all inputs.
 */
#include "framework/core/util/Utf16.h"
#include "framework/io/stream/IOUtil.h"
#include "framework/net/sockets/NetSession.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

namespace {

class Bytes : public Object {
public:
    const TypeInfo& GetType() const override {
        static const auto& type = *new TypeInfo({.FullName = "Bytes"});
        return type;
    }
    std::vector<std::uint8_t> Content;
};

// A message is its length, in one byte, and its bytes. The length 255 is an error.
class BytesCodec : public Protocol::INetPackageCodec {
public:
    bool doDecode(IO::Stream& input, Ref<Object>& message) override {
        const std::uint8_t length = IO::IOUtil::TryReadByte(input);
        // Leaves `message` as it was and reports that there is none.
        if (length == 255) return false;
        const auto bytes = MakeRef<Bytes>();
        // The bytes 2, 7, 9 give a message with the content 7, 9. A length of 0 gives an empty
        // message.
        bytes->Content = IO::IOUtil::ReadExpect(input, length);
        message = bytes;
        return true;
    }
    bool doEncode(IO::Stream& output, const Ref<Object>& message) override {
        const std::vector<std::uint8_t>& content = message.Cast<Bytes>()->Content;
        // Fits into one byte, because doDecode makes no content longer than 254 bytes.
        output.WriteByte(static_cast<std::uint8_t>(content.size()));
        output.Write(content);
        return true;
    }
};

// A session without a connection. The input takes the place of the received bytes.
class Session : public Net::Sockets::NetSession {
public:
    Session() { SetPeer({"", MakeRef<BytesCodec>(), nullptr}); }

    std::string Rewrite(std::string_view trunks) {
        IO::MemoryStream input(BytesOf(trunks));
        IO::MemoryStream output;
        // One input may hold many trunks, so decoding goes on until all its bytes are used.
        while (input.Position() < input.Length()) {
            const std::int64_t start = input.Position();
            Ref<Object> message;
            std::int32_t count = 0;
            const bool isMessage = doDecode(input, message, count);
            // A count other than 0 must be the number of bytes that the decoder took. From
            // position 4, a count of 3 has to end at 7.
            if (count != 0 && input.Position() != start + count) std::abort();
            // Trunks without a message leave nothing in the output. `count` is reused here, and
            // its new value is not looked at.
            if (isMessage) doEncode(output, message, count);
        }
        return std::string(AsText(output.Data()));
    }
};

}  // namespace

void Try(std::string_view input) {
    static const auto& session = *new Ref<Session>(MakeRef<Session>());
    CheckRewriting(input, [](std::string_view trunks) { return session->Rewrite(trunks); });
}
