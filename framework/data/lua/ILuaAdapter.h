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

// A way to run Lua. An adapter makes Lua systems that are independent of each other. Script files are read
// once for all of them.
class ILuaAdapter {
public:
    using TextHandler = std::function<void(std::string_view text)>;

    virtual ~ILuaAdapter() = default;

    // The adapter of the program; null until one is set.
    static const Ref<ILuaAdapter>& DefaultAdapter();
    static void SetDefaultAdapter(Ref<ILuaAdapter> adapter);

    // `logHandler` gets what scripts print, `errorHandler` the errors that the adapter reports. Both may be
    // null.
    virtual Ref<ILuaSystem> CreateLuaSystem(TextHandler logHandler, TextHandler errorHandler) = 0;

    // Forgets the script files that were read, or one of them. The next use reads the file again.
    virtual void ClearFileCache() = 0;
    virtual void RemoveFileCache(std::string_view file) = 0;

    // The content of a script file; nothing when it cannot be read. Raises NotSupportedException in adapters
    // without this function, as GetInnerTypes does.
    virtual std::optional<std::vector<std::uint8_t>> GetOrLoadFileBytes(std::string_view file);
    // The types of those inner objects (see ILuaSystem) that are no plain values.
    virtual std::vector<const TypeInfo*> GetInnerTypes() const;
};

}  // namespace Varnis
