// Declares the names that the examples in the headers of framework/uikit use.

#include <iostream>

#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "framework/uikit/nodes/Button.h"
#include "framework/uikit/nodes/ComboBox.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Image.h"
#include "framework/uikit/player/Player.h"
#include "framework/uikit/text/TextField.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/render/Painter.h"

namespace {

using namespace Kui;

struct Screen : Varnis::ListenerOwner {
    void OnBuy();
    void ListenerExample(const Ref<Button>& button) {
#include "framework/uikit/events/EventListener.h.example"
    }
};

void ComponentExample(const Ref<Component>& card) {
#include "framework/uikit/nodes/Component.h.example"
}

void ListExample(const Ref<List>& list, const std::vector<std::string>& names) {
#include "framework/uikit/lists/List.h.example"
}

void ScrollerExample(const Ref<Component>& rules) {
#include "framework/uikit/lists/Scroller.h.example"
}

void ComboBoxExample(const Ref<ComboBox>& places) {
#include "framework/uikit/nodes/ComboBox.h.example"
}

void TweensExample(Tweens& tweens, const Ref<Component>& card) {
#include "framework/uikit/motion/Tweens.h.example"
}

void TransitionExample(const Ref<Component>& card) {
#include "framework/uikit/motion/Transition.h.example"
}

void GraphExample(const Ref<Graph>& graph, const Ref<Image>& portrait,
                  const Engine::Handle<Engine::GameObject>& figure) {
#include "framework/uikit/nodes/Graph.h.example"
}

void RootExample(const Ref<Root>& root, const Window::Screen& screen,
                 const std::vector<Window::Event>& arrived, double seconds, Render::Painter& painter) {
#include "framework/uikit/nodes/Root.h.example"
}

void TextFieldExample(const Ref<TextField>& price) {
#include "framework/uikit/text/TextField.h.example"
}

void FontListExample(const Ref<Root>& root, const std::shared_ptr<Engine::FontAsset>& asset) {
#include "framework/uikit/text/FontList.h.example"
}

void PackagesExample(Packages& packages, std::span<const std::uint8_t> descriptor,
                     Packages::AssetLoader load) {
#include "framework/uikit/packages/Packages.h.example"
}

void PlayerExample(Player& player) {
#include "framework/uikit/player/Player.h.example"
}

}  // namespace
