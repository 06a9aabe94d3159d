#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/data/lua/ILuaSystem.h"

namespace Varnis {

// A way to run Lua. It makes independent systems, and keeps the script files that any of them has read for
// all of them.
class ILuaAdapter {
public:
    using TextHandler = std::function<void(std::string_view text)>;

    virtual ~ILuaAdapter() = default;

    // The program's own; null as long as it sets none.
    static const Ref<ILuaAdapter>& DefaultAdapter();
    static void SetDefaultAdapter(Ref<ILuaAdapter> adapter);

    // `logHandler` gets what scripts print, `errorHandler` what the engine reports. Either may be null.
    virtual Ref<ILuaSystem> CreateLuaSystem(TextHandler logHandler, TextHandler errorHandler) = 0;

    // The next one to ask for a file reads it again.
    virtual void ClearFileCache() = 0;
    virtual void RemoveFileCache(std::string_view file) = 0;

    // These two raise NotSupportedException in adapters without them. A file that cannot be read gives
    // nothing.
    virtual std::optional<std::vector<std::uint8_t>> GetOrLoadFileBytes(std::string_view file);
    // The types of the inner objects that are no plain values.
    virtual std::vector<const TypeInfo*> GetInnerTypes() const;
};

}  // namespace Varnis
