#include "app/startup/UpdateView.h"

#include <algorithm>
#include <utility>

#include "framework/core/util/TextOrder.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "framework/uikit/packages/BundledPackage.h"
#include "platform/engine/Application.h"

namespace Quen {

namespace {

// Seconds until the screen shows that it waits for an answer.
constexpr double kPatience = 2;

}  // namespace

UpdateView::UpdateView(Engine::GameObject& object, Engine::Handle<MPQVersion> screen, Reader read,
                       std::string language)
    : Component(object), screen_(screen), read_(std::move(read)), language_(std::move(language)) {}

// Without anything to download, the next scene comes before the player could read a word here, so this screen
// stays closed.
bool UpdateView::HasSomethingToShow() const {
    const std::string state = screen_->m_State ? screen_->m_State->Text() : "";
    const bool isBusy = !state.empty() && state != screen_->States.Done;
    const bool waits = screen_->m_BtnRetry && screen_->m_BtnRetry->IsVisible();
    return isBusy || waits || Engine::Application::Current().Loop().RealSeconds() - start_ > kPatience;
}

void UpdateView::Open() {
    const auto load = [&](const std::string& name) {
        return Engine::Application::Current().Bundles().Load(Engine::ByteSource(read_(name)));
    };
    font_ = load("font/game.ab")->Find<Engine::FontAsset>("game");
    root_ = Kui::MakeRef<Kui::Root>(*font_->Font);
    root_->Settings.FocusRing = "ui://CommonPackage/focus";
    const std::vector<std::byte> texts = read_("ui/lang/" + language_ + ".xml");
    root_->Packages().SetTexts(Kui::ReadTexts({reinterpret_cast<const char*>(texts.data()), texts.size()}));
    for (const std::string package : {"CommonPackage", "UpdatePackage"})
        Kui::AddPackage(root_->Packages(), package, load("ui/" + Varnis::ToLower(package) + ".ab"));
    frames_ = std::make_unique<Kui::RootFrames>(root_);

    window_ = root_->Packages().Create("ui://UpdatePackage/UpdateWnd");
    root_->AddChild(window_);
    window_->MakeFullScreen();
    window_->Child("retry")->OnClick().Add<&UpdateView::OnRetry>(this);
}

void UpdateView::OnStart() {
    start_ = Engine::Application::Current().Loop().RealSeconds();
}

void UpdateView::OnUpdate() {
    if (!screen_) return;
    if (!window_ && HasSomethingToShow()) Open();
    if (!window_) return;
    ShowBackground();
    ShowState();
    ShowText("content", screen_->m_Content);
    ShowText("bytes", screen_->m_Mbps);
    if (screen_->m_Progress)
        window_->Child<Kui::ProgressBar>("progress")->SetValue(screen_->m_Progress->Value());
    window_->Child("retry")->SetVisible(screen_->m_BtnRetry && screen_->m_BtnRetry->IsVisible());
}

void UpdateView::ShowBackground() {
    const auto picture = screen_->m_Bg ? screen_->m_Bg->Picture() : nullptr;
    if (!picture || picture == background_) return;
    background_ = picture;
    window_->Child<Kui::Loader>("background")->SetPicture(Kui::PictureOf(picture));
}

// These states have pages in both languages. Every other text is shown as it is.
void UpdateView::ShowState() const {
    const std::pair<std::string_view, std::string_view> Pages[] = {
        {screen_->States.Downloading, "downloading"},
        {screen_->States.Unzipping, "unzipping"},
        {screen_->States.Done, "done"}};
    const std::string state = screen_->m_State ? screen_->m_State->Text() : "";
    const auto* const page =
        std::ranges::find(Pages, state, &std::pair<std::string_view, std::string_view>::first);
    window_->Controller("phase")->Select(page != std::end(Pages) ? page->second : "other");
    if (page == std::end(Pages)) ShowText("state", screen_->m_State);
}

void UpdateView::ShowText(const char* child, const Engine::Handle<Engine::TextLine>& line) const {
    const auto text = window_->Child(child);
    if (line && text->Text() != line->Text()) text->SetText(line->Text());
}

void UpdateView::OnRetry() const {
    if (screen_ && screen_->m_BtnRetry) screen_->m_BtnRetry->Click();
}

void UpdateView::OnDestroyed() {
    window_ = nullptr;
    frames_ = nullptr;
    root_ = nullptr;
}

}  // namespace Quen
