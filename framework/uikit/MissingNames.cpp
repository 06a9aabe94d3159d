/*
 * Collects failed lookups of names in one list for the whole program, until Take empties it. Add
 * rewrites a path so that it starts below the outermost component with an address, and the same
 * miss reported from different depths counts once.
 */
#include "framework/uikit/MissingNames.h"

#include <algorithm>
#include <utility>

#include "framework/core/base/Symbols.h"
#include "framework/uikit/nodes/Component.h"

namespace Kui {

namespace {

std::vector<MissingNames::Name>& Names() {
    static auto& names = *new std::vector<MissingNames::Name>();
    return names;
}

}  // namespace

void MissingNames::Add(const Component& component, std::string_view path, std::string_view kind,
                       bool isOfAnotherKind) {
    Name name{component.Address(), std::string(path), std::string(kind), isOfAnotherKind};
    std::string whole = component.Name() + "/" + name.Path;
    for (Ref<Component> parent = component.Parent(); parent; parent = parent->Parent()) {
        if (!parent->Address().empty()) {
            name.Window = parent->Address();
            name.Path = whole;
        }
        // The parent's own name joins after the check, since a path starts below the component
        // that has the address. For "x" in C, inside B, inside an addressed A, the path becomes
        // "B/C/x".
        whole = parent->Name() + "/" + whole;
    }
    const auto isSame = [&](const Name& other) {
        return other.Window == name.Window && other.Path == name.Path && other.Kind == name.Kind;
    };
    if (std::ranges::any_of(Names(), isSame)) return;
    Log().Error("In \"" + name.Window + "\", \"" + name.Path + "\" is " +
                (isOfAnotherKind ? "of another kind than " : "missing, a ") + name.Kind);
    Names().push_back(std::move(name));
}

std::vector<MissingNames::Name> MissingNames::Take() {
    return std::exchange(Names(), {});
}

std::string NameOfKind(const std::type_info& type) {
    const std::string name = Varnis::FullNameOf(type);
    // Without a dot, rfind returns npos, and adding 1 wraps to 0, so the whole name stays.
    return name.substr(name.rfind('.') + 1);
}

}  // namespace Kui
