#pragma once

#include <array>
#include <optional>
#include <vector>

#include "app/screens/hud/BaseHUDComp.h"
#include "framework/uikit/text/TextField.h"
#include "protocol/messages/match/MatchRooms.schema.h"

namespace Quen {

// Names above heads. They come and go with the runners, as long as this shows: of the nearest ones, while
// there is room, and never over the one who is watched. On the stands only the player and his team have
// theirs.
class GamePlayerName : public BaseHUDComp {
public:
    static constexpr std::size_t kMostNames = 32;

    GamePlayerName() : BaseHUDComp("GamePlayerName") {}

    void Init() override;
    void Show() override;
    void Hide() override;
    void OnUpdate(float seconds) override;

    // On the stands between two rounds.
    void OnWeedOutShow();

private:
    // A player and his name.
    struct Label {
        Kui::Ref<Kui::Component> View;
        int Id = 0;
        Kui::Ref<Kui::TextField> Name;
        Kui::Vector2 Size = {};  // of the name
        bool IsOurs = false;     // the player's or his team's
        float Distance = 0;      // from the watched runner
        bool HasRoom = true;
    };

    // On the screen, in units of the container.
    struct Area {
        Kui::Vector2 Middle, Half;
        bool Touches(const Area& other, float gap) const;
    };

    void NameMembers();
    void ShowCommonName(Label& label, float seconds);
    void WeekOutShowName(Label& label);
    void MakeRoom(float seconds);
    static Area AreaOf(const Label& label);
    // Of somebody whose name is at `top`.
    std::optional<Area> FigureBelow(const Engine::Vector3& top) const;
    // False when nobody can see it.
    static bool FindPlace(const Kui::Component& parent, const Engine::Vector3& point, Kui::Vector2& place);

    Kui::Ref<Kui::Component> container_;
    std::array<Kui::Ref<Kui::Component>, kMostNames> topNameList_;
    std::vector<Label> labels_;  // in use
    std::optional<Area> watched_;
    Varnis::Ref<Kavra::Data::Info::GameMatchRoomData> named_;
    bool isWeedOut_ = false;
};

}  // namespace Quen
