#pragma once

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "framework/core/base/Exceptions.h"
#include "framework/core/types/Value.h"
#include "fuzz/framework/reflect/Ship.schema.h"

// Each fuzz target defines this function. It tries one reader with an input of the fuzzer.
void Try(std::string_view input);

// These raise an ArgumentException for data that some forms cannot keep. RequireNames: no text form keeps a
// number that has no name in its enumeration. RequireElements: text values lose empty collections, except
// those of bytes.
void RequireNames(const Varnis::Value& data);
void RequireElements(const Varnis::Value& data);

// `rewrite` reads a text or bytes, and returns what it writes after that. It may refuse the input with an
// Exception. Otherwise it has to accept its own result, and return the same again.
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
