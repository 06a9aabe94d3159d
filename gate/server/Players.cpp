#include "gate/server/Players.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <openssl/rand.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/util/Guid.h"
#include "framework/core/util/Hex.h"

using namespace Varnis;

namespace Gate::Server {

Account& Players::GetOrAdd(std::string_view name) {
    const auto [entry, isNew] = accounts_.try_emplace(std::string(name));
    Account& account = entry->second;
    if (isNew) {
        account.Name = name;
        account.Uuid = CUtils::NewGuid();
    }
    return account;
}

Account* Players::FindByUuid(std::string_view uuid) {
    for (auto& [name, account] : accounts_)
        if (account.Uuid == uuid) return &account;
    return nullptr;
}

bool Players::IsNameTaken(std::string_view roleName) const {
    return std::ranges::any_of(accounts_, [&](const auto& entry) {
        return std::ranges::any_of(entry.second.Roles,
                                   [&](const Ref<QuenRoleInfo>& role) { return role->name == roleName; });
    });
}

Ref<QuenRoleInfo> Players::AddRole(Account& account, const Text& name, std::int32_t templateID) {
    auto role = MakeRef<QuenRoleInfo>();
    role->uuid = CUtils::NewGuid();
    role->digitID = std::to_string(++lastDigitID_);
    role->name = name;
    role->account_uuid = account.Uuid;
    role->role_template_id = templateID;
    role->Level = 1;
    role->isNew = true;
    role->create_time = DateTime::Now();
    account.Roles.push_back(role);
    return role;
}

std::string Players::NewToken() {
    std::array<std::uint8_t, 16> bytes;
    if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1)
        throw InvalidOperationException("The machine gives no random numbers.");
    return CUtils::BinToHex(bytes);
}

}  // namespace Gate::Server
