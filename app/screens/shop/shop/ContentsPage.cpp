#include "app/screens/shop/shop/ContentsPage.h"

namespace Quen {

void ContentsPage::OnAwake() {
    contents_.Begin(Part<Kui::List>("reward_list"), [](const auto& one, CommonItem& cell) {
        cell.InitCommonItem(one.first, one.second);
        cell.SetNameVisible(false);
    });
}

void ContentsPage::Open(const Contents& contents) {
    contents_.Fill(contents);
    Show();
}

}  // namespace Quen
