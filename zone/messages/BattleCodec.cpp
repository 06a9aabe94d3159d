/*
 * Encodes and decodes zone messages for streams, byte vectors and transports that need a length.
 * The overloads for IInputStream and IOutputStream do the real work, including the steps that need
 * the templates; the others only supply the bytes and end up there. BattleTypes supplies the types
 * that can be read and written.
 */
#include "zone/messages/BattleCodec.h"

#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/reflect/ReflectionUtil.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/messages/MessageBases.schema.h"
#include "zone/messages/ZoneMessagesAssembly.h"

namespace Orbel::Data {

using Message::IBattleMessage;

namespace {

// The types of zone data and the messages, with integers of variable length.
class BattleTypes : public IO::MessageFactoryGenerator {
public:
    // Extends the factory of the zone data, so one codec handles data and messages under the same
    // limits. Both ends must agree on the variable length of integers, or the bytes are misread.
    explicit BattleTypes(const Ref<const IO::IExternalizableFactory>& data) : MessageFactoryGenerator(data) {
        Varnis::ReflectionUtil::RegistAssembly(Message::ZoneMessagesAssembly());
        RegistExternalizableAssembly({&Message::ZoneMessagesAssembly()});
        SetArrayLimit(data->ArrayLimit());
        SetBytesLimit(data->BytesLimit());
        SetUseVLQ(true);
    }
};

}  // namespace

BattleCodec::BattleCodec(Template::TemplateManager& templates, bool singleThread)
    : IOStreamPool(MakeRef<BattleTypes>(ZoneDataFactory::Codec()), singleThread), templates_(templates) {}

bool BattleCodec::doDecode(IO::IInputStream& input, Ref<Object>& message) {
    message = input.GetObjAny();
    // The cast gives null for a null message and for objects that are no battle messages, so these
    // skip the step with the templates.
    if (auto* const known = dynamic_cast<IBattleMessage*>(message.Get())) known->EndRead(templates_);
    return message != nullptr;
}

bool BattleCodec::doEncode(IO::IOutputStream& output, const Ref<Object>& message) {
    if (auto* const known = dynamic_cast<IBattleMessage*>(message.Get())) known->BeforeWrite(templates_);
    // Null is written too; only the result tells the caller.
    output.PutObj(message);
    return message != nullptr;
}

bool BattleCodec::doDecode(IO::Stream& input, Ref<Object>& message) {
    // The temporary wrapper lives until the end of this statement, so until the message is read.
    return doDecode(*AllocInputAutoRelease(IO::Borrow(input), false), message);
}

bool BattleCodec::doEncode(IO::Stream& output, const Ref<Object>& message) {
    return doEncode(*AllocOutputAutoRelease(IO::Borrow(output), false), message);
}

bool BattleCodec::doDecode(std::span<const std::uint8_t> input, Ref<Object>& message) {
    // The bytes are read in place, without a copy.
    IO::MemoryStream bytes(input);
    IO::InputStream stream(IO::Borrow(bytes), Factory());
    return doDecode(stream, message);
}

bool BattleCodec::doEncode(const Ref<Object>& message, std::vector<std::uint8_t>& output) {
    const auto stream = AllocStream();
    const bool isWritten = doEncode(*stream, message);
    if (isWritten) {
        output = stream->ToArray();
    } else {
        // Old content of the vector must not pass for an encoded message.
        output.clear();
    }
    return isWritten;
}

bool BattleCodec::doEncodeTo(const Ref<Object>& message, std::vector<std::uint8_t>& bytes) {
    const auto stream = AllocStream();
    const bool isWritten = doEncodeTo(message, *stream);
    if (isWritten) {
        bytes = stream->ToArray();
    } else {
        bytes.clear();
    }
    return isWritten;
}

// Reserves the length with a 0, writes the message, then goes back to fill the length in. From 10
// to 34, it is 34 - 10 - 4 = 20, without the length's own four bytes. For null the position also
// returns to the start, so the next write replaces the placeholder.
bool BattleCodec::doEncodeTo(const Ref<Object>& message, IO::MemoryStream& buffer) {
    const auto output = AllocOutputAutoRelease(IO::Borrow(buffer), false);
    const std::int64_t begin = buffer.Position();
    output->PutS32(0);
    const bool isWritten = doEncode(*output, message);
    const std::int64_t end = buffer.Position();
    buffer.SetPosition(begin);
    if (isWritten) {
        output->PutS32(static_cast<std::int32_t>(end - begin - 4));
        buffer.SetPosition(begin);
    }
    return isWritten;
}

}  // namespace Orbel::Data
