/*
 * Sends the input through the XML reader and writer in several ways: as text, as bytes, with
 * macros and includes expanded, and as a Ship object. Each result goes to CheckRewriting.
 */
#include "framework/core/util/Utf16.h"
#include "framework/io/xml/XmlUtil.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace XmlUtil;
using Samples::Ship::Ship;

void Try(std::string_view input) {
    const auto asDocument = [](std::string_view text) { return ToXmlString(FromString(text)); };
    CheckRewriting(input, asDocument);
    // As bytes, in the encoding that the document names.
    CheckRewriting(input, [](std::string_view text) { return ToXmlString(LoadXML(BytesOf(text))); });

    // Every name that a document includes leads to the document itself.
    SetMacroLimit(1 << 20);
    const auto load = [&](const pugi::xml_node&) { return FromString(input); };
    XmlDocument expanded;
    try {
        expanded = FromString(input);
        ProcessMacroDefine(expanded);
        IncludeXML(expanded, load);
    } catch (const Exception&) {
        // Input that cannot be parsed or expanded ends here, before the last two checks.
        return;
    }
    // Starts from the text of the expanded document, not from the input.
    CheckRewriting(ToXmlString(expanded), asDocument);

    CheckRewriting(input, [](std::string_view text) {
        const auto ship = XmlTextToObject<Ref<Ship>>(text);
        // Raises if an enum value has no name, before the ship is written.
        RequireNames(ship);
        return ObjectToXmlString(ship);
    });
}
