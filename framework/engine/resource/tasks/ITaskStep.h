#pragma once

#include <cstdint>
#include <string>

#include "framework/engine/resource/pool/IPoolable.h"

namespace Code::System::Resource {

// A piece of work in a Task, such as a load. If its receiver still waits, Dispose tells it that there is no
// result, and gives back what was made for it.
class ITaskStep : public Pool::IPoolable {
public:
    // The address of the resource.
    virtual const std::string& Url() const = 0;
    virtual bool IsCompleted() const = 0;

    // Begins the work. With `bAsync` it goes on in the background. Otherwise everything is done when the call
    // returns.
    virtual void Start(bool bAsync) = 0;
    // Gives the result to its receiver, which owns it from then on.
    virtual void Invoke(std::int64_t serial) = 0;
};

}  // namespace Code::System::Resource
