#include "framework/io/stream/PrimitiveInput.h"

namespace Varnis::IO {

bool PrimitiveInput::LoadLongCode(std::uint64_t& code) {
    // Near the end of the window, the virtual operations read byte by byte instead.
    const std::uint8_t* next = Window().Peek(VLQEdian::MostBytes);
    if (next == nullptr) return false;
    if (next[1] < 0x80) {  // most numbers of several bytes have two
        code = (next[0] & 0x7Fu) | static_cast<std::uint32_t>(next[1]) << 7;
        Window().Read(2);
        return true;
    }
    const std::uint8_t* first = next;
    code = VLQEdian::ReadCode([&next] { return *next++; });
    Window().Read(static_cast<std::size_t>(next - first));
    return true;
}

}  // namespace Varnis::IO
