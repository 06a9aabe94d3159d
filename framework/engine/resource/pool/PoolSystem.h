#pragma once

#include <memory>
#include <typeindex>
#include <typeinfo>

#include "framework/engine/resource/pool/IPoolable.h"

namespace Code::System::Pool {

// All pools of the process, one for each type. When memory runs low, they free their idle objects. Main
// thread only.
class PoolSystem {
public:
    // The only T, which is made on first use and never destroyed.
    template <class T>
    static T& GetOrCreate() {
        std::unique_ptr<ICleanable>& pool = PoolOf(typeid(T));
        if (!pool) pool = std::make_unique<T>();
        return static_cast<T&>(*pool);
    }

    static void Clear();

    static void ReportSecondRelease();

private:
    static void ApplicationOnLowMemory() { Clear(); }
    static std::unique_ptr<ICleanable>& PoolOf(std::type_index type);
};

}  // namespace Code::System::Pool
