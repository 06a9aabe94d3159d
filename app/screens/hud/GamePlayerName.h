#pragma once

#include <array>
#include <vector>

#include "app/screens/hud/BaseHUDComp.h"
#include "framework/uikit/text/TextField.h"
#include "protocol/messages/match/MatchRooms.schema.h"

namespace Quen {

// The names above all heads. They come and go with the runners, as long as this shows. In a crowd the nearest
// runners have theirs, and the others as soon as there is room.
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
        float Distance = 0;      // from the watched runner
        bool HasRoom = true;
    };

    void NameMembers();
    void ShowCommonName(Label& label, float seconds) const;
    void WeekOutShowName(const Label& label) const;
    void MakeRoom(float seconds);
    static bool Touch(const Label& one, const Label& other, float gap);
    // False when nobody can see it.
    static bool FindPlace(const Kui::Component& parent, const Engine::Vector3& point, Kui::Vector2& place);

    Kui::Ref<Kui::Component> container_;
    std::array<Kui::Ref<Kui::Component>, kMostNames> topNameList_;
    std::vector<Label> labels_;  // in use
    Varnis::Ref<Kavra::Data::Info::GameMatchRoomData> named_;
    bool isWeedOut_ = false;
};

}  // namespace Quen
