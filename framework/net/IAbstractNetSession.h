#pragma once

#include <cstdint>

namespace Varnis::Net {

// What every connection tells about itself. Any thread may ask.
class IAbstractNetSession {
public:
    virtual ~IAbstractNetSession() = default;

    virtual bool IsConnected() const = 0;
    // Both count since the object was made, over all its connections.
    virtual std::int64_t TotalSentBytes() const = 0;
    virtual std::int64_t TotalRecvBytes() const = 0;
};

}  // namespace Varnis::Net
