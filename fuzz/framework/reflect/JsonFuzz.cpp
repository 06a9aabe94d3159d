/*
 * Decodes a Ship from JSON and encodes it again for CheckRewriting, refusing ships with enum
 * values that have no name.
 */
#include "framework/reflect/json/JsonUtil.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using Samples::Ship::Ship;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view text) {
        const auto ship = JsonUtil::DecodeObject<Ref<Ship>>(text);
        RequireNames(ship);
        return JsonUtil::EncodeObject<Ref<Ship>>(ship);
    });
}
