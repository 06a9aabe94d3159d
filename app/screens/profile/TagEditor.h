#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Lets the player choose up to three words about himself or herself.
class TagEditor final : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    Varnis::Task<> Change();

    Rows<Varnis::Ref<Kavra::Data::Rows::RoleTag>> tags_;
    std::vector<int> chosen_;  // rows, in ascending order
};

}  // namespace Quen
