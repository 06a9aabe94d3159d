/*
 * Lets assets without fields to store inherit an empty description.
 */
#include "platform/engine/assets/Asset.h"

namespace Engine {

void Asset::Describe(Fields&) {}

}  // namespace Engine
