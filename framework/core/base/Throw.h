#pragma once

#include "framework/core/base/Exceptions.h"

namespace Varnis {

// Raises an E with its default text or the given one. Functions that run often use these in place of `throw`:
// the code that makes an error is so long that the compiler would no longer inline them.
template <class E>
[[noreturn, gnu::cold, gnu::noinline]] void Throw() {
    throw E();
}
template <class E>
[[noreturn, gnu::cold, gnu::noinline]] void Throw(const char* message) {
    throw E(message);
}

}  // namespace Varnis
