/*
 * Splits each text at its first "=" and stores the trimmed halves as name and value, so " way =
 * a=b " sets "way" to "a=b".
 */
#include "zone/data/moves/AttributesObject.h"

#include "framework/core/util/TextUtils.h"

namespace Orbel::Data::Helper {

void AttributesObject::BindAttributes(const Ref<Varnis::Array<Text>>& attrs) {
    if (attrs == nullptr) return;
    for (const Text& attribute : *attrs) {
        const std::string_view text = attribute.View();
        const std::size_t sign = text.find('=');
        // Without a sign, the length is npos and the whole text becomes the name.
        const Text key = Varnis::CUtils::Trim(text.substr(0, sign));
        SetAttribute(key,
                     sign == text.npos ? Value() : Value(Text(Varnis::CUtils::Trim(text.substr(sign + 1)))));
    }
}

}  // namespace Orbel::Data::Helper
