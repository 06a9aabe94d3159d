#include "framework/io/stream/IOutputStream.h"

namespace Varnis::IO {

bool IOutputStream::StoreCode(std::uint64_t code) {
    std::uint8_t* place = Window().Write(VLQEdian::SizeOfCode(code));
    if (place != nullptr) VLQEdian::WriteCode(code, place);
    return place != nullptr;
}

}  // namespace Varnis::IO
