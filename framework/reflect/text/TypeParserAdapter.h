#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// The text form of one type, or of a family of types, that is not built in. See Parser::RegistParser.
class TypeParserAdapter {
public:
    virtual ~TypeParserAdapter() = default;

    virtual const TypeInfo& ParserType() const = 0;

    // True for a family of types, which are those that Accept takes. Otherwise the adapter serves exactly
    // ParserType.
    virtual bool IsAssignableFrom() const { return false; }
    virtual bool Accept(const TypeInfo& type) const { return type == ParserType(); }

    virtual bool TryParse(const Text& text, Value& value) const = 0;
    virtual Text ToString(const Value& value) const = 0;
};

}  // namespace Varnis
