/*
 * Ties a root to the frame loop of the application. Update passes on the screen and the events,
 * then lets time pass and moves the caret; in the late phase SceneMoved is raised and the picture
 * goes to the painter. The subscriptions are declared last, so what their callbacks use is built
 * before them and destroyed after them.
 */
#include "framework/uikit/RootFrames.h"

#include <algorithm>
#include <cmath>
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
      place_(Game().Loop().On(Engine::Phase::LateUpdate, [this] { root_->Tell(SceneMoved); })),
      draw_(Game().Loop().On(Engine::Phase::LateUpdate, [this] { Show(); })) {
    root_->SetClipboard(&clipboard_);
    SetScreen();
}

std::string RootFrames::WindowClipboard::Text() const {
    return Game().Window().Clipboard();
}

void RootFrames::WindowClipboard::SetText(const std::string& text) {
    Game().Window().SetClipboard(text);
}

RootFrames::~RootFrames() {
    // The painter was given the address of shown_, and the root that of clipboard_; both end with
    // this object.
    if (Engine::IPainter* const painter = Game().Painter()) painter->SetOverlay(nullptr);
    root_->SetClipboard(nullptr);
}

void RootFrames::SetScreen() {
    const ::Window::IWindow& window = Game().Window();
    const auto size = window.Size();
    const auto safe = window.SafeArea();
    // Y of the safe area counts upwards here, so its Top is what the bottom loses. In a height of
    // 1000, a safe range from 30 to 960 loses 30 at the bottom and 40 at the top.
    root_->SetScreen({.size = size,
                      .lostLeft = safe.Left(),
                      .lostRight = size.X - safe.Right(),
                      .lostBottom = safe.Top(),
                      .lostTop = size.Y - safe.Bottom()});
}

void RootFrames::Update() {
    SetScreen();
    for (const ::Window::Event& event : Game().Input().Arrived()) root_->Hear(event);
    const double now = Game().Loop().RealSeconds();
    root_->Step(Game().Loop().FrameSeconds(), now - std::exchange(realSeconds_, now));
    ShowCaret(Game().Window());
}

void RootFrames::Show() {
    Engine::IPainter* const painter = Game().Painter();
    if (!painter) return;
    const Engine::Overlay& next = root_->Picture();
    // shown_ is a copy, so it keeps the last prepared picture while the root's own goes on
    // changing.
    if (painter->Prepare(next)) shown_ = next;
    painter->SetOverlay(&shown_);
}

// The keyboard of a phone comes and goes with the caret.
void RootFrames::ShowCaret(::Window::IWindow& window) {
    const auto caret = root_->CaretOnScreen();
    if (caret == caret_) return;
    caret_ = caret;
    if (!caret) return window.EndTyping();
    const auto pixel = [](float place) { return static_cast<int>(std::lround(place)); };
    const int height = std::max(pixel(caret->Height), 1);
    // Y is turned round, since the window counts it from the bottom: a caret at 100 with height 20
    // in a window of 1080 gets 960.
    window.BeginTyping({pixel(caret->X), window.Size().Y - pixel(caret->Y) - height, 1, height});
}

}  // namespace Kui
