// What the examples in the headers of app/ui and app/screens find around them.

#include "app/screens/hud/GameTransitionArgs.h"
#include "app/ui/IPage.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/GContentList.h"
#include "app/ui/content/KuiExtensions.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/tips/HintSystem.h"

using namespace Quen;
using Kui::Ref;
using Varnis::MakeRef;
using Varnis::Task;
using Item = Kavra::Data::Rows::ItemInfo;

void UIManagerExample() {
#include "app/ui/UIManager.h.example"
}

void LogOut();
void FloatingTipsManagerExample() {
#include "app/ui/tips/FloatingTipsManager.h.example"
}

void ChangeTheScene();
void GameTransitionExample(UIManager& windows) {
#include "app/screens/hud/GameTransitionArgs.h.example"
}

void HintSystemExample(HintSystem& hints, const Ref<Kui::Node>& dot) {
#include "app/ui/tips/HintSystem.h.example"
}

namespace {

struct ShopWnd : UIBaseWnd {
    void OnClose();
    Task<> Buy();
    void Bind(const Ref<GContentObject>& content);
    void BindContent();
    void BindGoods(const std::vector<Ref<Item>>& items);
    void BindBuying(const Ref<Kui::Button>& buy);

    Ref<GContent> _gContent;
    GContentList<Ref<Item>> goods_{nullptr};
};

#include "app/ui/IPage.h.example"

void ShopWnd::Bind(const Ref<GContentObject>& content) {
#include "app/ui/content/GContentObject.h.example"
}
void ShopWnd::BindContent() {
#include "app/ui/content/GContent.h.example"
}
void ShopWnd::BindGoods(const std::vector<Ref<Item>>& items) {
#include "app/ui/content/GContentList.h.example"
}
void ShopWnd::BindBuying(const Ref<Kui::Button>& buy) {
#include "app/ui/content/KuiExtensions.h.example"
}

}  // namespace
