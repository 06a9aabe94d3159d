#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/ClubLogo.h"

namespace Quen {

// The badge of a club: ids of an emblem and a shape.
struct Badge {
    std::int32_t Emblem = 0;
    std::int32_t Shape = 0;
};

// Lets the player choose the badge of a club.
class BadgePage : public IPage {
public:
    void Open(Badge badge);
    // Raised with the chosen badge, or with the former one when the player cancels.
    Varnis::Event<Badge> Closed;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnCloseButton() override { Close(former_); }

private:
    void Choose();
    void Close(Badge badge);

    Rows<std::int32_t> emblems_;
    Rows<std::int32_t> shapes_;
    Badge former_;
    Badge badge_;
};

}  // namespace Quen
