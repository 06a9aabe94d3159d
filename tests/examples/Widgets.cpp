// Declares the names that the examples in the headers of app/ui/widgets and app/ui/dialogs use.

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "app/ui/widgets/CommonEffect.h"
#include "app/ui/widgets/CommonItem.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonTopCoinBar.h"

using namespace Quen;
using Kui::Ref;
using Varnis::MakeRef;

void Leave();
void CommonConfirmExample() {
#include "app/ui/dialogs/CommonConfirmArgs.h.example"
}

void CommonEffectExample(const Ref<CommonEffect>& effect) {
#include "app/ui/widgets/CommonEffect.h.example"
}

void CommonItemExample(const Ref<CommonItem>& cell) {
#include "app/ui/widgets/CommonItem.h.example"
}

struct Page {
    void Show(int tab);
    void Open(const Ref<CommonLeftTabNew>& tabs) {
#include "app/ui/widgets/CommonLeftTabNew.h.example"
    }
};

void CommonTopCoinBarExample(const Ref<CommonTopCoinBar>& bar) {
#include "app/ui/widgets/CommonTopCoinBar.h.example"
}
