#pragma once

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Kui {

class Component;

// The names that code expected in a component but did not find, or found with another kind. Either the code
// or the source of the component is wrong then, so a test in which such a name appears fails
// (tests/framework/uikit/NamesCheck.h).
class MissingNames {
public:
    struct Name {
        std::string Window;  // the address of the outermost component that comes from a package
        std::string Path;    // from that component
        std::string Kind;    // what was expected, such as "Button"
        bool IsOfAnotherKind = false;
    };

    // Also writes the name to the log. Each name is kept once, until Take.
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
