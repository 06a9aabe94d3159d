#pragma once

#include <cstdint>

#include "framework/engine/resource/pool/IPoolable.h"

namespace Code::System::AB {

// Counts how many users an object has.
class Reference : public Pool::IPoolable {
public:
    std::int32_t RefCount() const noexcept { return refCount_; }
    void Retain() noexcept { ++refCount_; }
    void Release() noexcept { --refCount_; }

    void Clear() final {
        OnClear();
        refCount_ = 0;
    }
    void Dispose() final {
        Clear();
        Disposing();
    }

protected:
    // Gives the object back to its pool.
    virtual void Disposing() = 0;
    virtual void OnClear() = 0;

private:
    std::int32_t refCount_ = 0;
};

enum class LoaderStatus : std::int32_t {
    Invalid,    // idle in its pool
    Inited,     // nothing is loaded
    Started,    // loads in the background
    Completed,  // with or without a result
};

// Loads one thing for all who ask for it. It belongs to a LoaderQueue.
class Loader : public Reference {
public:
    LoaderStatus Status() const noexcept { return status_; }

protected:
    void OnClear() override {
        status_ = LoaderStatus::Invalid;
        isInLoadingQueue_ = false;
        isInUnloadingQueue_ = false;
    }

    LoaderStatus status_ = LoaderStatus::Invalid;

private:
    template <class TLoader>
    friend class LoaderQueue;

    bool isInLoadingQueue_ = false;
    bool isInUnloadingQueue_ = false;
};

}  // namespace Code::System::AB
