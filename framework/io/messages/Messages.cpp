#include "framework/core/util/Format.h"
#include "framework/io/messages/MessageCodeManager.h"
#include "framework/io/messages/Messages.schema.h"

namespace Varnis {

namespace Protocol {

std::string INetProtocol::ToString() const {
    return dynamic_cast<const Object&>(*this).GetType().FullName();
}

std::string Request::ToString() const {
    return std::string(GetType().Name());
}

std::string Response::ToString() const {
    return Format("{0}: {1} : {2}", GetType().Name(), s2c_code, s2c_msg);
}

void Response::EndRead() {
    if (s2c_msg.IsNull() && InnerResponse != nullptr && (s2c_code == CODE_OK || s2c_code == CODE_ERROR)) {
        InnerResponse->EndRead();
        s2c_msg = InnerResponse->s2c_msg;
    }
    if (s2c_msg.IsNull() && MessageCodeManager::Instance() != nullptr)
        s2c_msg = MessageCodeManager::Instance()->GetCodeMessage(*this);
    if (s2c_msg.IsNull() && InnerResponse != nullptr) s2c_msg = InnerResponse->s2c_msg;
}

}  // namespace Protocol

const TypeInfo& TypeEntry<Protocol::INetProtocol>::Get() {
    static const auto& type = *new TypeInfo({.Kind = TypeKind::Interface,
                                             .FullName = "Varnis.Protocol.INetProtocol",
                                             .Interfaces = Types<IO::ISerializable>});
    return type;
}

}  // namespace Varnis
