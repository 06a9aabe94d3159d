#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <variant>
#include <vector>

#include "platform/lockstep/stream/BitStream.h"

namespace Varnis::Rooms {

using Property = std::variant<std::int32_t, bool, float, std::vector<std::int32_t>>;
// The values that all members of a room share, by name.
using Properties = std::map<std::string, Property, std::less<>>;

void Serialize(Lockstep::BitStream& stream, std::string& text);
void Serialize(Lockstep::BitStream& stream, Property& value);
void Serialize(Lockstep::BitStream& stream, Properties& properties);

// How much of a room's limit for properties this one takes, in bytes.
std::size_t SizeOf(const std::string& key, const Property& value);

}  // namespace Varnis::Rooms
