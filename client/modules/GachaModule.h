#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/shop/Purchases.schema.h"

namespace Kavra::Client::Modules {

// Machines from which the player draws random items. All answers are null when the server refuses.
class GachaModule : public ServiceModule {
public:
    template <class T>
    using Task = Varnis::Task<T>;
    using Items = Varnis::Ref<Varnis::ArrayList<Varnis::Ref<Data::Table::Data::Item>>>;

    using ServiceModule::ServiceModule;

    // Despite its name, LeftGachaCount counts the draws already made today.
    Task<Varnis::Ref<Data::Info::GachaInfo>> GetGachaInfo(std::int32_t gachaId);
    Task<Items> GachaponOnce(std::int32_t gachaId) { return Draw(gachaId, 1); }
    Task<Items> GachaponTen(std::int32_t gachaId) { return Draw(gachaId, 10); }

    Varnis::Ref<Data::Info::CLGachaReq> last_CLGachaReq = Varnis::MakeRef<Data::Info::CLGachaReq>();
    Varnis::Ref<Data::Info::CLGetGachaInfoReq> last_CLGetGachaInfoReq =
        Varnis::MakeRef<Data::Info::CLGetGachaInfoReq>();

protected:
    void Disposing() override { Drop(last_CLGachaReq, last_CLGetGachaInfoReq); }

private:
    Task<Items> Draw(std::int32_t gachaId, std::int32_t count);
};

}  // namespace Kavra::Client::Modules
