#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/race/GrandPrix.schema.h"

namespace Kavra::Client::Modules {

// Asks about the grand prix, and keeps none of the answers.
class PrixGameModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    template <class T>
    using Array = Varnis::Ref<Varnis::Array<Varnis::Ref<T>>>;

    using ServiceModule::ServiceModule;

    // Sorted by the id of the template. Null when the server refuses, as in the next function.
    Varnis::Task<Array<Data::Proto::PrixGameInfo>> GetPrixGameInfo();
    Varnis::Task<Array<Data::Info::RankPersonInfo>> GetPrixGameRank(Int32 Id, Int32 Settle);
    // Pays for taking part in a game. Returns whether the server has agreed.
    Varnis::Task<bool> TryApplyGame(Int32 Id);
    // Whether the player may go straight to the finals.
    Varnis::Task<bool> GetPrixZTCInfo();

    Varnis::Ref<Data::Proto::ClientGetPrixGameRankRequest> clientGetPrixGameRankRequest =
        Varnis::MakeRef<Data::Proto::ClientGetPrixGameRankRequest>();
    Varnis::Ref<Data::Proto::ClientGetPrixGameInfoRequest> clientGetPrixGameInfoRequest =
        Varnis::MakeRef<Data::Proto::ClientGetPrixGameInfoRequest>();

protected:
    void Disposing() override { Drop(clientGetPrixGameRankRequest, clientGetPrixGameInfoRequest); }
};

}  // namespace Kavra::Client::Modules
