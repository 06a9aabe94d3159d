#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/assets/Asset.h"

namespace Engine {

// The list of all bundles, and of the bundles that each of them uses.
class Manifest final : public Asset {
public:
    struct Entry {
        std::string Bundle;  // its own name, such as "object/figure.ab"
        std::vector<std::string> Dependencies;

        void Describe(Fields& fields);
    };
    std::vector<Entry> Entries;  // sorted by name

    // The bundles that this one uses directly. Empty for an unknown bundle.
    std::vector<std::string> DependenciesOf(std::string_view bundle) const;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
