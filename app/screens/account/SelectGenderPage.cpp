#include "app/screens/account/SelectGenderPage.h"

#include "app/screens/account/CreateCharacterWnd.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

GenderButton::GenderButton(const Kui::Ref<Kui::Component>& button, std::uint32_t gender) {
    static_cast<void>(LoadFake(shown_, button, gender));
}

GenderButton::~GenderButton() {
    shown_->IsWanted = false;
    // Whoever quits here ends the figures first.
    if (!shown_->View || !Engine::Application::Exists()) return;
    if (ModelManager* const models = Engine::Application::Current().Singletons().Find<ModelManager>())
        models->RemoveFakeObject(shown_->View);
}

Varnis::Task<> GenderButton::LoadFake(std::shared_ptr<Shown> shown, Kui::Ref<Kui::Component> button,
                                      std::uint32_t gender) {
    ModelManager& models = ModelManager::Instance();
    const auto& worn = gender == 1 ? models.Gender1Avatar : models.Gender0Avatar;
    const auto graph = button->Child<Kui::Graph>("rt_image");
    const auto view = co_await models.GetFakeAvatar(worn, static_cast<int>(graph->Size().X),
                                                    static_cast<int>(graph->Size().Y));
    if (!shown->IsWanted) {
        models.RemoveFakeObject(view);
        co_return;
    }
    shown->View = view;
    view->SetNoBgMode();
    graph->Show(view->KuiImage());
}

void SelectGenderPage::Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) {
    IPage::Init(view, wnd);
    view->Child("btn_boy")->OnClick().Add([this] { onClick(1u); });
    view->Child("btn_gril")->OnClick().Add([this] { onClick(0u); });
    ShowFigures();
}

void SelectGenderPage::ShowFigures() {
    boy_ = std::make_unique<GenderButton>(View->Child<Kui::Component>("btn_boy"), 1u);
    girl_ = std::make_unique<GenderButton>(View->Child<Kui::Component>("btn_gril"), 0u);
}

void SelectGenderPage::SetActive(bool active) {
    if (!View || View->IsVisible() == active) return;
    View->SetVisible(active);
    if (active) return ShowFigures();
    boy_ = nullptr;
    girl_ = nullptr;
}

void SelectGenderPage::Dispose() {
    boy_ = nullptr;
    girl_ = nullptr;
    View = nullptr;
    Wnd = nullptr;
}

}  // namespace Quen
