#include "framework/core/types/TypeName.h"

#include <algorithm>

#include "framework/core/util/TextUtils.h"

namespace Varnis {

namespace {

// Where the first comma outside of brackets stands, or the end. `opening` becomes the place of the last outer
// bracket before it.
std::size_t EndOfPart(std::string_view text, std::size_t& opening) {
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '[' && depth++ == 0) opening = i;
        if (text[i] == ']') --depth;
        if (text[i] == ',' && depth == 0) return i;
    }
    return text.size();
}

// What the brackets around a text hold; nothing when there are none.
std::string_view Content(std::string_view text) {
    return text.size() >= 2 && text.front() == '[' && text.back() == ']' ? text.substr(1, text.size() - 2)
                                                                         : std::string_view();
}

}  // namespace

TypeName TypeName::Of(std::string_view text) {
    text = CUtils::Trim(text);
    std::size_t opening = 0;
    const std::string_view name = CUtils::Trim(text.substr(0, EndOfPart(text, opening)));
    if (opening == 0 || !name.ends_with(']')) return {name};

    TypeName parts{name.substr(0, opening)};
    std::string_view inner = Content(name.substr(opening));
    if (inner.find_first_not_of(',') == std::string_view::npos) {
        parts.Rank = inner.size() + 1;
        return parts;
    }
    while (!inner.empty()) {
        const std::size_t end = EndOfPart(inner, opening);
        parts.Arguments.push_back(Content(CUtils::Trim(inner.substr(0, end))));
        inner.remove_prefix(std::min(end + 1, inner.size()));
    }
    return parts;
}

std::string TypeName::OfGeneric(std::string_view definition, const std::vector<const TypeInfo*>& arguments) {
    std::string name(definition);
    for (char separator = '['; const TypeInfo* argument : arguments) {
        name += separator;
        name += '[' + argument->FullName() + ']';
        separator = ',';
    }
    return name + ']';
}

}  // namespace Varnis
