#pragma once

#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/reflect/xml/XmlObjects.h"

// Objects as XML inside binary data: an S32 with the number of bytes, then the text in UTF-8. Null is -1. The
// limit for blocks of bytes does not apply here.
namespace Varnis::IO {

void PutXmlObject(IOutputStream& output, const Value& value);

// Null if there is no object.
Text GetXmlText(IInputStream& input);

// T is the C++ type of a field that holds the object, such as Ref<Record>; its default is returned if there
// is no object. Text that is no XML raises an XmlException.
template <class T>
T GetXmlObject(IInputStream& input) {
    const Text text = GetXmlText(input);
    return text.IsNull() ? T() : XmlUtil::XmlTextToObject<T>(text);
}

}  // namespace Varnis::IO
