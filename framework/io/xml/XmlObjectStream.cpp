#include "framework/io/xml/XmlObjectStream.h"

#include <algorithm>
#include <vector>

#include "framework/core/util/Utf16.h"

namespace Varnis::IO {

void PutXmlObject(IOutputStream& output, const Value& value) {
    if (value.IsNull()) return output.PutS32(-1);
    const std::string text = ReplaceInvalidUtf8(XmlUtil::ObjectToXmlString(value, "root"));
    output.PutS32(static_cast<std::int32_t>(text.size()));
    output.PutRawBytes(BytesOf(text));
}

Text GetXmlText(IInputStream& input) {
    const std::int32_t size = input.GetS32();
    if (size < 1) return nullptr;
    // Memory is taken for what really comes.
    constexpr std::size_t Block = 65536;
    std::vector<std::uint8_t> bytes;
    for (std::size_t rest = static_cast<std::size_t>(size); rest > 0;) {
        const std::size_t count = std::min(rest, Block);
        bytes.resize(bytes.size() + count);
        input.GetRawBytes(std::span(bytes).last(count));
        rest -= count;
    }
    return ReplaceInvalidUtf8(AsText(bytes));
}

}  // namespace Varnis::IO
