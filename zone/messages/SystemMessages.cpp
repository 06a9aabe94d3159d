/*
 * Holds the hand-written stream formats of connection messages and packs, and what a pack does
 * with its elements. Byte payloads are gzipped behind a length, where 0 stands for no payload. A
 * pack passes BeforeWrite and EndRead on to those elements that are battle messages, and gives its
 * elements to Recycle when it is reset. Each kind of pack refuses elements of its own kind when it
 * is prepared, written and read.
 */
#include <array>
#include <string_view>
#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/stream/GZipStream.h"
#include "framework/core/util/Clock.h"
#include "framework/core/util/GZipCompress.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "zone/messages/StreamParts.h"
#include "zone/messages/SystemMessages.schema.h"

namespace Orbel::Data::Message {

using Template::TemplateManager;
using Varnis::IOException;
using Varnis::IO::ByteArray;
using Varnis::IO::IInputStream;
using Varnis::IO::IOutputStream;

namespace {

// Applies to packed and unpacked sizes alike. The length is 64 bits wide so that a huge size is
// compared before it is narrowed to 32 bits. Negative lengths pass, so ReadCompressed turns them
// away beforehand.
void CheckLength(const IO::IOStream& stream, std::int64_t length) {
    if (length > stream.BYTES_LIMIT) throw IOException("Bytes overflow : " + std::to_string(length));
}

// The limit is checked on the unpacked bytes, because ReadCompressed applies the same limit after
// unpacking and would refuse a longer payload.
void WriteCompressed(IOutputStream& stream, std::span<const std::uint8_t> bytes) {
    CheckLength(stream, static_cast<std::int64_t>(bytes.size()));
    const std::vector<std::uint8_t> packed = Varnis::GZipCompress::Compress(bytes);
    stream.PutVS32(static_cast<std::int32_t>(packed.size()));
    stream.PutRawBytes(packed);
}

// Without a value if no bytes were sent.
std::optional<std::vector<std::uint8_t>> ReadCompressed(IInputStream& stream) {
    const std::int32_t length = stream.GetVS32();
    // The writers send 0 for a missing payload. A negative length is treated the same way, before
    // it can reach GetRawBytes.
    if (length < 1) return std::nullopt;
    CheckLength(stream, length);
    const std::vector<std::uint8_t> packed = stream.GetRawBytes(length);
    IO::MemoryStream source{std::span<const std::uint8_t>(packed)};
    // The unpacking stream only borrows source, so source must be declared before it and outlive
    // it.
    IO::GZipStream unpacked(IO::Borrow(source), IO::CompressionMode::Decompress);
    std::vector<std::uint8_t> bytes;
    // A few packed bytes can unpack to very many, so the limit is checked block by block.
    std::array<std::uint8_t, 16384> block;
    while (const std::size_t count = unpacked.Read(block)) {
        // The sum is checked before the insert, so bytes never grows past the limit. A read of 0
        // bytes ends the loop.
        CheckLength(stream, static_cast<std::int64_t>(bytes.size() + count));
        bytes.insert(bytes.end(), block.begin(), block.begin() + count);
    }
    return bytes;
}

// A pack must not contain another one, which would be handled while the outer one still is.
template <class Pack, class Elements>
void RefusePacks(const Elements& elements) {
    for (const auto& element : elements)
        if (element.template As<Pack>()) throw IOException("A pack holds another one");
}

// Recycle takes the references as rvalues, so those left in the list must not be used again.
// ClearForNext then drops them, and also puts a new list where there was null.
template <class T>
void RecycleAll(Ref<ArrayList<Ref<T>>>& messages) {
    if (messages != nullptr)
        for (Ref<T>& message : messages->AsSpan()) Recycle(std::move(message));
    ClearForNext(messages);
}

// Null elements and those that are no IBattleMessage are skipped, as the cast gives null for both.
template <class Elements, class Call>
void ForEachMessage(const Elements& elements, Call call) {
    for (const auto& element : elements)
        if (auto* const message = dynamic_cast<IBattleMessage*>(element.Get())) call(*message);
}

}  // namespace

// ---- The connection

std::int64_t Ping::TickTimeMS() {
    return Varnis::CUtils::TickTimeMS();
}

// A null input becomes the length 0, for which ReadInput leaves input as it was.
void Ping::WriteInput(IOutputStream& stream) const {
    if (input == nullptr) return stream.PutVS32(0);
    WriteCompressed(stream, {input->begin(), input->end()});
}
void Ping::ReadInput(IInputStream& stream) {
    const auto bytes = ReadCompressed(stream);
    if (!bytes) return;
    input = MakeRef<ByteArray>(static_cast<std::int32_t>(bytes->size()));
    std::ranges::copy(*bytes, input->begin());
}

// The text goes out as its own bytes without conversion; the cast only changes the pointer type
// for WriteCompressed. ReadOutput builds the text from the same bytes.
void Pong::WriteOutput(IOutputStream& stream) const {
    if (output.IsNull()) return stream.PutVS32(0);
    WriteCompressed(stream,
                    {reinterpret_cast<const std::uint8_t*>(output.View().data()), output.View().size()});
}
void Pong::ReadOutput(IInputStream& stream) {
    if (const auto bytes = ReadCompressed(stream)) output = std::string(bytes->begin(), bytes->end());
}

// All four counts have the same type, so swapped arguments would compile: active objects, active
// zones, allocated objects, allocated zones.
void ServerStatusB2C::Update(std::int32_t activeObjectCount, std::int32_t activeZoneCount,
                             std::int32_t allocObjectCount, std::int32_t allocZoneCount) {
    ActiveGameObjectCount = activeObjectCount;
    ActiveInstanceZoneCount = activeZoneCount;
    AllocGameObjectCount = allocObjectCount;
    AllocInstanceZoneCount = allocZoneCount;
}

// ---- Packs

void PackAction::WriteActions(IOutputStream& stream) {
    // Checked here too, so that a pack written without BeforeWrite still fails before any byte of
    // its list goes out.
    RefusePacks<PackAction>(*actions);
    stream.PutListAny(*actions);
}
void PackAction::ReadActions(IInputStream& stream) {
    stream.GetList([&] { return stream.GetExt<BattleAction>(); }, *actions);
    RefusePacks<PackAction>(*actions);
}
// Renew calls this instead of building a new message. Assigning a fresh base part resets the
// inherited fields and leaves the list to RecycleAll, which can keep its memory.
void PackAction::Reset() {
    static_cast<ObjectAction&>(*this) = ObjectAction();
    RecycleAll(actions);
}
void PackAction::BeforeWrite(TemplateManager& templates) {
    // Comes first, so that no element has been changed yet when this throws.
    RefusePacks<PackAction>(*actions);
    ForEachMessage(*actions, [&](IBattleMessage& message) { message.BeforeWrite(templates); });
}
void PackAction::EndRead(TemplateManager& templates) {
    ForEachMessage(*actions, [&](IBattleMessage& message) { message.EndRead(templates); });
}

// An EncodedMessage already holds its bytes, which are copied as they are. They must have the form
// that PutExt writes, because ReadEvents reads every event with GetExt. Its bytes must not be
// null.
void PackNotify::WriteEvents(IOutputStream& stream) {
    RefusePacks<PackNotify>(*events);
    CheckCount(stream, events->Count());
    stream.PutVU32(static_cast<std::uint32_t>(events->Count()));
    for (const auto& event : *events) {
        if (const auto* const encoded = dynamic_cast<const EncodedMessage*>(event.Get())) {
            stream.PutRawBytes({encoded->bytes->begin(), encoded->bytes->end()});
        } else {
            stream.PutExt(event);
        }
    }
}
void PackNotify::ReadEvents(IInputStream& stream) {
    const std::uint32_t count = stream.GetVU32();
    // The unsigned count is widened to 64 bits, so 4294967295 is compared as that number and not
    // as -1.
    CheckCount(stream, count);
    events->Clear();
    for (std::uint32_t i = 0; i < count; ++i) events->Add(stream.GetExt<Varnis::Protocol::NetMessage>());
    RefusePacks<PackNotify>(*events);
}
// A field added to this class must be reset here as well, or its old value shows up in the next
// message that uses this object.
void PackNotify::Reset() {
    static_cast<BattleNotify&>(*this) = BattleNotify();
    sequenceNo = 0;
    RecycleAll(events);
}
void PackNotify::BeforeWrite(TemplateManager& templates) {
    RefusePacks<PackNotify>(*events);
    ForEachMessage(*events, [&](IBattleMessage& message) { message.BeforeWrite(templates); });
}
void PackNotify::EndRead(TemplateManager& templates) {
    ForEachMessage(*events, [&](IBattleMessage& message) { message.EndRead(templates); });
}
std::string PackNotify::ToString() const {
    return "PackEvent: no=" + std::to_string(sequenceNo);
}

// ---- Chat

bool ChatNotify::IsFromPlayer() const {
    // One value of To names both the sender and the receiver, so PlayerToForce makes IsFromPlayer
    // and IsToForce true together.
    return To == ChatMessageType::PlayerToAll || To == ChatMessageType::PlayerToForce ||
           To == ChatMessageType::PlayerToPlayer;
}
bool ChatNotify::IsToForce() const {
    return To == ChatMessageType::SystemToForce || To == ChatMessageType::PlayerToForce;
}
bool ChatNotify::IsToPlayer() const {
    return To == ChatMessageType::SystemToPlayer || To == ChatMessageType::PlayerToPlayer;
}

}  // namespace Orbel::Data::Message
