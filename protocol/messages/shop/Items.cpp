#include "framework/core/collections/HashMap.h"
#include "protocol/messages/shop/Items.schema.h"

using namespace Varnis;

namespace Kavra::Data::Info {

Ref<Bag> Bag::Create() {
    using Stacks = HashMap<Text, Ref<ItemSnap>>;
    auto bag = MakeRef<Bag>();
    bag->Map = MakeRef<HashMap<Text, Ref<Stacks>>>();
    for (const std::string_view key : {Bag_Key_Main, Bag_Key_Virtual}) bag->Map->Add(key, MakeRef<Stacks>());
    return bag;
}

}  // namespace Kavra::Data::Info
