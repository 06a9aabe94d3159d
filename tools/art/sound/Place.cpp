#include "tools/art/sound/Place.h"

#include <stdexcept>

namespace Art {

void Refuse(const Place& place, const std::string& reason) {
    throw std::runtime_error(place.file + ":" + std::to_string(place.line) + ": error: " + reason);
}

}  // namespace Art
