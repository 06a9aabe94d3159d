#include "tools/race/WholeMatch.h"

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "framework/core/base/Exceptions.h"

namespace Race {

using Quen::GameGlobal;
using Quen::UIManager;
using Quen::UITag;

namespace {

constexpr const char* Name = "You";

}  // namespace

void WholeMatch::OnUpdate() {
    if (step_ == Step::LogIn && TryLogIn()) step_ = Step::LookForMatch;
    if (step_ == Step::LookForMatch && TryLookForMatch()) step_ = Step::Play;
}

bool WholeMatch::TryLogIn() {
    if (!UIManager::Instance().IsOnTop(UITag::Login)) return false;
    const Kui::Ref<Kui::Node> root = Kui::Root::Current().shared_from_this();
    Kui::Player player(root.As<Kui::Root>());
    if (!player.WhatIsInTheWay(player.Find("btn_login")).empty()) return false;
    home_.GiveRole(Name);
    player.Find("account_input/content")->SetText(Name);
    player.Find("password_input/content")->SetText("secret");
    player.Tap("btn_login");
    return true;
}

bool WholeMatch::TryLookForMatch() {
    if (!UIManager::Instance().IsOnTop(UITag::HUD)) return false;
    auto& client = *GameGlobal::Client();
    client.GameDataModule->GameMode = Kavra::Data::Info::GameMode::RANK;
    static_cast<void>(client.GameMatchModule->StartSingleMatch(1));
    return true;
}

}  // namespace Race
