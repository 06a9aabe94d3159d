#pragma once

#include <algorithm>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

namespace Engine {

// A table of classes that data can name. Each `Kind` has the `Name` and the `Type` of a class derived from
// `Base`.
template <class Kind, class Base>
class Kinds {
public:
    // Throws std::logic_error for a name or class that is in the table already.
    void Add(std::span<const Kind> kinds) {
        for (const Kind& kind : kinds) {
            const bool isKnown = std::ranges::any_of(kinds_, [&](const Kind& other) {
                return other.Name == kind.Name || other.Type == kind.Type;
            });
            if (isKnown)
                throw std::logic_error("This name or class is known already: " + std::string(kind.Name));
            kinds_.push_back(kind);
        }
    }

    // Null for an unknown name, and KindOf for an unknown class.
    const Kind* Find(std::string_view name) const noexcept {
        const auto found = std::ranges::find(kinds_, name, &Kind::Name);
        return found != kinds_.end() ? &*found : nullptr;
    }
    const Kind* KindOf(const Base& one) const noexcept {
        const auto found = std::ranges::find(kinds_, std::type_index(typeid(one)), &Kind::Type);
        return found != kinds_.end() ? &*found : nullptr;
    }

private:
    std::vector<Kind> kinds_;
};

}  // namespace Engine
