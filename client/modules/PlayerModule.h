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
    // Returns CLCDKeyRsp::Code. An empty key is not sent, and returns "-1".
    Task<Varnis::Text> CDKeyReq(Varnis::Text key);

    Varnis::Ref<Data::Info::CLGetOnlinePlayerReq> last_CLGetOnlinePlayerReq =
        Varnis::MakeRef<Data::Info::CLGetOnlinePlayerReq>();
    Varnis::Ref<Data::Info::CLCDKeyReq> last_CLCDKeyReq = Varnis::MakeRef<Data::Info::CLCDKeyReq>();

protected:
    void Disposing() override { Drop(last_CLGetOnlinePlayerReq, last_CLCDKeyReq); }
};

}  // namespace Kavra::Client::Modules
