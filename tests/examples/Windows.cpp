// Declares the names that the examples in the headers of app/ui and app/screens use.

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/hud/GameTransitionArgs.h"
#include "app/ui/IPage.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/Rows.h"
#include "app/ui/content/TurnByFinger.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/tips/HintSystem.h"
#include "app/ui/widgets/CommonMhItem.h"
#include "client/modules/StoreModule.h"

using namespace Quen;
using Kui::Ref;
using Varnis::MakeRef;
using Varnis::Task;
using Item = Kavra::Data::Rows::ItemInfo;

void UIManagerExample() {
#include "app/ui/UIManager.h.example"
}

void LeaveClub();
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

using Goods = Ref<Item>;

struct Snaps {
    Task<Ref<Item>> GetSnap(int id);
};

// Stands for the class of a window, in which the examples are written.
class ShopWnd : public UIBaseWnd {
#include "app/ui/ScreenPart.h.example"

    void ShowGoods(const Goods& goods, CommonMhItem& cell);
    void Choose();
    void Buy(const Item& item);
    Task<> Fill(std::vector<Goods> shelf, Kui::Component& row, Snaps& module, int id) {
        Rows<int> players_;
#include "app/ui/content/Rows.h.example"
    }
    struct Mail {
        std::string uuid;
    };
    using Letter = Ref<Mail>;
    void ShowLetters(const std::vector<Letter>& letters, const std::string& open_) {
        Rows<Letter> letters_;
#include "app/ui/content/RowOf.h.example"
    }
    void Turn() {
#include "app/ui/content/TurnByFinger.h.example"
    }
    void ShowPage(const Goods& goods) {
#include "app/ui/IPage.h.example"
    }

    int id_ = 0;
    std::uint32_t number_ = 0;
};

}  // namespace
