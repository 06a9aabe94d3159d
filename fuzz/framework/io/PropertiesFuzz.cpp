#include "framework/io/Properties.h"
#include "fuzz/framework/reflect/Rewriting.h"

using namespace Varnis;

void Try(std::string_view input) {
    const Properties properties = Properties::ParseText(input);

    // Values cannot go on in the next line here: a value that ends with the mark for that would be lost.
    const PropertiesFormat format{.LinkNextLine = ""};
    CheckRewriting(input, [&](std::string_view text) {
        return Properties::ParseText(text, format).ToString(format, "");
    });

    CheckRewriting(properties.ToString(), [](std::string_view text) {
        const auto gauge = Properties::ParseText(text).CreateInstance<Samples::Ship::Gauge>();
        RequireNames(gauge);
        RequireElements(gauge);
        Properties fields;
        fields.SaveFields(*gauge);
        return fields.ToString();
    });
}
