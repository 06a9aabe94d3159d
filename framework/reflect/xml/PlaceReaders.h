#pragma once

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Puts a single value from plain text into its place, as Parser reads it, but mostly without a boxed value
// between. Objects consist mainly of such values, so this decides how fast they are read.
class PlaceReader {
public:
    // Has no function to read with, and converts to false.
    PlaceReader() = default;
    // For places of one type. Converts to false for a type that needs more than a plain text.
    explicit PlaceReader(const PlaceAccess& access);

    explicit operator bool() const { return read_ != nullptr; }
    // A text that does not convert leaves zero.
    void Read(const char* text, void* place) const { read_(text, *access_, place); }

private:
    const PlaceAccess* access_ = nullptr;
    void (*read_)(const char* text, const PlaceAccess& access, void* place) = nullptr;
};

}  // namespace Varnis
