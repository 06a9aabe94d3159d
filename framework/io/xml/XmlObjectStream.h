#pragma once

#include "framework/io/stream/IInputStream.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/reflect/xml/XmlObjects.h"

// Objects as XML within binary data: an S32 with the number of bytes, then the text in UTF-8. Null is -1. The
// limit for blocks of bytes does not count here.
namespace Varnis::IO {

void PutXmlObject(IOutputStream& output, const Value& value);

// Null when there is none.
Text GetXmlText(IInputStream& input);

// T is a C++ type of places; its default when there is no object. Text that is no XML raises an XmlException.
template <class T>
T GetXmlObject(IInputStream& input) {
    const Text text = GetXmlText(input);
    return text.IsNull() ? T() : XmlUtil::XmlTextToObject<T>(text);
}

}  // namespace Varnis::IO
