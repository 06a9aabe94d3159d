#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// The text form of a type, or of a family of types, that has none built in. See Parser::RegistParser.
class TypeParserAdapter {
public:
    virtual ~TypeParserAdapter() = default;

    virtual const TypeInfo& ParserType() const = 0;

    // True for a family of types: the adapter then serves all types that Accept allows. Otherwise it serves
    // exactly ParserType.
    virtual bool IsAssignableFrom() const { return false; }
    virtual bool Accept(const TypeInfo& type) const { return type == ParserType(); }

    virtual bool TryParse(const Text& text, Value& value) const = 0;
    virtual Text ToString(const Value& value) const = 0;
};

}  // namespace Varnis
