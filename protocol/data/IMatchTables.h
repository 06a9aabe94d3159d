#pragma once

#include <cstdint>

#include "framework/core/collections/HashMap.h"
#include "protocol/data/RoleEnums.schema.h"
#include "protocol/data/TableRows.schema.h"

namespace Kavra::Data {

// What teams and match rooms ask the design tables. Rows that are not there are null.
class IMatchTables {
public:
    using AvatarMap = Varnis::HashMap<Table::Data::AvatarPart, std::uint32_t>;

    virtual ~IMatchTables() = default;

    virtual Varnis::Ref<Table::Data::T_MatchInfo> GetMatchInfo(std::int32_t id) const = 0;
    virtual Varnis::Ref<Table::Data::MatchRandom> GetMatchRandom(std::int32_t id) const = 0;

    // The maps that a match-map row draws from, "id|weight;id|weight".
    virtual Varnis::Text GetRandomMaps(std::int32_t matchMapId) const = 0;
    // False when the map has a row that keeps it from rooms with AI.
    virtual bool IsForAI(std::int32_t mapId) const = 0;

    // A random item for hair, head, body and lower body; some also wear a whole costume.
    virtual Varnis::Ref<AvatarMap> GetRandomAvatar() const = 0;
    // 0 for female names.
    virtual Varnis::Text ServerRandomNameBySex(std::int32_t sex) const = 0;
};

}  // namespace Kavra::Data
