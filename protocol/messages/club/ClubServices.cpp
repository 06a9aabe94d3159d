#include <utility>

#include "protocol/messages/club/ClubServices.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<L2S_ClientCreateClubRequest> L2S_ClientCreateClubRequest::Create(Text serverId, Text roleID, Text session,
                                                                     Text logic,
                                                                     const ClientCreateClubRequest& request) {
    auto made = MakeRef<L2S_ClientCreateClubRequest>();
    static_cast<ClientCreateClubRequest&>(*made) = request;
    made->Leader = std::move(roleID);
    made->ServerID = std::move(serverId);
    made->Session = std::move(session);
    made->Logic = std::move(logic);
    return made;
}

}  // namespace Kavra::Data::Info
