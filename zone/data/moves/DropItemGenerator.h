#pragma once

#include <span>
#include <utility>
#include <vector>

#include "zone/data/BuffTemplates.schema.h"
#include "zone/data/Launches.schema.h"

namespace Orbel::Data::Helper {

// Draws at random which items drop, from several lists at once. Only one thread may use it.
class DropItemGenerator {
public:
    using Drops = std::vector<std::pair<Ref<Template::ItemTemplate>, Ref<Misc::DropItem>>>;

    explicit DropItemGenerator(std::span<const Ref<Misc::DropItemList>> drops);

    // Draws one item or none from each list; DropPercent is the chance of an item. An item is in the result
    // DropCount times. Items without a template are left out. The result is valid until the next call.
    const Drops& Drop(Template::TemplateManager& templates, Varnis::Random& random);

private:
    std::vector<std::vector<Ref<Misc::DropItem>>> lists_;
    Drops drops_;
};

}  // namespace Orbel::Data::Helper
