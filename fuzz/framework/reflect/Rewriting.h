#pragma once

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/Value.h"
#include "fuzz/framework/reflect/Ship.schema.h"

// A fuzz target tries one reader with every input that the fuzzer makes up. It defines only this function.
void Try(std::string_view input);

// No text form keeps a number that has no name in its enumeration: raises an ArgumentException if there is
// one.
void RequireNames(const Varnis::Value& data);

// `rewrite` reads a text or bytes and returns what it writes of them. It may refuse the input with an
// Exception, but then it has to read what it wrote itself, and write the same again.
template <class Rewrite>
void CheckRewriting(std::string_view input, Rewrite rewrite) {
    std::string written;
    try {
        written = rewrite(input);
    } catch (const Varnis::Exception&) {
        return;
    }
    const std::string again = rewrite(written);
    if (again == written) return;
    std::fprintf(stderr, "What was read of\n%s\nis written as\n%s\n", written.c_str(), again.c_str());
    std::abort();
}
