#pragma once

#include <utility>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"

namespace Varnis::Protocol {

// Of a message between services: who sends it ("*" for anyone) and who receives it.
class ProtocolRouteAttribute : public AttributeOf<ProtocolRouteAttribute> {
public:
    ProtocolRouteAttribute(Text from, Text to) : From(std::move(from)), To(std::move(to)) {}

    const Text From;
    const Text To;
};

}  // namespace Varnis::Protocol
