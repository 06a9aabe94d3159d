#pragma once

#include <map>

#include "app/core/figures/CommonSkelo.h"
#include "app/screens/profile/ProfilePage.h"
#include "framework/core/collections/HashMap.h"
#include "protocol/data/GameEnums.schema.h"

namespace Quen {

// The results of a player in this season and earlier ones. Each season is asked for once in an opening.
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

    // False when the list has not changed.
    bool ListSeasons();
    // The chosen season, or 0 for none.
    std::int32_t Chosen() const;
    Varnis::Task<> ShowSeason();
    void ShowNumbers(const Numbers& numbers);
    void ShowRank(std::int32_t score);
    Varnis::Task<> ShowBadge(std::string name);

    std::vector<std::int32_t> seasons_;  // newest first
    std::map<std::int32_t, Numbers> known_;
    Profile knownOf_;
    bool isHidden_ = false;  // as the server has stored it
    CommonSkelo badge_;
};

}  // namespace Quen
