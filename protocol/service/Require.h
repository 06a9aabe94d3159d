#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "protocol/data/TableRows.schema.h"
#include "protocol/data/TaskEnums.schema.h"

namespace Kavra::Core {

// Checks what a row of the design tables demands. The first letter of a requirement names its handler. A
// requirement without a handler does not hold.
class Require {
public:
    using RequireData = Require_RequireData;
    using RType = Require_RType;

    // Returns whether the requirement holds, and the value that was measured. `key` is what follows the
    // letter.
    using CheckHandler = std::function<std::pair<bool, std::int32_t>(const Varnis::Text& key,
                                                                     std::int32_t min, std::int32_t max)>;

    struct RequireResult {
        bool result = false;
        Varnis::Text key;  // with its letter
        std::int32_t curVal = 0;
        std::int32_t minVal = 0;
        std::int32_t maxVal = 0;
        std::int32_t type = 0;
        Varnis::Text reason;
    };

    // Raises an Exception when the letter is taken already.
    void RegistHandler(const Varnis::Text& key, CheckHandler handler);
    void UnRegistHandler(const Varnis::Text& key) { map_.Remove(key); }
    void Dispose() { map_.Clear(); }

    // Whether all requirements of that kind hold, up to the first empty one. `reason` gets the text of the
    // one that does not.
    bool CheckRequire(const Varnis::Ref<RequireData>& data, RType rType, Varnis::Text& reason) const;
    bool CheckRequire(const Varnis::Ref<RequireData>& data, Varnis::Text& reason) const {
        return CheckRequire(data, RType::All, reason);
    }

    // Appends a result for each requirement that is not empty. A row without requirements gives one result
    // that holds.
    void CheckRequire(const Varnis::Ref<RequireData>& data, std::vector<RequireResult>& resultlist) const;
    // The result for the first requirement of that kind; a blank one when there is none.
    RequireResult CheckRequire(const Varnis::Ref<RequireData>& data, RType rType) const;

private:
    static bool HasRequirements(const Varnis::Ref<RequireData>& data);
    const CheckHandler* HandlerOf(std::string_view key) const;
    RequireResult Check(const RequireData& data, std::int32_t index) const;

    Varnis::HashMap<Varnis::Text, CheckHandler> map_;
};

}  // namespace Kavra::Core
