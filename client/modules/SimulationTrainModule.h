#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/messages/race/SimulationTraining.schema.h"

namespace Kavra::Client::Modules {

// What the player can practise, and how often today.
class SimulationTrainModule : public ServiceModule {
public:
    using ServiceModule::ServiceModule;

    // By the id of the template. What an answer leaves out stays as it was.
    Varnis::Ref<Varnis::HashMap<std::int32_t, Varnis::Ref<Data::Proto::SimulationTrainInfo>>>
        SimulationTrainInfos =
            Varnis::MakeRef<Varnis::HashMap<std::int32_t, Varnis::Ref<Data::Proto::SimulationTrainInfo>>>();

    Varnis::Task<> C2S_GetSimulationTrainInfo();
};

}  // namespace Kavra::Client::Modules
