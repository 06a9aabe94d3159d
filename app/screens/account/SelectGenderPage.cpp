#include "app/screens/account/SelectGenderPage.h"

#include "app/screens/account/CreateCharacterWnd.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

void SelectGenderPage::Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) {
    OldPage::Init(view, wnd);
    view->Child("btn_boy")->OnClick().Add([this] { onClick(1u); });
    view->Child("btn_gril")->OnClick().Add([this] { onClick(0u); });
    ShowFigures();
}

void SelectGenderPage::ShowFigures() {
    const auto show = [this](CommonRoleModel& figure, const char* button, const Varnis::Ref<PartMap>& worn) {
        static_cast<void>(
            figure.ShowIn(View->Child<Kui::Component>(button)->Child<Kui::Graph>("rt_image"), worn));
    };
    show(boy_, "btn_boy", ModelManager::Instance().Gender1Avatar);
    show(girl_, "btn_gril", ModelManager::Instance().Gender0Avatar);
}

void SelectGenderPage::SetActive(bool active) {
    if (!View || View->IsVisible() == active) return;
    View->SetVisible(active);
    if (active) return ShowFigures();
    boy_.Dispose();
    girl_.Dispose();
}

void SelectGenderPage::Dispose() {
    boy_.Dispose();
    girl_.Dispose();
    View = nullptr;
    Wnd = nullptr;
}

}  // namespace Quen
