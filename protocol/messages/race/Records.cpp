#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/messages/race/GrandPrix.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/race/SimulationTraining.schema.h"
#include "protocol/messages/role/Roles.schema.h"

using namespace Varnis;

namespace Kavra::Data::Proto {

Ref<PrixGameData> PrixGameData::Create() {
    auto data = MakeRef<PrixGameData>();
    data->PrixGameInfoMap = MakeRef<HashMap<std::int32_t, Ref<PrixGameInfo>>>();
    return data;
}

Ref<SimulationTrainData> SimulationTrainData::Create() {
    auto data = MakeRef<SimulationTrainData>();
    data->SimulationTrainInfoMap = MakeRef<HashMap<std::int32_t, Ref<SimulationTrainInfo>>>();
    return data;
}

Ref<QuenRaceInfo> QuenRaceInfo::Create() {
    using Numbers = ArrayList<std::int32_t>;
    auto info = MakeRef<QuenRaceInfo>();
    info->state = Info::PlayerState::Empty;
    info->speedDown = MakeRef<Numbers>();
    info->speedReborn = MakeRef<Numbers>();
    info->eliminateRank = MakeRef<Numbers>();
    info->interfereCount = MakeRef<Numbers>();
    info->opposeRate = MakeRef<Numbers>();
    info->RaceList = MakeRef<ArrayList<Ref<SeasonRaceItem>>>();
    info->TimeTrial = MakeRef<Info::TimeTrialInfo>();
    info->TimeTrial->selectedMapId = 1002;
    info->TimeTrial->TimeTrialResult = MakeRef<HashMap<std::int32_t, std::int64_t>>();
    return info;
}

}  // namespace Kavra::Data::Proto
