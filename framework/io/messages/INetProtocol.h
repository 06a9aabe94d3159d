#pragma once

#include <string>

#include "framework/core/types/ITextual.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/io/stream/IExternalizable.h"

namespace Varnis::Protocol {

// Every message of a protocol. Its text is for logs: at first the full name of its class.
class INetProtocol : public virtual IO::ISerializable, public ITextual {
public:
    std::string ToString() const override;
};

}  // namespace Varnis::Protocol

DESCRIBE_TYPE(Varnis::Protocol::INetProtocol);
