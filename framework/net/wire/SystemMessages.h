#pragma once

#include <cstdint>
#include <string>

#include "framework/core/base/Text.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/net/wire/Wire.schema.h"

namespace Varnis::Wire {

// A message between the two ends of a connection about the connection itself.
class SystemMessage {
public:
    virtual ~SystemMessage() = default;

    virtual PackageType PkgType() const = 0;
    virtual void DoEncode(IO::IOutputStream& output) const = 0;
    virtual void DoDecode(IO::IInputStream& input) = 0;
    // For logs.
    virtual std::string ToString() const = 0;
};

// The first package of the client.
class SystemHandshake final : public SystemMessage {
public:
    Ref<Object> user;  // tells who logs in; null, or an object that the codec knows
    Text local_info;   // free text about the client

    PackageType PkgType() const override { return PackageType::PKG_HANDSHAKE; }
    void DoEncode(IO::IOutputStream& output) const override;
    void DoDecode(IO::IInputStream& input) override;
    std::string ToString() const override;
};

// The server's answer to the handshake.
class SystemHandshakeAck final : public SystemMessage {
public:
    Ref<Object> token;  // the server's answer to `user`
    Text remote_info;   // free text about the server
    // How often each end sends a heartbeat, in ms. Below 1, none are sent.
    std::int32_t heartbeat_interval_ms = 0;

    PackageType PkgType() const override { return PackageType::PKG_HANDSHAKE_ACK; }
    void DoEncode(IO::IOutputStream& output) const override;
    void DoDecode(IO::IInputStream& input) override;
    std::string ToString() const override;
};

// A server answers each heartbeat with the client's `time`, from which the client computes the round trip.
class SystemHeartbeat final : public SystemMessage {
public:
    std::int64_t time = 0;  // CUtils::TickTimeMS of the end that sent the first one

    PackageType PkgType() const override { return PackageType::PKG_HEARTBEAT; }
    void DoEncode(IO::IOutputStream& output) const override;
    void DoDecode(IO::IInputStream& input) override;
    std::string ToString() const override;
};

// The last package of a server that closes the connection.
class SystemKick final : public SystemMessage {
public:
    Text reason;

    PackageType PkgType() const override { return PackageType::PKG_KICK; }
    void DoEncode(IO::IOutputStream& output) const override;
    void DoDecode(IO::IInputStream& input) override;
    std::string ToString() const override;
};

// Describes an object for errors and logs: the name of its type, or the result that a Response tells. Never
// its fields, which may be secret.
std::string ObjectText(const Object* object);

}  // namespace Varnis::Wire
