#include <algorithm>

#include "gate/server/Services.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;
using namespace Gate::Data;
using namespace Gate::Data::Protocol;

namespace Gate::Server {

namespace {

constexpr std::size_t kMostRoles = 4;

template <class Answer>
Ref<Answer> Refuse(std::int32_t code) {
    auto answer = MakeRef<Answer>();
    answer->s2c_code = code;
    return answer;
}

auto FindRole(Account& account, const Text& uuid) {
    return std::ranges::find_if(account.Roles,
                                [&](const Ref<QuenRoleInfo>& role) { return role->uuid == uuid; });
}

Ref<ClientGetRolesResponse> GetRoles(PlayerSession& player, const Ref<ClientGetRolesRequest>&) {
    auto answer = MakeRef<ClientGetRolesResponse>();
    answer->s2c_roles = MakeRef<ArrayList<Ref<RoleSnap>>>();
    for (const Ref<QuenRoleInfo>& role : player.Account.Roles) answer->s2c_roles->Add(role->ToSnap());
    return answer;
}

Ref<ClientCreateRoleResponse> CreateRole(PlayerSession& player, const Ref<ClientCreateRoleRequest>& request) {
    using Answer = ClientCreateRoleResponse;
    if (player.Account.Roles.size() >= kMostRoles) return Refuse<Answer>(Answer::CODE_CREATE_ROLE_LIMIT);
    if (request->c2s_name.IsNullOrEmpty()) return Refuse<Answer>(Answer::CODE_CREATE_ROLE_INVAILD);
    if (request->c2s_template_id <= 0) return Refuse<Answer>(Answer::CODE_TEMPLATE_NOT_EXIST);
    if (player.All.IsNameTaken(request->c2s_name)) return Refuse<Answer>(Answer::CODE_NAME_ALREADY_EXIST);
    auto answer = MakeRef<Answer>();
    answer->s2c_role =
        player.All.AddRole(player.Account, request->c2s_name, request->c2s_template_id)->ToSnap();
    return answer;
}

Ref<ClientDeleteRoleResponse> DeleteRole(PlayerSession& player, const Ref<ClientDeleteRoleRequest>& request) {
    const auto role = FindRole(player.Account, request->c2s_role_uuid);
    if (role == player.Account.Roles.end() || *role == player.Role)
        return Refuse<ClientDeleteRoleResponse>(ClientDeleteRoleResponse::CODE_ROLEID_INVAILD);
    player.Account.Roles.erase(role);
    return MakeRef<ClientDeleteRoleResponse>();
}

Ref<ClientEnterGameResponse> EnterGame(PlayerSession& player, const Ref<ClientEnterGameRequest>& request) {
    using Answer = ClientEnterGameResponse;
    const auto role = FindRole(player.Account, request->c2s_roleUUID);
    if (role == player.Account.Roles.end()) return Refuse<Answer>(Answer::CODE_ROLEID_INVAILD);
    if (player.Role != nullptr) return Refuse<Answer>(Answer::CODE_LOGIC_ALREADY_LOGIN);
    const auto suspended = player.All.SuspendedUntil.find((*role)->uuid);
    if (suspended != player.All.SuspendedUntil.end() && suspended->second > DateTime::Now()) {
        auto answer = Refuse<Answer>(Answer::CODE_ROLE_SUSPEND);
        answer->s2c_suspendTime = suspended->second;
        return answer;
    }
    player.Role = *role;
    player.Role->last_login_time = DateTime::Now();
    player.Account.LastRoleID = player.Role->uuid;
    auto answer = MakeRef<Answer>();
    answer->s2c_role = player.Role;
    return answer;
}

Ref<ClientExitGameResponse> ExitGame(PlayerSession& player, const Ref<ClientExitGameRequest>&) {
    player.Role = nullptr;
    return MakeRef<ClientExitGameResponse>();
}

Ref<ClientPong> Ping(PlayerSession&, const Ref<ClientPing>& request) {
    auto answer = MakeRef<ClientPong>();
    answer->time = request->time;
    answer->rawdata = request->rawdata;
    return answer;
}

}  // namespace

void AddRoleServices(Services& services) {
    services.Handle<ClientGetRolesRequest>(GetRoles);
    services.Handle<ClientCreateRoleRequest>(CreateRole);
    services.Handle<ClientDeleteRoleRequest>(DeleteRole);
    services.Handle<ClientSelectRoleRequest>([](PlayerSession& player, const auto& request) {
        const auto role = FindRole(player.Account, request->c2s_roleUUID);
        if (role == player.Account.Roles.end())
            return Refuse<ClientSelectRoleResponse>(ClientSelectRoleResponse::CODE_ERROR);
        player.Account.LastRoleID = (*role)->uuid;
        return MakeRef<ClientSelectRoleResponse>();
    });
    services.Handle<ClientEnterGameRequest>(EnterGame);
    services.Handle<ClientExitGameRequest>(ExitGame);
    services.Handle<ClientPing>(Ping);
}

}  // namespace Gate::Server
