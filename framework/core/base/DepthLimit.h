#pragma once

namespace Varnis {

// How many values may stand one inside the other in all that is read, written, copied or walked through. A
// graph that leads back to itself so ends in an error, not with the stack.
inline constexpr int DepthLimit = 256;

}  // namespace Varnis
