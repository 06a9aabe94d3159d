#pragma once

#include <array>
#include <optional>
#include <vector>

#include "app/screens/hud/BaseHUDComp.h"
#include "framework/uikit/text/TextField.h"
#include "protocol/messages/match/MatchRooms.schema.h"

namespace Quen {

// Names above the heads of runners. Only the nearest ones are shown, as long as there is room, and none
// covers the runner who is watched. On the stands between two rounds, only the player and teammates have
// names.
class GamePlayerName : public BaseHUDComp {
public:
    static constexpr std::size_t kMostNames = 32;

    GamePlayerName() : BaseHUDComp("GamePlayerName") {}

    void Init() override;
    void Show() override;
    void Hide() override;
    void OnUpdate(float seconds) override;

    // Shows the names on the stands between two rounds.
    void OnWeedOutShow();

private:
    // A name, and the player to whom it belongs.
    struct Label {
        Kui::Ref<Kui::Component> View;
        int Id = 0;
        Kui::Ref<Kui::TextField> Name;
        Kui::Ref<Kui::Node> Mate;  // the mark of those who are on the player's side
        Kui::Vector2 Size = {};    // size of the name's text, with the mark
        bool IsOurs = false;       // the player or a teammate
        float Distance = 0;        // metres from the watched runner
        bool HasRoom = true;
        bool IsBelow = false;  // on a floor below that of the watched runner
    };

    // A rectangle on the screen, in units of container_.
    struct Area {
        Kui::Vector2 Middle, Half;
        bool Touches(const Area& other, float gap) const;
    };

    void NameMembers();
    static void MarkMate(Label& label);
    void ShowCommonName(Label& label, float seconds);
    void WeekOutShowName(Label& label);
    static bool IsFloorBetween(const Engine::Vector3& name, const Engine::Vector3& watched);
    void MakeRoom(float seconds);
    static Area AreaOf(const Label& label);
    // Where the figure of a runner is whose name is at `top`.
    std::optional<Area> FigureBelow(const Engine::Vector3& top) const;
    // False when the point is not on the screen.
    static bool FindPlace(const Kui::Component& parent, const Engine::Vector3& point, Kui::Vector2& place);

    Kui::Ref<Kui::Component> container_;
    std::array<Kui::Ref<Kui::Component>, kMostNames> topNameList_;
    std::vector<Label> labels_;  // the labels in use
    std::optional<Area> watched_;
    int turn_ = 0;  // whose IsBelow is found out in this frame
    Varnis::Ref<Kavra::Data::Info::GameMatchRoomData> named_;
    bool isWeedOut_ = false;
};

}  // namespace Quen
