#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/assets/Asset.h"

namespace Engine {

// Which bundles there are, and which others each of them uses.
class Manifest final : public Asset {
public:
    struct Entry {
        std::string Bundle;  // the name that it bears itself, such as "object/figure.ab"
        std::vector<std::string> Dependencies;

        void Describe(Fields& fields);
    };
    std::vector<Entry> Entries;  // in the order of their names

    // Those that the bundle uses itself. An unknown one has none.
    std::vector<std::string> DependenciesOf(std::string_view bundle) const;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
