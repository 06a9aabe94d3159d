#include "app/screens/account/NicknamePage.h"

#include <algorithm>
#include <array>

#include "app/core/AudioMixerManager.h"
#include "app/screens/account/CreateCharacterWnd.h"
#include "client/data/GameDataManager.h"
#include "framework/uikit/motion/Transition.h"
#include "framework/uikit/nodes/ComboBox.h"
#include "framework/uikit/nodes/Graph.h"

namespace Quen {

using Kavra::Data::GameDataManager;

namespace {

constexpr std::array kHomes = {"河北", "山西", "黑龙江", "吉林", "辽宁", "江苏",   "浙江", "安徽", "福建",
                               "江西", "山东", "河南",   "湖北", "湖南", "广东",   "海南", "四川", "贵州",
                               "云南", "陕西", "甘肃",   "青海", "台湾", "内蒙古", "广西", "西藏", "宁夏",
                               "新疆", "北京", "天津",   "上海", "重庆", "香港",   "澳门"};
constexpr int kUsualHome = 7;
constexpr float kBlur = 0.55f;

}  // namespace

void NicknamePage::Init(const Kui::Ref<Kui::Component>& view, CreateCharacterWnd& wnd) {
    IPage::Init(view, wnd);
    nameInput_ = view->Child<Kui::Component>("name_input")->Child<Kui::TextInput>("content");
    nameInput_->SetLongestText(Kavra::Data::Info::RoleName::MAX_LENGTH);
    view->Child("fullscreen_bg")->SetBlur(kBlur);
    const auto homes = view->Child<Kui::ComboBox>("location_box");
    std::vector<std::string> names;
    std::ranges::transform(kHomes, std::back_inserter(names), GameDataManager::Lang);
    homes->SetEntries(std::move(names));
    homes->Choose(kUsualHome);
    homes->On(Kui::Events::Changed).Add([this] {
        const int home = View->Child<Kui::ComboBox>("location_box")->Chosen();
        Wnd->local = kHomes.at(static_cast<std::size_t>(home));
    });
    view->Child("btn_random")->OnClick().Add([this] { OnRandomClick(); });
    nameInput_->On(Kui::Events::Changed).Add([this] { ShowNextStep(); });
}

void NicknamePage::SetActive(bool active) {
    if (!View) return;
    View->SetVisible(active);
    if (!active) return roleModel_.Dispose();
    static_cast<void>(roleModel_.ShowIn(
        View->Child<Kui::Component>("halfHead")->Child<Kui::Graph>("render_image"), Wnd->avatarInfo->avatar));
    View->Transition("进场")->Play();
}

void NicknamePage::Dispose() {
    roleModel_.Dispose();
    View = nullptr;
    Wnd = nullptr;
}

void NicknamePage::OnRandomClick() {
    const GameDataManager& tables = GameDataManager::Instance();
    nameInput_->SetText(tables.RandomFirstName() + GameDataManager::Lang(tables.ServerRandomNameBySex(
                                                       static_cast<std::int32_t>(Wnd->gender))));
    ShowNextStep();
}

void NicknamePage::ShowNextStep() {
    View->Controller("name")->Select(HasName() ? "some" : "none");
}

void NicknamePage::CreateSuccess(std::function<void()> completed) {
    View->Transition("盖章")->Play(std::move(completed));
    AudioMixerManager::Instance().PlayActiveEffectAudio("Effect_Stamp");
}

}  // namespace Quen
