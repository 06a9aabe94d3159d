#pragma once

#include <string>

#include "framework/core/types/ITextual.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/IExternalizable.h"

namespace Varnis::Protocol {

// Base of all messages of a protocol. ToString is for logs; unless overridden it gives the full name of the
// class.
class INetProtocol : public virtual IO::ISerializable, public ITextual {
public:
    std::string ToString() const override;
};

}  // namespace Varnis::Protocol

DESCRIBE_TYPE(Varnis::Protocol::INetProtocol);
