#pragma once

#include "framework/core/base/Disposable.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis::Components {

// Base of the components in a ComponentCollection. Every component class that can be created or looked up is
// described with DESCRIBE_TYPE.
class IComponent : public Object, public Disposable {};

}  // namespace Varnis::Components
