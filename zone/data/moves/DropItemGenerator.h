#pragma once

#include <span>
#include <utility>
#include <vector>

#include "zone/data/BuffTemplates.schema.h"
#include "zone/data/Launches.schema.h"

namespace Orbel::Data::Helper {

// Draws what drops, from several lists at once. For one thread.
class DropItemGenerator {
public:
    using Drops = std::vector<std::pair<Ref<Template::ItemTemplate>, Ref<Misc::DropItem>>>;

    explicit DropItemGenerator(std::span<const Ref<Misc::DropItemList>> drops);

    // One item of each list, as often as it drops at once, or none: an item comes in as many of 100 cases as
    // its DropPercent says. Items without a template are left out. Good up to the next call.
    const Drops& Drop(Template::TemplateManager& templates, Varnis::Random& random);

private:
    std::vector<std::vector<Ref<Misc::DropItem>>> lists_;
    Drops drops_;
};

}  // namespace Orbel::Data::Helper
