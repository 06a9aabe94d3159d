#pragma once

#include "framework/core/types/AttributeOf.h"
#include "framework/reflect/xml/Xml.schema.h"

namespace Varnis {

// Decides whether XmlSerializer writes and reads a field or a property. Without this mark it takes public
// fields and nothing else.
class XmlSerializableAttribute : public AttributeOf<XmlSerializableAttribute> {
public:
    explicit XmlSerializableAttribute(XmlProperty prop = XmlProperty::Mark) : Prop(prop) {}

    XmlProperty Prop;

    bool IgnoreClone() const { return (Prop & XmlProperty::IgnoreClone) != XmlProperty::Mark; }
    bool NoSerialize() const { return (Prop & XmlProperty::NoSerialize) != XmlProperty::Mark; }
};

}  // namespace Varnis
