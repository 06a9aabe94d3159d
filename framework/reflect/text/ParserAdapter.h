#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// Turns texts into values of any type and back. Parser converts through the current adapter.
class ParserAdapter {
public:
    virtual ~ParserAdapter() = default;

    // False if the text is no value of the type; what `value` is then depends on the adapter.
    virtual bool TryParse(const Text& text, const TypeInfo& type, Value& value) const = 0;
    virtual Text ToString(const Value& value) const = 0;
};

}  // namespace Varnis
