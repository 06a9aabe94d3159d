#include <map>
#include <string>

#include "framework/core/util/TextUtils.h"
#include "framework/net/NetworkOf.h"
#include "gate/server/ChatHub.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/gate/GateMessages.schema.h"

using namespace Varnis;
using namespace Gate::Data;
using namespace Gate::Data::Protocol;

namespace Gate::Server {

namespace {

constexpr int kMostRoles = 4;

// For all who come from one network: 64 new roles at once, as for a school class, and then one more every
// half a minute.
constexpr Budget kNewRoles(64, 1.0 / 30);

class NewRoles {
public:
    // Counts a new role. False when there were too many.
    bool Count(const asio::ip::address& address) {
        std::erase_if(byAddress_, [](const auto& entry) { return entry.second.IsWhole(); });
        Budget& made = byAddress_.emplace(Net::NetworkOf(address), kNewRoles).first->second;
        if (!made.IsFree()) return false;
        made.Spend(1);
        return true;
    }

private:
    std::map<std::string, Budget> byAddress_;
};

// Null when the account has no such role.
Player* FindRole(const PlayerSession& session, const Text& uuid) {
    Player* const player = session.All.Find(uuid);
    return player != nullptr && player->Role->account_uuid == session.Account.Uuid ? player : nullptr;
}

std::int32_t GetRoles(PlayerSession& session, const ClientGetRolesRequest&, ClientGetRolesResponse& answer) {
    answer.s2c_roles = MakeRef<ArrayList<Ref<RoleSnap>>>();
    for (const Ref<KeptRole>& role : *session.Account.Roles) answer.s2c_roles->Add(role->Info->ToSnap());
    return OK;
}

std::int32_t CreateRole(PlayerSession& session, const ClientCreateRoleRequest& request,
                        ClientCreateRoleResponse& answer) {
    if (session.Account.Roles->Count() >= kMostRoles) return answer.CODE_CREATE_ROLE_LIMIT;
    const Text name = CUtils::Trim(request.c2s_name);
    if (!Players::IsName(name)) return answer.CODE_CREATE_ROLE_INVAILD;
    if (session.All.Lobby().UnkindWords.Contains(name)) return answer.CODE_BLACK_NAME;
    if (session.All.IsNameTaken(name)) return answer.CODE_NAME_ALREADY_EXIST;
    Budget& begun = session.Account.BegunRoles;
    if (!begun.IsFree() || !session.All.Lobby().Get<NewRoles>().Count(session.Address()))
        return answer.CODE_CREATE_ROLE_LIMIT;
    begun.Spend(1);
    Player& player = session.All.AddRole(session.Account, name, request.c2s_template_id);
    session.All.Lobby().On<RoleBegan>()(
        player, RoleBegan{request.c2s_extension_data.As<Kavra::Data::Info::QuenRoleInfo>()});
    answer.s2c_role = player.Role->ToSnap();
    return OK;
}

std::int32_t DeleteRole(PlayerSession& session, const ClientDeleteRoleRequest& request,
                        ClientDeleteRoleResponse& answer) {
    Player* const player = FindRole(session, request.c2s_role_uuid);
    if (player == nullptr || player->IsInGame()) return answer.CODE_ROLEID_INVAILD;
    session.All.Lobby().On<Gone>()(*player, Gone{});
    session.All.Lobby().On<RoleEnds>()(*player, RoleEnds{});
    session.All.DeleteRole(session.Account, request.c2s_role_uuid);
    return OK;
}

std::int32_t SelectRole(PlayerSession& session, const ClientSelectRoleRequest& request,
                        ClientSelectRoleResponse& answer) {
    if (FindRole(session, request.c2s_roleUUID) == nullptr) return answer.CODE_ERROR;
    session.Account.LastRoleID = request.c2s_roleUUID;
    return OK;
}

std::int32_t EnterGame(PlayerSession& session, const ClientEnterGameRequest& request,
                       ClientEnterGameResponse& answer) {
    Player* const player = FindRole(session, request.c2s_roleUUID);
    if (player == nullptr) return answer.CODE_ROLEID_INVAILD;
    // A client that asks again for the same role has missed the answer, and gets another one.
    if (session.InGame() != nullptr && session.InGame() != player) return answer.CODE_LOGIC_ALREADY_LOGIN;
    const auto suspended = session.All.SuspendedUntil.find(player->Id());
    if (suspended != session.All.SuspendedUntil.end() && suspended->second > DateTime::Now()) {
        answer.s2c_suspendTime = suspended->second;
        return answer.CODE_ROLE_SUSPEND;
    }
    player->Role->last_login_time = DateTime::Now();
    player->Role->server_id = ChatHub::ServerId;
    if (!session.Account.Language.IsNull()) player->Role->local_code = session.Account.Language;
    session.Account.LastRoleID = player->Id();
    session.Enter(*player);
    answer.s2c_role = player->Role;
    return OK;
}

std::int32_t ExitGame(PlayerSession& session, const ClientExitGameRequest&, ClientExitGameResponse&) {
    session.Leave();
    return OK;
}

void Ping(PlayerSession&, const ClientPing& request, ClientPong& answer) {
    answer.time = request.time;
    answer.rawdata = request.rawdata;
}

}  // namespace

void AddLogins(Services& services) {
    services.Handle(GetRoles);
    services.Handle(CreateRole);
    services.Handle(DeleteRole);
    services.Handle(SelectRole);
    services.Handle(EnterGame);
    services.Handle(ExitGame);
    services.Handle(Ping);
}

}  // namespace Gate::Server
