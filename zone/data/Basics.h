#pragma once

#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

namespace Varnis {

template <class T>
class ArrayList;
template <class K, class V>
class HashMap;
struct FuncTable;

namespace IO {}
namespace Geometry {}
namespace EventTrigger {}

}  // namespace Varnis

// The names that nearly all of the zones' code uses.
namespace Orbel::Data {

using Varnis::ArrayList;
using Varnis::FuncTable;
using Varnis::HashMap;
using Varnis::MakeRef;
using Varnis::Object;
using Varnis::Ref;
using Varnis::Text;
using Varnis::TypeInfo;
using Varnis::TypeOf;
using Varnis::Value;

namespace EventTrigger = Varnis::EventTrigger;
namespace Geometry = Varnis::Geometry;
namespace IO = Varnis::IO;

}  // namespace Orbel::Data
