#include "framework/core/collections/ArrayList.h"
#include "zone/data/BuffTemplates.schema.h"

namespace Orbel::Data::Template {

Ref<ArrayList<Ref<IItemTemplateAbility>>> ItemTemplate::StandardAbilities() {
    auto abilities = MakeRef<ArrayList<Ref<IItemTemplateAbility>>>();
    abilities->Add(MakeRef<ItemResource>());
    return abilities;
}

}  // namespace Orbel::Data::Template
