#pragma once

#include <vector>

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "framework/uikit/motion/Tweens.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// A wheel of fortune. Each turn costs an item that tasks bring. The server draws the prize, and the hand
// stops there.
class WheelPage : public IPage {
public:
    // The player wants to see the chances; the argument is the drop.
    Varnis::Event<std::int32_t> OddsWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    using Prize = Varnis::Ref<Kavra::Data::Rows::Item>;

    std::int64_t Held() const;
    Varnis::Task<> Turn();
    void ShowWon();
    // -1 when the wheel does not show this prize.
    int SlotOf(const Prize& prize) const;
    Varnis::Task<> TurnTo(int slot);

    Varnis::Ref<Kavra::Data::Rows::QuenTaskPointReward> wheel_;
    Varnis::Ref<Kavra::Data::Rows::DropItem> prizes_;
    std::vector<int> edges_;  // edges of the slots, in degrees
    int slots_ = 0;
    Kui::Ref<Kui::Node> hand_;
    Kui::Ref<Kui::Tween> turning_;
    float goal_ = 0;          // where the hand stops, in degrees
    std::vector<Prize> won_;  // until he sees it
};

// The prizes of the wheel with their chances.
class OddsPage : public IPage {
public:
    void Open(std::int32_t drop);

protected:
    void OnAwake() override;

private:
    struct Chance {
        std::int32_t Item;
        std::int32_t Number;
        std::int32_t Power;  // in hundredths of a percent
    };

    Rows<Chance> chances_;
};

}  // namespace Quen
