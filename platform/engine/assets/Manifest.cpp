/*
 * Finds a bundle's dependencies by binary search in entries that are sorted by name.
 */
#include "platform/engine/assets/Manifest.h"

#include <algorithm>

#include "platform/engine/scene/Fields.h"

namespace Engine {

std::vector<std::string> Manifest::DependenciesOf(std::string_view bundle) const {
    // Gives the first entry not below the name, perhaps another bundle's, hence the comparison
    // after it.
    const auto entry = std::ranges::lower_bound(Entries, bundle, {}, &Entry::Bundle);
    return entry != Entries.end() && entry->Bundle == bundle ? entry->Dependencies
                                                             : std::vector<std::string>();
}

void Manifest::Entry::Describe(Fields& fields) {
    fields("bundle", Bundle);
    fields("dependencies", Dependencies);
}

void Manifest::Describe(Fields& fields) {
    fields("entries", Entries);
    // DependenciesOf relies on this order, whatever order the entries were passed in.
    std::ranges::sort(Entries, {}, &Entry::Bundle);
}

}  // namespace Engine
