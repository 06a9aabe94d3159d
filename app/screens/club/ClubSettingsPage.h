#pragma once

#include "app/screens/club/BadgePage.h"
#include "framework/uikit/nodes/ComboBox.h"

namespace Quen {

// What a club is like: asked of who founds one, and changed by who leads one.
class ClubSettingsPage : public IPage {
public:
    void OpenForNew();
    // The own club, as it is now.
    void OpenForOwn();
    bool IsForNew() const { return isNew_; }

    // Opens again with the rest as it was.
    void TakeBadge(Badge badge);

    Varnis::Event<Badge> BadgeWanted;
    // He has given up, or the server has answered. A new club opens by itself.
    Varnis::Event<> Closed;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnCloseButton() override { Close(); }

private:
    void Close();
    // Of the chosen entry, or `unknown` as long as there is none.
    std::int32_t RankIn(const char* box, std::int32_t unknown) const;
    void ChooseRank(const char* box, std::int32_t level) const;
    Varnis::Task<> Found();
    Varnis::Task<> Save();

    bool isNew_ = true;
    Badge badge_;
    std::vector<std::int32_t> ranks_;  // by the entries of both boxes
};

}  // namespace Quen
