#pragma once

#include <vector>

#include "app/screens/story/StoryPath.h"
#include "app/ui/IPage.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using StoryPlace = Varnis::Ref<Kavra::Data::Table::Data::T_StoryLevelPoint>;

// The sea of the story with all places and the path between them, on which the player walks to those that are
// open. A finger moves it, since it is wider than the screen.
class StoryMap : public IPage {
public:
    // He has come to a place, or taps the one where he stands.
    Varnis::Event<const StoryPlace&> Arrived;
    // The server has told how far he is.
    Varnis::Event<> Known;

    // At once. An unknown place changes nothing.
    void StandAt(std::int32_t pointId);
    // What the module knows of them by now.
    void ShowPlaces();

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    struct Spot {
        StoryPlace Place;
        Kui::Vector2 Position;
        int Corner;  // of the path; -1 beside it
        Kui::Ref<Kui::Component> View;
        bool IsOpen = false;
    };
    // Of "showIconState".
    enum State : int { Open = 1, Current, Locked, Cleared };

    // ---- What is there

    void AddSea(const Varnis::Array<Varnis::Text>& pictures);
    void AddSpots(const Kavra::Data::Table::Data::T_StoryLevel& level);
    void ShowSpot(Spot& spot, bool isHere);
    void ShowLock(const Spot* spot);
    void ShowPath();

    // ---- The player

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

    std::vector<int> corners_;  // their positions, by the table
    StoryPath path_;
    std::vector<bool> whole_;  // the pieces of the path, as they show
    std::vector<Spot> spots_;
    int here_ = -1;  // where he stands, or goes; -1 until that is known
    enum { Stands, Walks, Jumps } does_ = Stands;
    int ways_ = 0;  // that he has begun
    bool isFollowed_ = false;
};

}  // namespace Quen
