#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "framework/core/collections/HashMap.h"

namespace Quen {

// Gifts for collecting stars in the story. The last one is for all stars.
class MedalsPage : public IPage {
public:
    // The player has taken a gift.
    Varnis::Event<> Taken;

    // Whether a gift can be taken now.
    static Varnis::Task<bool> HasGift();
    // Earned stars and all stars, such as "6/33".
    static std::string CountText();

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Flags = Varnis::Ref<Varnis::HashMap<Varnis::Text, std::int32_t>>;

    void ShowGift(std::int32_t id, Kui::Component& view);
    Varnis::Task<> Take(std::int32_t id);

    Rows<std::int32_t> gifts_;
    Flags taken_;  // null until the server has answered
};

}  // namespace Quen
