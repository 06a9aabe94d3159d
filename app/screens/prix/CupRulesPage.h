#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// The rules of a cup, and the prizes for its first places.
class CupRulesPage : public IPage {
public:
    void Open(std::int32_t cup);

protected:
    void OnAwake() override;

private:
    Rows<Varnis::Ref<Kavra::Data::Rows::PrixReward>> prizes_;
};

}  // namespace Quen
