/*
 * Sorts pairs of words into two maps, one for texts and one for curves, and looks values up by
 * name. Read lets the list of known names decide which map a pair belongs to, and refuses what
 * fits neither; the lookups answer a missing name with null or the caller's fallback.
 */
#include "tools/art/sound/Options.h"

#include <algorithm>

namespace Art {

void Options::Read(std::span<const std::string> words, const Place& place,
                   std::initializer_list<std::string_view> known) {
    const auto isKnown = [&](const std::string& name) {
        return std::find(known.begin(), known.end(), name) != known.end();
    };
    for (std::size_t i = 0; i < words.size(); i += 2) {
        const std::string& name = words[i];
        // The "$" stands only in `known`: an entry "$x" lets the line say "x".
        const bool isText = isKnown("$" + name);
        if (!isText && !isKnown(name)) Refuse(place, "there is no \"" + name + "\" here");
        if (i + 1 == words.size()) Refuse(place, "\"" + name + "\" has no value");
        const std::string& text = words[i + 1];
        if (isText) {
            // A name that comes twice keeps its last value, here and for curves, also over several
            // calls of Read.
            texts_[name] = text;
        } else if (const auto curve = Curve::Read(text)) {
            curves_.insert_or_assign(name, *curve);
        } else {
            Refuse(place, "\"" + text + "\" is no value for \"" + name + "\"");
        }
    }
}

const Curve* Options::Find(std::string_view name) const {
    const auto found = curves_.find(name);
    return found != curves_.end() ? &found->second : nullptr;
}

double Options::Number(std::string_view name, double otherwise) const {
    const Curve* const curve = Find(name);
    return curve != nullptr ? curve->At(0, 1) : otherwise;
}

std::string Options::Text(std::string_view name, std::string_view otherwise) const {
    const auto found = texts_.find(name);
    return found != texts_.end() ? found->second : std::string(otherwise);
}

}  // namespace Art
