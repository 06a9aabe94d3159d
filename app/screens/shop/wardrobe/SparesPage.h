#pragma once

#include <map>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "client/modules/BagModule.h"

namespace Quen {

// Clothes that the player has more than once. Spare pieces can be taken apart for what they are worth; the
// last piece of each stays.
class SparesPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Stack = Varnis::Ref<Kavra::Data::Info::ItemSnap>;

    void ListStacks();
    void ShowStack(const Stack& stack, Kui::Component& row);
    void Choose(const Stack& stack, std::int64_t count);
    void ChooseAll();
    void ShowSum();
    Varnis::Task<> TakeApart();

    Rows<Stack> stacks_;
    std::map<std::uint64_t, Varnis::Subscription> steppers_;  // by the number of the row's node
    Varnis::HashMap<Varnis::Text, std::int64_t> chosen_;      // number of chosen pieces, by the stack's uuid
    std::int32_t yield_ = 0;
    std::int64_t sum_ = 0;
};

}  // namespace Quen
