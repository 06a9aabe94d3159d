#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "framework/core/base/Text.h"
#include "framework/core/collections/HashMap.h"

namespace Varnis {

// How property text is written. An empty LinkNextLine or Comment means that there is no such mark.
struct PropertiesFormat {
    std::string Separator = "=";
    std::string LinkNextLine = "\\";  // at the end of a line that goes on in the next one
    std::string NextLine = "\n";
    std::string Comment = "#";  // at the beginning of a line

    static const PropertiesFormat& Default();
};

// Texts by key, read from lines such as "key = value".
class Properties : public HashMap<Text, Text> {
public:
    using HashMap::HashMap;

    // Stores the entries of a text over those already here; of equal keys the last one counts. Lines that are
    // comments or have no separator are skipped. Returns how many lines stored an entry.
    std::int32_t TryParseText(std::string_view text,
                              const PropertiesFormat& format = PropertiesFormat::Default());

    // The same for one line that is not continued; true when it stored an entry.
    bool TryParseLine(std::string_view line, const PropertiesFormat& format = PropertiesFormat::Default());
};

}  // namespace Varnis
