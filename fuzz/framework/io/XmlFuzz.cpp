#include "framework/core/util/Utf16.h"
#include "framework/io/xml/XmlUtil.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace XmlUtil;
using Samples::Ship::Ship;

void Try(std::string_view input) {
    const auto asDocument = [](std::string_view text) { return ToXmlString(FromString(text)); };
    CheckRewriting(input, asDocument);
    // In whatever encoding it names.
    CheckRewriting(input, [](std::string_view text) { return ToXmlString(LoadXML(BytesOf(text))); });

    // Each document includes itself under every name that it gives.
    SetMacroLimit(1 << 20);
    const auto load = [&](const pugi::xml_node&) { return FromString(input); };
    XmlDocument expanded;
    try {
        expanded = FromString(input);
        ProcessMacroDefine(expanded);
        IncludeXML(expanded, load);
    } catch (const Exception&) {
        return;
    }
    CheckRewriting(ToXmlString(expanded), asDocument);

    CheckRewriting(input, [](std::string_view text) {
        const auto ship = XmlTextToObject<Ref<Ship>>(text);
        RequireNames(ship);
        return ObjectToXmlString(ship);
    });
}
