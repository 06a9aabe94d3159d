/*
 * Throws a FormatException that reads "file:line: reason", so Refuse does not return.
 */
#include "tools/art/sound/Place.h"

#include "framework/core/base/Exceptions.h"

namespace Art {

void Refuse(const Place& place, const std::string& reason) {
    throw Varnis::FormatException(place.file + ":" + std::to_string(place.line) + ": " + reason);
}

}  // namespace Art
