#include "app/startup/UpdateView.h"

#include <utility>

#include "framework/core/util/TextOrder.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/packages/BundledPackage.h"
#include "platform/engine/Application.h"

namespace Quen {

namespace {

// Those that come with the archives take their place.
const std::string Packages[] = {"CommonPackage", "UpdatePackage"};

}  // namespace

UpdateView::UpdateView(Engine::GameObject& object, Engine::Handle<MPQVersion> screen,
                       Kui::Ref<Kui::Root> root, Reader read)
    : Component(object), screen_(screen), root_(std::move(root)), read_(std::move(read)) {}

void UpdateView::OnStart() {
    for (const std::string& package : Packages) {
        const std::vector<std::byte> bytes = read_("ui/" + Varnis::ToLower(package) + ".ab");
        Kui::AddPackage(root_->Packages(), package,
                        Engine::Application::Current().Bundles().Load(Engine::ByteSource(bytes)));
    }
    window_ = root_->Packages().Create("ui://UpdatePackage/UpdateWnd");
    root_->AddChild(window_);
    window_->MakeFullScreen();
    window_->Child("retry")->OnClick().Add<&UpdateView::OnRetry>(this);
}

void UpdateView::OnUpdate() {
    if (!screen_ || !window_) return;
    ShowBackground();
    ShowText("content", screen_->m_Content);
    ShowText("state", screen_->m_State);
    ShowText("bytes", screen_->m_Mbps);
    const float progress = screen_->m_Progress ? screen_->m_Progress->Value() : 0;
    const auto bar = window_->Child("bar"), done = window_->Child("done");
    done->SetVisible(progress > 0);
    done->SetSize({bar->Size().X * progress, bar->Size().Y});
    window_->Child("retry")->SetVisible(screen_->m_BtnRetry && screen_->m_BtnRetry->IsVisible());
}

void UpdateView::ShowBackground() {
    const auto picture = screen_->m_Bg ? screen_->m_Bg->Picture() : nullptr;
    if (!picture || picture == background_) return;
    background_ = picture;
    const Kui::Vector2 size(static_cast<float>(picture->Width()), static_cast<float>(picture->Height()));
    window_->Child<Kui::Loader>("background")
        ->SetPicture(std::make_shared<Kui::Picture>(
            Kui::Picture{.Sheet = std::make_shared<Kui::Sheet>(Kui::Sheet{picture}), .Size = size}));
}

void UpdateView::ShowText(const char* child, const Engine::Handle<Engine::TextLine>& line) const {
    const auto text = window_->Child(child);
    if (line && text->Text() != line->Text()) text->SetText(line->Text());
}

void UpdateView::OnRetry() const {
    if (screen_ && screen_->m_BtnRetry) screen_->m_BtnRetry->Click();
}

void UpdateView::OnDestroyed() {
    if (window_) window_->Dispose();
    for (const std::string& package : Packages) root_->Packages().Remove(package);
}

}  // namespace Quen
