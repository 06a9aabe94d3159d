#pragma once

#include <optional>

#include "app/core/figures/Dressing.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Lets the player choose hair and face for a girl or a boy, out of the owned ones. The page changes only its
// own copy of the outfit. Confirmed passes the copy on.
class HairAndHeadPage : public IPage {
public:
    void Open(const Dressing& outfit) {
        outfit_ = outfit;
        Show();
    }

    Varnis::Event<const Dressing&> Confirmed;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    AvatarPart Slot() const;
    void ListPieces();
    void PutOn();
    void ShowOutfit();

    std::optional<Dressing> outfit_;
    Rows<std::uint32_t> pieces_;
};

}  // namespace Quen
