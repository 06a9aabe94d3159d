#include "framework/net/wire/SystemMessages.h"

#include "framework/io/messages/Messages.schema.h"

namespace Varnis::Wire {

namespace {

Ref<Object> GetObject(IO::IInputStream& input) {
    return input.GetObjAs<IO::ISerializable>().Cast<Object>();
}

}  // namespace

void SystemHandshake::DoEncode(IO::IOutputStream& output) const {
    output.PutObj(user);
    output.PutUTF(local_info);
}
void SystemHandshake::DoDecode(IO::IInputStream& input) {
    user = GetObject(input);
    local_info = input.GetUTF();
}
std::string SystemHandshake::ToString() const {
    return "SystemHandshake: " + ObjectText(user.Get());
}

void SystemHandshakeAck::DoEncode(IO::IOutputStream& output) const {
    output.PutObj(token);
    output.PutUTF(remote_info);
    output.PutVS32(heartbeat_interval_ms);
}
void SystemHandshakeAck::DoDecode(IO::IInputStream& input) {
    token = GetObject(input);
    remote_info = input.GetUTF();
    heartbeat_interval_ms = input.GetVS32();
}
std::string SystemHandshakeAck::ToString() const {
    return "SystemHandshakeAck: " + remote_info.Str();
}

void SystemHeartbeat::DoEncode(IO::IOutputStream& output) const {
    output.PutVS64(time);
}
void SystemHeartbeat::DoDecode(IO::IInputStream& input) {
    time = input.GetVS64();
}
std::string SystemHeartbeat::ToString() const {
    return "SystemHeartbeat: " + std::to_string(time);
}

void SystemKick::DoEncode(IO::IOutputStream& output) const {
    output.PutUTF(reason);
}
void SystemKick::DoDecode(IO::IInputStream& input) {
    reason = input.GetUTF();
}
std::string SystemKick::ToString() const {
    return "SystemKick: " + reason.Str();
}

std::string ObjectText(const Object* object) {
    if (object == nullptr) return {};
    const auto* const response = dynamic_cast<const Protocol::Response*>(object);
    // Not the override of a derived class, which might show its fields.
    return response != nullptr ? response->Response::ToString() : object->GetType().FullName();
}

}  // namespace Varnis::Wire
