#pragma once

#include "framework/core/base/Ref.h"
#include "framework/core/types/Value.h"

namespace Varnis {

class ILuaSystem;

// A table or a function of a Lua system, as the program holds it. Such a wrapper is cheap and made afresh
// each time, so several may stand for one table. It keeps its system, and belongs to the system's thread.
class ILuaObject : public Object {
public:
    virtual Ref<ILuaSystem> System() const = 0;

    // Gives up what stands behind the wrapper, for every other wrapper of it, too. The destructor does not.
    virtual void Dispose() = 0;
};

}  // namespace Varnis
