/*
 * Stores an object as XML text behind its length, and reads such text back.
 */
#include "framework/io/xml/XmlObjectStream.h"

#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

void PutXmlObject(IOutputStream& output, const Value& value) {
    if (value.IsNull()) return output.PutS32(-1);
    // Invalid UTF-8 is replaced before the size is taken, because the replacement can change the
    // number of bytes.
    const std::string text = ReplaceInvalidUtf8(XmlUtil::ObjectToXmlString(value, "root"));
    output.PutS32(static_cast<std::int32_t>(text.size()));
    output.PutRawBytes(BytesOf(text));
}

Text GetXmlText(IInputStream& input) {
    const std::int32_t size = input.GetS32();
    return size < 1 ? Text() : Text(ReplaceInvalidUtf8(AsText(input.GetRawBytes(size))));
}

}  // namespace Varnis::IO
