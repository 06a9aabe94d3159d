#pragma once

#include "framework/core/base/Ref.h"

namespace Quen {

// Base of the arguments with which a window is opened.
class IArgs {
public:
    virtual ~IArgs() = default;
};

}  // namespace Quen
