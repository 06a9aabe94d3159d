#include <algorithm>
#include <memory>

#include "app/core/figures/CommonSkelo.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"

namespace Quen {

namespace {

// A moving picture over the whole screen. Each opening makes a new window, and closing it frees its package.
class LoadingWnd : public UIBaseWnd {
public:
    void Close() override {
        if (IsHere()) FadeOut();
        CloseForGood();
    }

protected:
    Varnis::Task<> Refresh() override {
        loadingSkelo_ = std::make_shared<CommonSkelo>();
        co_await Here(loadingSkelo_->Refresh("skelo_update_egui"));
        loadingSkelo_->AddTo(Part<Kui::Graph>("fullscreen_bg_Graph"));
        loadingSkelo_->SetLocalScale(ScaleFor(Kui::Root::Current().Size()));
        loadingSkelo_->PlayLoop("idle");
    }
    void OnHide() override { loadingSkelo_ = nullptr; }

private:
    // The picture is drawn for 16:9. On other screens it is stretched along one side.
    static Engine::Vector3 ScaleFor(const Kui::Vector2& screen) {
        constexpr float kOne = 100;
        const float stretch = screen.X / screen.Y / (16.0F / 9);
        return {kOne * std::max(stretch, 1.0F), kOne * std::max(1 / stretch, 1.0F), kOne};
    }

    // Leaves the picture in the place of the window: fingers already reach what it still covers, and what
    // lay above the window stays there.
    void FadeOut() {
        const Kui::Ref<Kui::Component> picture = View();
        picture->SetPosition(Position());
        picture->SetTouchable(false);
        Parent()->AddChild(picture, Parent()->IndexOf(*this));
        static_cast<void>(FadeOut(picture, loadingSkelo_));
    }
    // Waits until all that has come below can be drawn. Until then, the screen shows the last picture that
    // could, which needs the figure.
    static Varnis::Task<> FadeOut(Kui::Ref<Kui::Component> picture, std::shared_ptr<CommonSkelo> skelo) {
        constexpr double kSeconds = 0.25;
        picture->SetAlpha(0.99F);  // what lies below something opaque is not drawn, and would not load
        do {
            co_await Utilities::Delay(0);
        } while (!CanDraw(Kui::Root::Current().Picture()));
        Kui::Root::Current()
            .Tweens()
            .Start(1.0F, 0.0F, kSeconds)
            .SetTarget(picture)
            .OnStep([picture, skelo](float alpha) {
                picture->SetAlpha(alpha);
                if (skelo->Skeleton()) skelo->Skeleton()->Opacity = alpha;
            })
            .OnEnd([picture] { picture->Dispose(); });
    }
    static bool CanDraw(const Engine::Overlay& overlay) {
        Engine::IPainter* const painter = Engine::Application::Current().Painter();
        return !painter || painter->Prepare(overlay);
    }

    std::shared_ptr<CommonSkelo> loadingSkelo_;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeLoadingWnd() {
    return Varnis::MakeRef<LoadingWnd>();
}

}  // namespace Quen
