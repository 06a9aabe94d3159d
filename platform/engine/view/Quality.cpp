/*
 * Describes the hardware by asking the painter and the operating system, and picks a quality level
 * from it.
 */
#include "platform/engine/view/Quality.h"

#include <thread>
#include <unistd.h>

#include "platform/engine/Application.h"

namespace Engine {

Quality Quality::For(const Machine& machine) {
    return Of(machine.DrawsInSoftware ? 0 : 3);
}

Machine Machine::Describe() {
    const IPainter* const painter = Application::Current().Painter();
    // Without a painter, DrawsInSoftware stays false, so For would choose level 3.
    Machine machine = painter ? painter->DescribeGraphics() : Machine();
    const auto pages = static_cast<std::uint64_t>(sysconf(_SC_PHYS_PAGES));
    const auto bytes = static_cast<std::uint64_t>(sysconf(_SC_PAGE_SIZE));
    // Multiplied in 64 bits before the shift: 2097152 pages of 4096 bytes give 8192.
    machine.Megabytes = static_cast<std::uint32_t>(pages * bytes >> 20);
    machine.Processors = std::thread::hardware_concurrency();
    return machine;
}

}  // namespace Engine
