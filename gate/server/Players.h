#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Text.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Gate::Server {

using Kavra::Data::Info::QuenRoleInfo;
using Varnis::Ref;

// Somebody who can log in, and what the servers remember of him.
struct Account {
    std::string Name;
    std::string Uuid;
    // As the client sent it the first time.
    std::string Token;
    std::vector<Ref<QuenRoleInfo>> Roles;
    std::string LastRoleID;

    // From the gate, for the way to the game server; used up there.
    std::string GateToken;
    // Enters the same session again.
    std::string SessionToken;
};

// Everything that outlives a connection, and a restart of the server that is given the same object. Only the
// server's thread touches it.
class Players {
public:
    // An account comes into being with its first login.
    Account& GetOrAdd(std::string_view name);
    Account* FindByUuid(std::string_view uuid);
    bool IsNameTaken(std::string_view roleName) const;
    // For a role that begins now.
    Ref<QuenRoleInfo> AddRole(Account& account, const Varnis::Text& name, std::int32_t templateID);

    // Roles that may not play for now, by their uuid.
    std::map<Varnis::Text, Varnis::DateTime> SuspendedUntil;

    // Nobody can guess it.
    static std::string NewToken();

private:
    std::map<std::string, Account, std::less<>> accounts_;
    std::int32_t lastDigitID_ = 10'000;
};

}  // namespace Gate::Server
