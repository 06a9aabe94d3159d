#include "framework/uikit/RootFrames.h"

#include <utility>

#include "platform/engine/Application.h"

namespace Kui {

namespace {

Engine::Application& Game() {
    return Engine::Application::Current();
}

}  // namespace

RootFrames::RootFrames(Ref<Root> root)
    : root_(std::move(root)),
      realSeconds_(Game().Loop().RealSeconds()),
      update_(Game().Loop().On(Engine::Phase::Update, [this] { Update(); })),
      draw_(Game().Loop().On(Engine::Phase::LateUpdate, [this] {
          if (Engine::IPainter* const painter = Game().Painter()) painter->SetOverlay(&root_->Picture());
      })) {}

RootFrames::~RootFrames() {
    if (Engine::IPainter* const painter = Game().Painter()) painter->SetOverlay(nullptr);
}

void RootFrames::Update() {
    const ::Window::IWindow& window = Game().Window();
    const auto size = window.Size();
    const auto safe = window.SafeArea();
    root_->SetScreen({.size = size,
                      .lostLeft = safe.Left(),
                      .lostRight = size.X - safe.Right(),
                      .lostBottom = safe.Top(),
                      .lostTop = size.Y - safe.Bottom()});
    for (const ::Window::Event& event : Game().Input().Arrived()) root_->Hear(event);
    const double now = Game().Loop().RealSeconds();
    root_->Step(Game().Loop().FrameSeconds(), now - std::exchange(realSeconds_, now));
}

}  // namespace Kui
