#pragma once

#include <cstdint>

#include "framework/uikit/nodes/Component.h"
#include "framework/uikit/nodes/Loader.h"

namespace Quen {

// The badge of a club: an emblem on a shape, both by their ids in the design table "QuenClubLogo". The
// setters ignore unknown ids.
class ClubLogo : public Kui::Component {
public:
    // Shows the badge of another club. For unknown ids a part stays empty.
    void Show(std::int32_t logo, std::int32_t bg);

    std::int32_t LogoID() const noexcept { return logoID_; }
    void SetLogoID(std::int32_t id);
    std::int32_t BgID() const noexcept { return bgID_; }
    void SetBgID(std::int32_t id);

    // Show the emblem or the shape again, also without a change.
    void OnLogoIDChange() { ShowRow(logoID_, "icon"); }
    void OnBgChange() { ShowRow(bgID_, "bg"); }

private:
    void ShowRow(std::int32_t id, std::string_view loader);

    std::int32_t logoID_ = 0;
    std::int32_t bgID_ = 0;
};

}  // namespace Quen
