#pragma once

#include <map>

#include "app/core/figures/CommonSkelo.h"
#include "app/screens/profile/ProfilePage.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/data/GameEnums.schema.h"

namespace Quen {

// How a player has raced in this season, and in those before. Each is asked for once in an opening.
class SeasonPage final : public ProfilePage {
public:
    void ShowRole() override;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    using Key = Kavra::Data::SeasonInfoEnum;
    using Numbers = Varnis::Ref<Varnis::HashMap<Key, std::int32_t>>;

    // False when they are those that it lists already.
    bool ListSeasons();
    // 0 when there is none.
    std::int32_t Chosen() const;
    Varnis::Task<> ShowSeason();
    void ShowNumbers(const Numbers& numbers);
    void ShowRank(std::int32_t score);
    Varnis::Task<> ShowBadge(std::string name);

    std::vector<std::int32_t> seasons_;  // the newest first
    std::map<std::int32_t, Numbers> known_;
    Profile knownOf_;
    bool isHidden_ = false;  // as the server knows it
    CommonSkelo badge_;
};

}  // namespace Quen
