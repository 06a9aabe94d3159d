#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Kui {

class Component;

// The names that code expected in a component and did not find, or found as another kind. Each is a contract
// that either the code or the source breaks, so a test in which one appears fails
// (tests/framework/uikit/NamesCheck.h).
class MissingNames {
public:
    struct Name {
        std::string Window;  // the outermost component that comes from a package, by its address
        std::string Path;    // from there
        std::string Kind;    // what was expected, such as "Button"
        bool IsOfAnotherKind = false;
    };

    // Each is written to the log, too, and kept once until somebody takes it.
    static void Add(const Component& component, std::string_view path, std::string_view kind,
                    bool isOfAnotherKind = false);
    static std::vector<Name> Take();
};

// "Button" for Kui::Button.
std::string NameOfKind(const std::type_info& type);
template <class T>
std::string NameOfKind() {
    return NameOfKind(typeid(T));
}

}  // namespace Kui
