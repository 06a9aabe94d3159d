#include "client/modules/SimulationTrainModule.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Kavra::Client::Modules {

Task<> SimulationTrainModule::C2S_GetSimulationTrainInfo() {
    const auto reply = co_await Ask<ClientGetSimTrainInfoResponse>(MakeRef<ClientGetSimTrainInfoRequest>());
    for (const auto& [id, training] : *reply->SimulationTrainInfos) SimulationTrainInfos->Put(id, training);
}

}  // namespace Kavra::Client::Modules
