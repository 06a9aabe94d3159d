#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Services.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/role/Players.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

std::int32_t GetOnlinePlayers(Server::Player& asking, const CLGetOnlinePlayerReq& request,
                              CLGetOnlinePlayerRsp& answer) {
    if (request.Count < 1) return answer.CODE_ERROR;
    std::vector<Ref<Kavra::Data::Info::Player>> found;
    for (const Server::Player* const player : asking.Lobby().Players.All()) {
        if (!player->IsInGame()) continue;
        found.push_back(MakeRef<Kavra::Data::Info::Player>());
        found.back()->State = player->Look<Kavra::Data::Proto::QuenRaceInfo>().state;
        found.back()->RoleId = player->Id();
        found.back()->RoleName = player->Role->name;
        if (found.size() == static_cast<std::size_t>(request.Count)) break;
    }
    answer.Players = ArrayOf(found);
    return OK;
}

}  // namespace

void AddOnlinePlayers(Services& services) {
    services.Handle(GetOnlinePlayers);
}

}  // namespace Gate::Server
