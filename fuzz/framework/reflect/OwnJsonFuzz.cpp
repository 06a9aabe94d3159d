/*
 * Turns plain JSON into a Ship and back with the own JSON format, for CheckRewriting, refusing
 * unnamed enum values.
 */
#include "framework/reflect/json/PlainJson.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using Samples::Ship::Ship;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view text) {
        const Value ship = JsonUtil::FromOwnJson(JsonUtil::FromPlainJson(text), TypeOf<Ship>());
        RequireNames(ship);
        return JsonUtil::ToOwnJson(ship);
    });
}
