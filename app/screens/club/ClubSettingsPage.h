#pragma once

#include "app/screens/club/BadgePage.h"
#include "framework/uikit/nodes/ComboBox.h"

namespace Quen {

// The settings of a club, for a new one or for the player's own.
class ClubSettingsPage : public IPage {
public:
    void OpenForNew();
    // Fills the page with the current settings of the player's club.
    void OpenForOwn();
    bool IsForNew() const { return isNew_; }

    // Opens the page again with another badge, and all else as it was.
    void TakeBadge(Badge badge);

    Varnis::Event<Badge> BadgeWanted;
    // Raised when the player closes the page, and after a change was sent. When a new club is founded,
    // ClubWnd opens it by itself.
    Varnis::Event<> Closed;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnCloseButton() override { Close(); }

private:
    void ShowCount() const;
    void Close();
    // The rank chosen in a box, or `unknown` when none is.
    std::int32_t RankIn(const char* box, std::int32_t unknown) const;
    void ChooseRank(const char* box, std::int32_t level) const;
    Varnis::Task<> Found();
    Varnis::Task<> Save();

    bool isNew_ = true;
    Badge badge_;
    std::vector<std::int32_t> ranks_;  // the ranks of the entries in both boxes
};

}  // namespace Quen
