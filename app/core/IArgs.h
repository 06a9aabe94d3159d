#pragma once

#include "framework/core/base/Ref.h"

namespace Quen {

// Base of what a window is opened with.
class IArgs {
public:
    virtual ~IArgs() = default;
};

}  // namespace Quen
