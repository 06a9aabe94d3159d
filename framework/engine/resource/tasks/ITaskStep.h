#pragma once

#include <cstdint>
#include <string>

#include "framework/engine/resource/pool/IPoolable.h"

namespace Code::System::Resource {

// A piece of work that a Task does, such as a load. Its Dispose tells a receiver who has not heard of the end
// yet that there is no result, and gives back what was made for him.
class ITaskStep : public Pool::IPoolable {
public:
    // Where what it works for comes from.
    virtual const std::string& Url() const = 0;
    virtual bool IsCompleted() const = 0;

    // Begins the work. With `bAsync` that takes its time; otherwise all is done when the call returns.
    virtual void Start(bool bAsync) = 0;
    // Hands the result to its receiver, who owns it from then on.
    virtual void Invoke(std::int64_t serial) = 0;
};

}  // namespace Code::System::Resource
