#include "framework/net/wire/SendMessage.h"

#include <algorithm>
#include <array>

#include "framework/net/wire/WireFactory.h"

namespace Varnis::Wire {

SendMessage::SendMessage(Ref<const IO::IExternalizableFactory> codec)
    : output_(WireFactory::Instance()->CreateOutputStream(buffer_, std::move(codec))) {}

void SendMessage::InitWithSystemMessage(const SystemMessage& message) {
    Begin(message.PkgType());
    message.DoEncode(*output_);
    End();
}

void SendMessage::InitWithMessage(MessageType msg_type, std::uint32_t send_id, const Ref<Object>& message) {
    if (message == nullptr) throw IOException("Sending Body Is Empty");
    const IO::TypeCodec* const codec = output_->Factory()->GetCodec(message->GetType());
    if (codec == nullptr) throw IOException("Can not find object codec : Type=" + ObjectText(message.Get()));
    BeginMessage(msg_type, send_id, codec->MessageID);
    object_ = message;
    output_->EncodeSerializable(*codec, *message);
    End();
}

void SendMessage::InitWithMessage(MessageType msg_type, std::uint32_t send_id,
                                  const IO::BinaryMessage& message) {
    if (message.IsNoRoute()) throw IOException("Sending Body Is Empty");
    BeginMessage(msg_type, send_id, message.Route());
    if (message.HasData()) output_->EncodeBinaryMessage(message);
    End();
}

std::span<const std::uint8_t> SendMessage::Package(std::int32_t limit) const {
    CheckLength(std::min(limit, LENGTH_LIMIT));
    return buffer_->Data();
}

void SendMessage::Begin(PackageType type) {
    Reset();
    PkgType = type;
    // Leaves room for the head, which is written when the length is known.
    buffer_->Write(std::array<std::uint8_t, FIXED_HEAD_SIZE>{});
}

void SendMessage::BeginMessage(MessageType msg_type, std::uint32_t send_id, std::int32_t route) {
    Begin(PackageType::PKG_MESSAGE);
    MsgType = msg_type;
    MsgSendID = send_id;
    MsgRoute = route;
    output_->PutU8(static_cast<std::uint8_t>(msg_type));
    if (msg_type != MessageType::MSG_NOTIFY) output_->PutU32(send_id);
    output_->PutS32(route);
}

void SendMessage::End() {
    const bool isEmpty = PkgType == PackageType::PKG_MESSAGE && buffer_->Length() == BodyStartPosition();
    if (!isEmpty && WireFactory::Instance()->CompressStream(*buffer_, *this))
        PkgMask = PackageMask::Compressed;
    PkgLength =
        static_cast<std::int32_t>(std::min<std::int64_t>(buffer_->Length() - FIXED_HEAD_SIZE, INT32_MAX));
    std::array<std::uint8_t, FIXED_HEAD_SIZE> head;
    DoEncodeHead(head);
    buffer_->SetPosition(0);
    buffer_->Write(head);
}

}  // namespace Varnis::Wire
