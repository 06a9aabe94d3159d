#pragma once

#include <string>

#include "client/modules/LocalRecords.schema.h"
#include "framework/core/collections/ArrayList.h"

namespace Kavra::Client::Modules {

// What has lately happened in a club, for its log and for LogModule.
struct LocalLogInfo {
    static constexpr int MaxRecordCount = 30;

    Varnis::Text FileName;
    // The oldest first.
    Varnis::Ref<Varnis::ArrayList<Varnis::Ref<ClubOperationInfo>>> List =
        Varnis::MakeRef<Varnis::ArrayList<Varnis::Ref<ClubOperationInfo>>>();

    // Adds an entry. Beyond MaxRecordCount, the oldest one goes.
    void Log(Varnis::Ref<ClubOperationInfo> info);
    // All entries as JSON.
    std::string Format() const;
};

}  // namespace Kavra::Client::Modules
