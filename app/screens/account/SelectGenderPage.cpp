#include "app/screens/account/SelectGenderPage.h"

namespace Quen {

void SelectGenderPage::OnAwake() {
    OnTap("btn_boy", [this] { Choose(1); });
    OnTap("btn_gril", [this] { Choose(0); });
}

Varnis::Task<> SelectGenderPage::Refresh() {
    ShowFigure(Part<Kui::Graph>("btn_boy/rt_image"), ModelManager::Instance().Gender1Avatar);
    ShowFigure(Part<Kui::Graph>("btn_gril/rt_image"), ModelManager::Instance().Gender0Avatar);
    co_return;
}

void SelectGenderPage::Choose(std::uint32_t gender) {
    role_.Gender = gender;
    Hide();
    Chosen();
}

}  // namespace Quen
