#pragma once

#include <array>
#include <vector>

#include "app/screens/hud/BaseHUDComp.h"
#include "protocol/messages/match/MatchRooms.schema.h"

namespace Quen {

// The names above all heads. They come and go with the runners, as long as this shows.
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
    };

    void NameMembers();
    void ShowCommonName(const Label& label, float seconds) const;
    void WeekOutShowName(const Label& label) const;
    // False when nobody can see it.
    static bool FindPlace(const Kui::Component& parent, const Engine::Vector3& point, Kui::Vector2& place);

    Kui::Ref<Kui::Component> container_;
    std::array<Kui::Ref<Kui::Component>, kMostNames> topNameList_;
    std::vector<Label> labels_;  // in use
    Varnis::Ref<Kavra::Data::Info::GameMatchRoomData> named_;
    bool isWeedOut_ = false;
};

}  // namespace Quen
