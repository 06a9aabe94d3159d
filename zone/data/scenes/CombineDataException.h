#pragma once

#include <string>
#include <vector>

#include "zone/data/Scenes.schema.h"

namespace Orbel::Data::ZoneEditor {

// Two parts of different scenes that have the same name but are not equal. B was found first, A later.
struct CombineConflictInfo {
    Ref<SceneData> SceneA;
    Ref<SceneData> SceneB;
    Ref<Object> DataA;
    Ref<Object> DataB;
    std::string XmlA;
    std::string XmlB;
};

class CombineDataException : public Varnis::Exception {
public:
    explicit CombineDataException(std::vector<CombineConflictInfo> conflicts)
        : Exception("名字重复！！！"),
          conflicts_(MakeRef<std::vector<CombineConflictInfo>>(std::move(conflicts))) {}

    const std::vector<CombineConflictInfo>& Conflicts() const { return *conflicts_; }

private:
    // Shared, because copies of an exception must not fail.
    Ref<const std::vector<CombineConflictInfo>> conflicts_;
};

}  // namespace Orbel::Data::ZoneEditor
