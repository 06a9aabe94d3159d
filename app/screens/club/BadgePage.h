#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/ClubLogo.h"

namespace Quen {

// An emblem on a shape, by their ids.
struct Badge {
    std::int32_t Emblem = 0;
    std::int32_t Shape = 0;
};

// Puts the badge of a club together.
class BadgePage : public IPage {
public:
    void Open(Badge badge);
    // With what was chosen, or with the one from before when it was not to be.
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
