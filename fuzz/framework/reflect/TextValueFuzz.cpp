#include "framework/reflect/text/Parser.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;
using namespace Samples::Ship;

void Try(std::string_view input) {
    CheckRewriting(input, [](std::string_view text) {
        const auto gauge = Parser::StringToObject<Ref<Gauge>>(text);
        RequireNames(gauge);
        RequireElements(gauge);
        return Parser::ObjectToString(gauge).Str();
    });
    // Texts with brackets may differ after reading them again, so they only have to be readable.
    Parser::ObjectToString(Parser::StringToObject<Ref<Ship>>(input));
}
