/*
 * Parses plain JSON and writes it again, with no object type involved, for CheckRewriting.
 */
#include "framework/reflect/json/PlainJson.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

void Try(std::string_view input) {
    CheckRewriting(
        input, [](std::string_view text) { return JsonUtil::ToPlainJson(JsonUtil::FromPlainJson(text)); });
}
