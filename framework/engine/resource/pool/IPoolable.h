#pragma once

#include <cstdint>
#include <memory>

namespace Code::System::Pool {

// Can be emptied for its next use.
class ICleanable {
public:
    virtual ~ICleanable() = default;

    virtual void Clear() = 0;
    // To be called when the owner needs the object no more. An object from a pool goes back there.
    virtual void Dispose() = 0;
};

// Base of objects in an ObjectPool. Dispose has to reset the object, and then give it to
// ObjectPool<T>::Release.
class IPoolable : public ICleanable, public std::enable_shared_from_this<IPoolable> {
private:
    template <class T>
    friend class ObjectPoolImpl;
    template <class T>
    friend class Pooled;

    std::uint64_t use_ = 0;  // changes whenever a use ends
    bool isIdle_ = false;
};

}  // namespace Code::System::Pool
