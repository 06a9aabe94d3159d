#pragma once

#include "framework/core/collections/HashMap.h"
#include "framework/reflect/text/ITextConverter.h"

namespace Varnis {

// A converter for each type of single values: texts, characters, bytes, booleans, integers, floats, decimals,
// date-times, time spans, big integers and every enumeration.
//
// They write what Parser writes (but floats always in their general form) and are strict where it is lenient:
// integers are a sign and digits, booleans "True" or "False" in any case, and what does not fit raises an
// error. Any number of threads may use a finished set.
class TextConverters {
public:
    TextConverters();
    virtual ~TextConverters() = default;

    // Replaces the one for the same type.
    void Regist(Ref<const ITextConverter> converter);

    // The converter for exactly this type. False, and null, when there is none.
    virtual bool TryGetConverter(const TypeInfo& type, const ITextConverter*& converter) const;

    // Null when there is no converter. A failure raises one error that names the text and the type.
    Value Decode(const TypeInfo& type, const Text& text) const;
    // By the value's own type, whatever `type` says; empty when there is no converter. Null raises
    // NullReferenceException.
    Text Encode(const TypeInfo& type, const Value& value) const;

private:
    HashMap<const TypeInfo*, Ref<const ITextConverter>> converters_;
    Ref<const ITextConverter> enumConverter_;
};

}  // namespace Varnis
