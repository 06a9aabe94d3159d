#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/role/Players.schema.h"

namespace Kavra::Client::Modules {

// Players who are online, and codes that bring gifts.
class PlayerModule : public ServiceModule {
public:
    template <class T>
    using Task = Varnis::Task<T>;
    using Players = Varnis::Ref<Varnis::Array<Varnis::Ref<Data::Info::Player>>>;

    using ServiceModule::ServiceModule;

    // At most `count` players. Null when the server refuses.
    Task<Players> GetOnlinePlayer(std::int32_t count);
    // Returns "0" for a success, "1001" for a code that was redeemed before, "1002" for a wrong one, "1004"
    // when the player has redeemed another one of its kind, "1005" when all of them are gone, and "-1" for an
    // empty one.
    Task<Varnis::Text> CDKeyReq(Varnis::Text key);

    Varnis::Ref<Data::Info::CLGetOnlinePlayerReq> last_CLGetOnlinePlayerReq =
        Varnis::MakeRef<Data::Info::CLGetOnlinePlayerReq>();
    Varnis::Ref<Data::Info::CLCDKeyReq> last_CLCDKeyReq = Varnis::MakeRef<Data::Info::CLCDKeyReq>();

protected:
    void Disposing() override { Drop(last_CLGetOnlinePlayerReq, last_CLCDKeyReq); }
};

}  // namespace Kavra::Client::Modules
