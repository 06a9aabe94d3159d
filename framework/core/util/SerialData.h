#pragma once

#include <cstdint>

#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Base of data objects that carry a serial number, by which others refer to them.
class SerialData : public Object {
public:
    // 0 as long as the object has none. The name mSN also appears in texts that objects are written to.
    std::uint32_t mSN = 0;

    // Writes or reads the number. Streams call it right before the object's own body.
    template <class Archive>
    void ioBefore(Archive& archive) {
        archive.U32(mSN);
    }

    // Gives every SerialData that can be reached from `alldata` a number of its own: through public fields,
    // elements of lists and arrays, and values of maps. Objects that have a number keep it; of several with
    // the same number only the first one does.
    static void GenAllSerialNumber(const Value& alldata);

protected:
    SerialData() = default;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::SerialData);
