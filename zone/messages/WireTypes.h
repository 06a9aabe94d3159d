#pragma once

#include <optional>

#include "framework/core/components/BitSet.h"
#include "framework/reflect/geometry/GeometryTypes.h"

namespace Orbel::Data::Message {

// A place that a message may have or not. Its body is the place alone: a flag of the message tells whether it
// travels.
struct OptionalVector3 : std::optional<Varnis::Geometry::Vector3> {
    using optional::optional;
    using optional::operator=;

    template <class Archive>
    void io(Archive& archive) {
        if constexpr (!Archive::IsWriting) emplace();
        value().io(archive);
    }
};

}  // namespace Orbel::Data::Message

DESCRIBE_TYPE(Orbel::Data::Message::OptionalVector3);
DESCRIBE_TYPE(Varnis::BitSet8);
