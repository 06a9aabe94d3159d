#pragma once

#include "framework/core/collections/HashMap.h"
#include "framework/reflect/text/ITextConverter.h"

namespace Varnis {

// A converter for each type of single values: texts, characters, bytes, booleans, integers, floats, decimals,
// date-times, time spans, big integers and every enumeration.
//
// They write what Parser writes, except that floats always have their general format. Reading is stricter: an
// integer is a sign and digits, a bool is "True" or "False" in upper or lower case, and a text that does not
// fit raises an error. Any number of threads may use a set to which nothing is added any more.
class TextConverters {
public:
    TextConverters();
    virtual ~TextConverters() = default;

    // Replaces the converter for the same type.
    void Regist(Ref<const ITextConverter> converter);

    // The converter for exactly this type. False, and a null `converter`, if there is none.
    virtual bool TryGetConverter(const TypeInfo& type, const ITextConverter*& converter) const;

    // Null if there is no converter. An error names the text and the type.
    Value Decode(const TypeInfo& type, const Text& text) const;
    // Uses the converter for the value's own type, whatever `type` is. Empty if there is no converter. A null
    // value raises NullReferenceException.
    Text Encode(const TypeInfo& type, const Value& value) const;

private:
    HashMap<const TypeInfo*, Ref<const ITextConverter>> converters_;
    Ref<const ITextConverter> enumConverter_;
};

}  // namespace Varnis
