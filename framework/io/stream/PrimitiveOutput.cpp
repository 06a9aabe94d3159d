#include "framework/io/stream/PrimitiveOutput.h"

namespace Varnis::IO {

bool PrimitiveOutput::StoreCode(std::uint64_t code) {
    std::uint8_t* place = Window().Write(VLQEdian::SizeOfCode(code));
    if (place != nullptr) VLQEdian::WriteCode(code, place);
    return place != nullptr;
}

}  // namespace Varnis::IO
