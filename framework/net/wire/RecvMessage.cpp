/*
 * Collects one package from pieces of the stream, then decodes its body when it is asked for. Fill
 * must have returned true before BeginBody, and BeginBody must have run before a message body is
 * read, since the body's start depends on MsgType. The body readers go through InputAt, which
 * decompresses the buffer if needed, and keep their result until Reset.
 */
#include "framework/net/wire/RecvMessage.h"

#include <algorithm>

#include "framework/net/wire/WireFactory.h"

namespace Varnis::Wire {

namespace {

Ref<SystemMessage> CreateSystemMessage(PackageType type) {
    // Null for a PKG_MESSAGE, whose body is read through the codec instead.
    switch (type) {
        case PackageType::PKG_HANDSHAKE:
            return MakeRef<SystemHandshake>();
        case PackageType::PKG_HANDSHAKE_ACK:
            return MakeRef<SystemHandshakeAck>();
        case PackageType::PKG_HEARTBEAT:
            return MakeRef<SystemHeartbeat>();
        case PackageType::PKG_KICK:
            return MakeRef<SystemKick>();
        default:
            return nullptr;
    }
}

}  // namespace

RecvMessage::RecvMessage(Ref<const IO::IExternalizableFactory> codec)
    : input_(WireFactory::Instance()->CreateInputStream(buffer_, std::move(codec))) {}

// For a PkgLength of 10 the package has 14 bytes. If 3 bytes arrive and then 20, the first call
// returns false; the second takes 1 byte to complete the head, then 10 more, and leaves 9 for the
// next package.
bool RecvMessage::Fill(std::span<const std::uint8_t>& bytes, std::int32_t limit) {
    // `length` is the size the buffer should reach, not the number of bytes to add.
    const auto take = [&](std::int64_t length) {
        const auto missing = static_cast<std::size_t>(length - buffer_->Length());
        const std::size_t count = std::min(missing, bytes.size());
        buffer_->Write(bytes.first(count));
        bytes = bytes.subspan(count);
        return count == missing;
    };
    // Once the head is complete, later calls skip this and use the PkgLength decoded before.
    if (buffer_->Length() < FIXED_HEAD_SIZE) {
        if (!take(FIXED_HEAD_SIZE)) return false;
        DoDecodeHead(buffer_->Data());
        CheckLength(limit);
    }
    return take(FIXED_HEAD_SIZE + PkgLength);
}

// Reads the second head straight from the buffer, before any decompression; InputAt does that only
// when a body is wanted.
void RecvMessage::BeginBody() {
    if (PkgType != PackageType::PKG_MESSAGE) return;
    buffer_->SetPosition(FIXED_HEAD_SIZE);
    MsgType = static_cast<MessageType>(input_->GetU8());
    if (MsgType != MessageType::MSG_NOTIFY) MsgSendID = input_->GetU32();
    MsgRoute = input_->GetS32();
}

const Ref<Object>& RecvMessage::ReadBody() {
    if (object_ == nullptr) {
        const IO::TypeCodec* const codec = input_->Factory()->GetCodec(MsgRoute);
        if (codec == nullptr) throw IOException("Can not find object codec : ID=" + std::to_string(MsgRoute));
        const auto object = codec->MessageType.CreateToRead().As<Ref<Object>>();
        InputAt(BodyStartPosition()).DecodeSerializable(*codec, *object);
        // Stored only after decoding has succeeded, so an exception leaves no half-read object
        // behind for the next call.
        object_ = object;
    }
    return object_;
}

const IO::BinaryMessage& RecvMessage::ReadBodyBinary() {
    if (binary_.IsNoRoute()) {
        const std::int64_t start = BodyStartPosition();
        IO::IInputStream& input = InputAt(start);
        // The length is asked after InputAt, because decompression can change it.
        binary_ = input.DecodeBinaryMessage(MsgRoute, start, input.Length() - start);
    }
    return binary_;
}

const Ref<SystemMessage>& RecvMessage::ReadBodySystemMessage() {
    if (system_ == nullptr) {
        if (const Ref<SystemMessage> message = CreateSystemMessage(PkgType)) {
            message->DoDecode(InputAt(FIXED_HEAD_SIZE));
            system_ = message;
        }
    }
    return system_;
}

void RecvMessage::Reset() {
    IProtocolMessage::Reset();
    binary_ = {};
    system_ = nullptr;
    // Otherwise the next compressed package in this object would be read without being
    // decompressed.
    isDecompressed_ = false;
}

IO::IInputStream& RecvMessage::InputAt(std::int64_t position) {
    if ((static_cast<unsigned>(PkgMask) & static_cast<unsigned>(PackageMask::Compressed)) != 0 &&
        !isDecompressed_) {
        // Keeps a second reader, such as ReadBodyBinary after ReadBody, from decompressing the
        // same buffer again.
        isDecompressed_ = true;
        WireFactory::Instance()->DecompressStream(*buffer_, *this);
    }
    buffer_->SetPosition(position);
    return *input_;
}

}  // namespace Varnis::Wire
