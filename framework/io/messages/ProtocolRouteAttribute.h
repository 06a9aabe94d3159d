#pragma once

#include <utility>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"

namespace Varnis::Protocol {

// Marks a message between services: `From` sends it ("*" for any service), `To` receives it.
class ProtocolRouteAttribute : public AttributeOf<ProtocolRouteAttribute> {
public:
    ProtocolRouteAttribute(Text from, Text to) : From(std::move(from)), To(std::move(to)) {}

    const Text From;
    const Text To;
};

}  // namespace Varnis::Protocol
