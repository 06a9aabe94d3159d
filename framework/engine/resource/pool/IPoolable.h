#pragma once

#include <cstdint>
#include <memory>

namespace Code::System::Pool {

// Can be emptied for its next use.
class ICleanable {
public:
    virtual ~ICleanable() = default;

    virtual void Clear() = 0;
    // The owner needs it no more. What comes from a pool goes back there.
    virtual void Dispose() = 0;
};

// Base of what lives in an ObjectPool. By its Dispose it resets itself, then gives itself to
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
