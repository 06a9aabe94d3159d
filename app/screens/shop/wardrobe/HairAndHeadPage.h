#pragma once

#include <optional>

#include "app/core/figures/Dressing.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Hair and face of a girl or a boy, out of what the player has. Nobody wears the choice before it is
// confirmed, and then whoever has opened this decides about it.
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
