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

    // How many stars the player has earned, as the server counts them. Without its answer, as the client
    // knows them.
    static Varnis::Task<int> CountStars();
    // Whether a gift can be taken now, for so many stars.
    static Varnis::Task<bool> HasGift(int stars);
    // Earned stars and all stars, such as "6/33".
    static std::string CountText(int stars);

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Flags = Varnis::Ref<Varnis::HashMap<Varnis::Text, std::int32_t>>;

    void ShowGift(std::int32_t id, Kui::Component& view);
    Varnis::Task<> Take(std::int32_t id);

    Rows<std::int32_t> gifts_;
    int stars_ = 0;
    Flags taken_;  // null until the server has answered
};

}  // namespace Quen
