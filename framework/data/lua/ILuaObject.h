#pragma once

#include "framework/core/base/Ref.h"
#include "framework/core/types/Value.h"

namespace Varnis {

class ILuaSystem;

// A table or a function of a Lua system, for use in C++. Such a wrapper is cheap and made anew for each
// access, so several of them may stand for one table. It keeps its system alive, and belongs to the system's
// thread.
class ILuaObject : public Object {
public:
    virtual Ref<ILuaSystem> System() const = 0;

    // What this does depends on the adapter: it may empty the table for all its wrappers, make only this
    // wrapper unusable, or do nothing. The destructor does none of that.
    virtual void Dispose() = 0;
};

}  // namespace Varnis
