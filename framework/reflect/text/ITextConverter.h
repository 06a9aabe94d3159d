#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Turns the values of one type into text and back. See TextConverters.
class ITextConverter {
public:
    virtual ~ITextConverter() = default;

    virtual const TypeInfo& ParserType() const = 0;

    // A value of another type raises InvalidCastException; only the converter of texts returns null for it.
    virtual Text Encode(const TypeInfo& type, const Value& value) const = 0;
    // A text that does not convert raises an error.
    virtual Value Decode(const TypeInfo& type, const Text& text) const = 0;
};

}  // namespace Varnis
