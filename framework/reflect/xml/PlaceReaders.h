#pragma once

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Most of the time that objects take to be read goes into single values. This puts one into its place from
// plain text, as Parser reads it, but mostly without a boxed value between.
class PlaceReader {
public:
    // Reads nothing.
    PlaceReader() = default;
    // For all places of one kind. Some types need more than a plain text, and have none.
    explicit PlaceReader(const PlaceAccess& access);

    explicit operator bool() const { return read_ != nullptr; }
    // A text that does not convert leaves zero.
    void Read(const char* text, void* place) const { read_(text, *access_, place); }

private:
    const PlaceAccess* access_ = nullptr;
    void (*read_)(const char* text, const PlaceAccess& access, void* place) = nullptr;
};

}  // namespace Varnis
