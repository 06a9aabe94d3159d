#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"

// Descriptions of versions of the game's data. The updater compares lists of files instead.
namespace Global::Common {

class IVersion {
public:
    virtual ~IVersion() = default;

    virtual const Varnis::Text& Code() const = 0;
    virtual const Varnis::Text& VersionUrl() const = 0;
    virtual const std::vector<std::string>& VersionedFiles() const = 0;
    virtual const Varnis::HashMap<std::int32_t, Varnis::Text>& MD5() const = 0;

    virtual void Init(std::string_view path) = 0;
};

struct Version {
    Varnis::Text Code;
};

struct VersionCompare {
    Varnis::Ref<IVersion> Current;
    Varnis::Ref<IVersion> Target;
    bool CompareMD5 = false;
};

}  // namespace Global::Common
