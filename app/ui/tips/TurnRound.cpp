#include "app/ui/tips/TurnRound.h"

#include <memory>

#include "app/core/Log.h"

namespace Quen {

using Varnis::Task;

Task<> TurnRound::Refresh() {
    if (!loading_) loading_ = Load();
    return loading_;
}

Task<> TurnRound::Load() {
    constexpr float scale = 106;
    const std::shared_ptr<Node> self = shared_from_this();
    skelo_.AddTo(Child<Kui::Graph>("fullscreen_bg_skeloGraph"));
    try {
        co_await skelo_.Refresh("turnround");
        skelo_.SetLocalScale(Engine::Vector3(scale));
    } catch (const std::exception& error) {
        Log().Error("The curtain is left out", error);
    }
}

Task<> TurnRound::Play(std::string animation, Call call) {
    const int wish = ++wish_;
    const std::shared_ptr<Node> self = shared_from_this();
    co_await Refresh();
    if (wish != wish_) co_return;
    if (skelo_.Skeleton())
        skelo_.Play(animation, std::move(call));
    else if (call)
        call();
}

void TurnRound::Stop() {
    ++wish_;
    if (skelo_.Skeleton()) skelo_.Clear();
    Hide();
}

}  // namespace Quen
