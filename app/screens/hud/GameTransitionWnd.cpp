#include "app/screens/hud/GameTransitionArgs.h"
#include "app/ui/UIBaseWnd.h"
#include "framework/uikit/nodes/Group.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kui::Vector2;
using Varnis::Ref;

namespace {

constexpr double kAnimTime = 1;
constexpr Vector2 kMoveDis(1000, 1000);

// Two halves of a curtain that slide over the screen from two corners, and away again.
class GameTransitionWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        up_.Group = Part<Kui::Group>("upGroup");
        down_.Group = Part<Kui::Group>("downGroup");
        for (Half* const half : {&up_, &down_}) {
            half->Closed = half->Group->Position();
            half->Group->SetVisible(false);
        }
        // A short delay, so that the new window has its place on the screen first.
        Kui::Root::Current().Tweens().Call(0.1, [this] { Move(); }).SetTarget(View());
    }
    void OnResume() override { Move(); }

private:
    // Half of the curtain. A group moves its children, and they keep their places when the window changes its
    // size. So the group's own position stays valid.
    struct Half {
        Kui::Ref<Kui::Group> Group;
        Vector2 Closed;
    };

    void Move() {
        const auto wish = GetArgs<GameTransitionArgs>();
        if (!wish) return;
        Kui::Root::Current().Tweens().StopAll(*this);
        Slide(up_, Vector2() - kMoveDis, wish->IsToOpen);
        Slide(down_, kMoveDis, wish->IsToOpen).OnEnd([wish] {
            if (wish->Completed) wish->Completed();
        });
    }

    Kui::Tween& Slide(const Half& half, const Vector2& open, bool isToOpen) {
        const Vector2 away = half.Closed + open;
        half.Group->SetPosition(isToOpen ? half.Closed : away);
        half.Group->SetVisible(true);
        return Kui::Root::Current()
            .Tweens()
            .Start(half.Group->Position(), isToOpen ? away : half.Closed, kAnimTime)
            .SetTarget(shared_from_this())
            .OnStep([group = half.Group](const Vector2& place) { group->SetPosition(place); });
    }

    Half up_;
    Half down_;
};

}  // namespace

Ref<UIBaseWnd> MakeGameTransitionWnd() {
    return Varnis::MakeRef<GameTransitionWnd>();
}

}  // namespace Quen
