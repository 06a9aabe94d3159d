#pragma once

#include "framework/core/base/Exceptions.h"

namespace Varnis {

// Raises an E with its usual text or the given one. The making of an error takes so much code that a short
// function which does it itself is no longer inlined, so whatever runs often leaves it to these.
template <class E>
[[noreturn, gnu::cold, gnu::noinline]] void Throw() {
    throw E();
}
template <class E>
[[noreturn, gnu::cold, gnu::noinline]] void Throw(const char* message) {
    throw E(message);
}

}  // namespace Varnis
