#pragma once

#include <optional>
#include <vector>

#include "app/screens/story/StoryPath.h"
#include "app/ui/IPage.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/StoryNeeds.h"

namespace Quen {

using StoryPlace = Varnis::Ref<Kavra::Data::Table::Data::T_StoryLevelPoint>;

// The map of the story: all places, and the path between them. The player's figure walks to open places. The
// map is wider than the screen, and can be moved by a finger.
class StoryMap : public IPage {
public:
    // The figure has arrived at a place, or the player has tapped the place where it stands.
    Varnis::Event<const StoryPlace&> Arrived;
    // The server has sent the player's progress.
    Varnis::Event<> Known;

    // Puts the figure there without a walk. An unknown id changes nothing.
    void StandAt(std::int32_t pointId);
    // Shows the progress that the module knows now.
    void ShowPlaces();

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    struct Spot {
        StoryPlace Place;
        Kui::Vector2 Position;
        int Corner;  // index in the path; -1 for a place beside it
        Kui::Ref<Kui::Component> View;
        bool IsOpen = false;
    };
    // Pages of the controller "showIconState".
    enum State : int { Open = 1, Current, Locked, Cleared };

    // ---- What is there

    std::vector<Kavra::Data::StoryNeed> NeedsOf(const StoryPlace& place) const;
    void AddSea(const Varnis::Array<Varnis::Text>& pictures);
    void AddSpots(const Kavra::Data::Table::Data::T_StoryLevel& level);
    Varnis::Task<> Learn();
    void ShowSpot(Spot& spot, bool isHere);
    void ShowLock(const Spot* spot);
    void ShowPath();

    // ---- The player

    void SayWhatIsMissing(const StoryPlace& place) const;
    void Tap(int spot);
    void WalkTo(int spot);
    void WalkOn(float corner);
    Varnis::Task<> Jump();
    Varnis::Task<> Arrive();
    void StopWalking();
    void Stand(bool moves);
    void CentreOn(const Kui::Vector2& position, bool moves);
    void Follow(const Kui::Vector2& position);
    Kui::Ref<Kui::Graph> Walker() const { return Part<Kui::Graph>("land/modelGraph"); }

    std::vector<int> corners_;  // ids of their positions in the design table
    StoryPath path_;
    std::vector<bool> whole_;  // for each piece of the path: planks, not stones
    std::vector<Spot> spots_;
    std::optional<std::int32_t> mostPoints_;  // that he has ever had in ranked races; empty until known
    int here_ = -1;  // index of the place where the figure is, or goes to; -1 until known
    enum { Stands, Walks, Jumps } does_ = Stands;
    int ways_ = 0;  // number of ways begun, to notice in a wait that another one has begun
    bool isFollowed_ = false;
};

}  // namespace Quen
