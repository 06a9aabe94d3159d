#include "app/ui/UIManager.h"

#include <algorithm>
#include <utility>

#include "app/core/AudioMixerManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/ui/KuiFactory.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "framework/core/types/PropertyExt.h"
#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/io/Resource.h"
#include "framework/reflect/json/JsonNameAttribute.h"
#include "framework/reflect/text/Parser.h"
#include "framework/reflect/xml/XmlDocument.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/packages/LanguageFile.h"
#include "gate/client/GateClientManager.h"
#include "platform/engine/Application.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using Code::System::AB::ABSystem;
using Engine::Application;
using Kui::Component;
using Kui::Ref;
namespace Resource = Varnis::IO::Resource;

namespace {

// Whether windows of the layer cover and pause the ones below.
bool IsStacking(UILayerTag layer) {
    return static_cast<int>(layer) <= 3;
}

double Now() {
    return Application::Current().Loop().RealSeconds();
}

}  // namespace

UIManager::UIManager()
    : font_(ResidentPackages::Instance().TakeFont()),
      root_(Kui::MakeRef<Kui::Root>(*font_->Font)),
      frames_(root_),
      ending_(Application::Current().Ending().Subscribe([this] { root_->Dispose(); })) {}

void UIManager::Init() {
    for (const std::string name : {"hyjxtj", "ResourceHanRoundedCN-Bold"})
        root_->FontList().Add(name, {font_, font_->Font.get()});
    root_->FontList().MakeUsual("ResourceHanRoundedCN-Bold");
    root_->Settings.ModalShade = {0xE8, 0xF8, 0xFF, 0x73};
    root_->Settings.FocusRing = "ui://CommonPackage/focus";
    if (Application::Current().IsDebugBuild()) Application::Current().DebugGui().SetFont(font_);
    InitKuiFactory(root_->Packages());
    InitTexts();
    packages_.AddResidentPackage();
    InitLayer();
    InitKeys();
}

void UIManager::InitTexts() {
    const std::string path = PathOfUi("lang/" + GameGlobal::ClientLanguageKey() + ".xml");
    Log().InfoFormat("UI:lang::{0}", path);
    const Varnis::Text texts = Resource::LoadAllText(path);
    if (texts.IsNull()) return Log().ErrorFormat("There are no texts in {0}", path);
    root_->Packages().SetTexts(Kui::ReadTexts(texts));
}

void UIManager::InitLayer() {
    for (const UILayerTag tag :
         {UILayerTag::HUD, UILayerTag::Normal, UILayerTag::Floating, UILayerTag::Guid, UILayerTag::Alert}) {
        const auto layer = Kui::MakeRef<UILayer>(tag);
        layer->MakeFullScreen();
        root_->AddChild(layer);
        layers_[tag] = layer;
    }
}

// A key presses a button as a finger does, and is heard as one. Touches come from UIRoot.
void UIManager::InitKeys() {
    root_->On(Kui::Events::TouchBegin).Add([](const Ref<Kui::EventContext>& press) {
        const auto& [finger, place] = press->Touch();
        if (finger != Kui::Touch::Key || Upstairs::Instance().Battle().IsRoundRunning()) return;
        FloatingTipsManager::Instance().PlayClickEffect(
            {place.X, Application::Current().ScreenSize().Y - place.Y, 0});
    });
}

// ---- Opening

static bool OpenSelectServer() {
    return CurrentClient::Instance().Get() &&
           Gate::Client::GateClientManager::Instance().ServerList->GetAllServers().Count() > 1;
}

void UIManager::OpenUI(UITag uiTag, const Ref<IArgs>& args) {
    // With a single server there is nothing to choose.
    const UITag tag = uiTag == UITag::ServerList && !OpenSelectServer() ? UITag::Login : uiTag;
    const UIBaseInfo& info = Utilities::GetUIInfo(tag);
    if (!Utilities::IsUITagLock(info.TagName, true)) Open(info, args);
}

void UIManager::Open(const UIBaseInfo& info, const Ref<IArgs>& args) {
    AudioMixerManager::Instance().SwitchBGM(info.TagName);

    const Wnd top = GetTopUIBaseWnd();
    const bool isStacking = IsStacking(info.LayerTag);
    if (isStacking && top && top->Info->Tag == info.Tag) {
        if (args) top->args = args;
        return top->Resume();
    }

    // What shines where a finger was does not lie over the window that it has opened.
    const auto tapped = GetLayer(UILayerTag::Floating)->TryChild<CommonMouseClickEffect>("ClickEffect");
    if (isStacking && tapped) tapped->Stop();

    const Wnd paused = isStacking ? PauseTop() : nullptr;
    Wnd wnd;
    try {
        wnd = MakeOrTake(info);
    } catch (...) {
        if (paused && GetTopUIBaseWnd() == paused) paused->Resume();
        throw;
    }

    if (args) wnd->args = args;
    showStack_.push_back(wnd);
    // On the layer before Awake, so that windows which it opens lie above it.
    GetLayer(info.LayerTag)->Add(wnd);
    if (wnd->IsOpened)
        wnd->Resume();
    else
        static_cast<void>(wnd->Awake());
    if (IsOpen(*wnd)) wnd->Show();
}

UIManager::Wnd UIManager::PauseTop() {
    const Wnd top = GetTopUIBaseWnd();
    if (!top || top->Info->Tag == UITag::HUD) return nullptr;
    top->Pause();
    return top;
}

UIManager::Wnd UIManager::MakeOrTake(const UIBaseInfo& info) {
    const auto cached = caches_.extract(info.Tag);
    ForgetOld();
    return cached ? cached.mapped().Window : CreateUI(info);
}

UIManager::Wnd UIManager::CreateUI(const UIBaseInfo& info) {
    const Wnd wnd = info.Create();
    if (!wnd) throw Varnis::InvalidOperationException(info.TagName + " is a package without a window.");
    wnd->Info = &info;
    wnd->SetName(info.WndName());
    const UITag package = wnd->PackageTag();
    AddPackage(package);
    const auto view = Utilities::GetGComponent(package, wnd->ContentName());
    if (!view) throw Varnis::InvalidOperationException("The window " + info.TagName + " has no component.");
    wnd->SetContent(view);
    return wnd;
}

// ---- Closing

void UIManager::CloseUI(UITag uiTag) {
    if (const Wnd wnd = GetUI(uiTag)) return CloseUI(*wnd);
    if (!IsStacking(Utilities::GetUIInfo(uiTag).LayerTag)) return;
    CloseAll(true);
    if (const Wnd top = GetTopUIBaseWnd()) top->Resume();
}

void UIManager::CloseUI(const UIBaseWnd& wnd) {
    const auto place = std::ranges::find(showStack_, &wnd, &Wnd::Get);
    if (place == showStack_.end()) return;
    if (!IsStacking(wnd.Info->LayerTag)) return TakeOff(place);
    while (IsOpen(wnd) && !IsOnTop(UITag::HUD)) CloseTop();
    if (const Wnd top = GetTopUIBaseWnd()) top->Resume();
}

bool UIManager::CloseIfOpen(UITag uiTag) {
    const bool isOpen = GetUI(uiTag) != nullptr;
    if (isOpen) CloseUI(uiTag);
    return isOpen;
}

void UIManager::CloseAll(bool ignoreHUD) {
    while (!showStack_.empty() && !(ignoreHUD && showStack_.back()->Info->Tag == UITag::HUD)) CloseTop();
}

void UIManager::TakeOff(std::vector<Wnd>::iterator place) {
    const Wnd wnd = *place;
    showStack_.erase(place);
    // Windows are often closed by their own button, whose code is still running. This keeps the window alive
    // until the end of the frame.
    Application::Current().Loop().MainThread()->Post([wnd] {});
    wnd->Pause();
    wnd->Hide();
    GetLayer(wnd->Info->LayerTag)->Remove(wnd, false);
    BackToCache(wnd);
}

void UIManager::BackToCache(const Wnd& wnd) {
    ForgetOld();
    if (wnd->IsDisposed() || caches_.emplace(wnd->Info->Tag, Cached{wnd, Now()}).second) return;
    wnd->Dispose();
}

void UIManager::ForgetOld() {
    // Disposing of a window may remove others from the cache, so no iterator is kept.
    for (auto next = caches_.begin(); next != caches_.end();) {
        const UITag tag = next->first;
        const bool isOld = (Now() - next->second.ClosedAt) * 1000 >= MAX_UI_CACHED_TIMEMS;
        if (isOld && tag != UITag::HUD) UnCacheUI(tag, true);
        next = caches_.upper_bound(tag);
    }
}

void UIManager::UnCacheUI(UITag tag, bool unload) {
    const auto cached = caches_.find(tag);
    if (cached == caches_.end()) return;
    const Wnd wnd = cached->second.Window;
    caches_.erase(cached);
    wnd->Dispose();
    // Another window of the tag may be open, and still need the package.
    if (unload && !GetUI(tag) && packages_.IsPackageAdded(tag)) packages_.RemovePackage(tag);
}

void UIManager::UnCacheAll(bool unload) {
    CloseAll(false);
    while (!caches_.empty()) UnCacheUI(caches_.begin()->first, unload);
}

// ---- What is open

UIManager::Wnd UIManager::GetUI(UITag uiTag) const {
    const auto found = std::find_if(showStack_.rbegin(), showStack_.rend(),
                                    [&](const Wnd& wnd) { return wnd->Info->Tag == uiTag; });
    return found != showStack_.rend() ? *found : nullptr;
}

UIManager::Wnd UIManager::GetTopUIBaseWnd() const {
    return showStack_.empty() ? nullptr : showStack_.back();
}

bool UIManager::IsOnTop(UITag uiTag) const {
    return !showStack_.empty() && showStack_.back()->Info->Tag == uiTag;
}

bool UIManager::IsOpen(const UIBaseWnd& wnd) const {
    return std::ranges::any_of(showStack_, [&](const Wnd& open) { return open.Get() == &wnd; });
}

Ref<UILayer> UIManager::GetLayer(UILayerTag layerTag) const {
    const auto found = layers_.find(layerTag);
    return found != layers_.end() ? found->second : nullptr;
}

// ---- Backgrounds

void UIManager::SwitchBg(const Component& gc, const std::string& bgName, const std::string& dtName) {
    const auto bg = gc.TryChild<Component>("CommonBg");
    if (!bg) return;
    const bool isShown = !bgName.empty() && !dtName.empty();
    const auto show = [&](std::string_view loader, const std::string& picture) {
        bg->Child<Kui::Loader>(loader)->SetIcon(isShown ? Utilities::GetItemUrl(UITag::Common, picture) : "");
    };
    show("fullscreen_bg", bgName);
    show("dtloader", dtName);
}

void UIManager::SwitchBg(const Component& gc, std::uint32_t avatarId) {
    const auto avatar = Kavra::Data::GameDataManager::Instance().AvatarTemplates.Get(avatarId);
    if (avatar) SwitchBg(gc, std::string(avatar->AvatarBg), std::string(avatar->AvatarPlatform));
}

// ---- What comes from the web

Varnis::Value UIManager::ReadXml(std::string_view text, const Varnis::TypeInfo& type) {
    const Varnis::XmlDocument document = Varnis::XmlUtil::FromString(text);
    const pugi::xml_node root = document->document_element();
    if (root.name() != type.Name())
        throw Varnis::FormatException("This is no " + std::string(type.Name()) + ": " + root.name());
    const Varnis::Value object = type.Create();
    for (const Varnis::FieldInfo* const field : type.FieldsRootFirst()) {
        const auto mark = Varnis::PropertyExt::GetAttribute<Varnis::JsonNameAttribute>(*field, true);
        const pugi::xml_node element =
            root.child(std::string(mark ? mark->Name.View() : field->Name).c_str());
        if (!element) continue;
        std::string value = Varnis::XmlUtil::GetXmlNodeText(element);
        if (field->Type() == Varnis::TypeOf<bool>() && (value == "0" || value == "1"))
            value = value == "1" ? "true" : "false";
        field->Set(object.Address(), Varnis::Parser::StringToObject(value, field->Type()));
    }
    return object;
}

template UIManager& Singleton<UIManager>::Make();

}  // namespace Quen
