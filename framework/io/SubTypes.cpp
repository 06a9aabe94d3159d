/*
 * Walks up from the parent of each codec's type and takes the codec if it meets the wanted type
 * before the chain ends.
 */
#include "framework/io/SubTypes.h"

namespace Varnis::IO::IOUtil {

void GetAllSubTypes(const ISerializerFactory& codec, const TypeInfo& base_type,
                    std::vector<Ref<const TypeCodec>>& sub_types) {
    for (const Ref<const TypeCodec>& type : codec.AllTypes()) {
        const TypeInfo* base = type->MessageType.Base();
        while (base != nullptr && *base != base_type) base = base->Base();
        if (base != nullptr) sub_types.push_back(type);
    }
}

}  // namespace Varnis::IO::IOUtil
