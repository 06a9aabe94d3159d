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

// These raise an ArgumentException for data that holds what a form loses. No text form keeps a number without
// a name in its enumeration. To text values, an empty collection of anything but bytes is none.
void RequireNames(const Varnis::Value& data);
void RequireElements(const Varnis::Value& data);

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
