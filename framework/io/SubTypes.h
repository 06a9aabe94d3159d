#pragma once

#include <vector>

#include "framework/io/stream/IExternalizableFactory.h"

namespace Varnis::IO::IOUtil {

// Appends the codecs of all classes that derive from `base_type`, directly or not, in the order of the
// factory. The type itself is none of them, and classes that have it as an interface do not count.
void GetAllSubTypes(const ISerializerFactory& codec, const TypeInfo& base_type,
                    std::vector<Ref<const TypeCodec>>& sub_types);

}  // namespace Varnis::IO::IOUtil
