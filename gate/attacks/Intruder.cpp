#include "gate/attacks/Intruder.h"

#include "framework/core/CoreAssembly.h"
#include "framework/core/base/Exceptions.h"
#include "framework/io/IOAssembly.h"
#include "framework/net/IPUtil.h"
#include "framework/reflect/ReflectionUtil.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/codec/Serializer.h"
#include "protocol/data/DataAssembly.h"
#include "protocol/messages/MessagesAssembly.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/gate/GateRecords.schema.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;

namespace Gate::Attacks {

namespace {

constexpr std::int32_t kLongestWaitMS = 20'000;

const Ref<const IO::IExternalizableFactory>& Codec() {
    static const auto& codec = *new auto([]() -> Ref<const IO::IExternalizableFactory> {
        // Some objects travel with the names of their types.
        for (const Assembly* const assembly : {&CoreAssembly(), &IO::IOAssembly(), &Kavra::DataAssembly(),
                                               &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        return MakeRef<Kavra::Gen::Client::Serializer>();
    }());
    return codec;
}

void Require(Varnis::Protocol::Response& answer) {
    if (!answer.IsSuccess())
        throw InvalidOperationException("refused with " + std::to_string(answer.s2c_code));
}

}  // namespace

Intruder::Intruder(const Target& target, std::uint16_t port)
    : client_({.TimeoutMS = kLongestWaitMS}), sending_(Codec()), receiving_(Codec()) {
    client_.Connect(Net::IPUtil::GetIPEndPoints(target.Host(), port));
}

Intruder::~Intruder() {
    asio::error_code ignored;
    client_.lowest_layer().set_option(asio::socket_base::linger(true, 0), ignored);
}

void Intruder::Say(const Ref<Object>& request) {
    sending_.InitWithMessage(Wire::MessageType::MSG_REQUEST_C2S, ++lastId_, request);
    client_.Write(sending_.Package());
}

Wire::RecvMessage& Intruder::Receive() {
    receiving_.Reset();
    while (!receiving_.Fill(unread_)) {
        received_.resize(16 * 1024);
        const std::size_t count = client_.Read(received_);
        if (count == 0) throw IOException("thrown out");
        unread_ = std::span(received_).first(count);
    }
    receiving_.BeginBody();
    return receiving_;
}

Ref<Object> Intruder::Handshake(const Ref<Object>& user) {
    Wire::SystemHandshake greeting;
    greeting.user = user;
    sending_.InitWithSystemMessage(greeting);
    client_.Write(sending_.Package());
    while (true) {
        Wire::RecvMessage& message = Receive();
        if (message.PkgType == Wire::PackageType::PKG_HANDSHAKE_ACK)
            return message.ReadBodySystemMessage().Cast<Wire::SystemHandshakeAck>()->token;
    }
}

Ref<Object> Intruder::Next() {
    while (true) {
        Wire::RecvMessage& message = Receive();
        if (message.PkgType == Wire::PackageType::PKG_KICK) throw IOException("thrown out");
        if (message.PkgType == Wire::PackageType::PKG_MESSAGE) return message.ReadBody();
    }
}

// ---- In the game

Member::Entry Member::PassGate(const Target& target, const std::string& name) {
    const auto request = MakeRef<ClientEnterGateRequest>();
    request->c2s_account = name;
    request->c2s_token = "secret";
    const auto answer = Intruder(target, target.GatePort()).Greet<ClientEnterGateResponse>(request);
    Require(*answer);
    // The host of the answer does not matter: only the machine of the gate is attacked.
    return {static_cast<std::uint16_t>(answer->s2c_connectPort), answer->s2c_accountUUID,
            answer->s2c_connectToken};
}

Member::Member(const Target& target, const std::string& name)
    : Member(target, name, PassGate(target, name)) {}

Member::Member(const Target& target, const std::string& name, const Entry& entry)
    : Intruder(target, entry.Port) {
    const auto login = MakeRef<ClientEnterServerRequest>();
    login->c2s_account = entry.Account;
    login->c2s_gate_token = entry.Token;
    const auto welcome = Greet<ClientEnterServerResponse>(login);
    Require(*welcome);
    token_ = welcome->s2c_session_token;

    const auto roles = Ask<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>())->s2c_roles;
    if (roles->Count() > 0) {
        roleId_ = (*roles)[0]->uuid;
    } else {
        const auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = name;
        const auto created = Ask<ClientCreateRoleResponse>(create);
        Require(*created);
        roleId_ = created->s2c_role->uuid;
    }
    const auto enter = MakeRef<ClientEnterGameRequest>();
    enter->c2s_roleUUID = roleId_;
    const auto entered = Ask<ClientEnterGameResponse>(enter);
    Require(*entered);
    number_ = std::stoi(entered->s2c_role->digitID.Str());
}

}  // namespace Gate::Attacks
