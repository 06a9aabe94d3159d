#include "app/ui/redpoints/RedPointManager.h"

#include <algorithm>

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Client::Modules::CharacterModule;
using Kavra::Client::Modules::RedPointModule;
using Kavra::Client::Modules::RedPointStatus;
using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::T_Flag;
using Kui::Component;
using Kui::Ref;
using Varnis::Task;
using Varnis::Text;
namespace Badges = Kavra::Data::Badges;

namespace {

using Flags = Varnis::HashMap<Text, std::int32_t>;

// Points refer to components without keeping them alive.
std::any Keep(const Ref<Component>& component) {
    return std::weak_ptr<Component>(component.Shared());
}

// Null when the component no longer exists.
Ref<Component> Find(const std::any& kept) {
    const auto* const weak = std::any_cast<std::weak_ptr<Component>>(&kept);
    const Ref<Component> found = weak != nullptr ? Ref<Component>(weak->lock()) : nullptr;
    return found && !found->IsDisposed() ? found : nullptr;
}

Ref<T_Flag> FlagOf(const RedPointManager::Point& point) {
    return GameDataManager::Instance().TrgGetRedPoint(point->RedPoint->Flag);
}

// A flag that was never set counts as new when it begins again each day or week, or with each account.
bool IsActive(std::string_view key, std::int32_t value) {
    const auto begins = [&](std::string_view with) { return key.starts_with(with); };
    return value == Badges::kNew ||
           (value == Badges::kNeverSet && (begins("d") || begins("w") || begins("fa")));
}

// Whether a change of the flag `key` can show or hide the chain. A child without a flag follows rules that
// this class does not know, so it always counts. A child with another flag does not. An empty key stands for
// all flags.
bool Concerns(const Text& key, const RedPointManager::Point& chain, const RedPointModule& points) {
    return std::ranges::any_of(*chain->RedPoint->ChildRedPointId, [&](std::int32_t id) {
        const auto child = points.GetRedPointObjectById(id);
        const auto flag = child ? FlagOf(child) : nullptr;
        return !flag || key.IsNullOrEmpty() || flag->FlagKey == key;
    });
}

// Null when the server gives no answer.
Task<Ref<Flags>> AskForFlags(Ref<Kavra::Client::KavraClient> client, std::vector<Text> keys) {
    co_return co_await client->CharacterModule->GetFlag(Varnis::ArrayOf(keys));
}

// Whether the flag shows its point, as the server knows it now. NullReferenceException when there is no
// answer.
Task<bool> IsFlagActive(Ref<Kavra::Client::KavraClient> client, Text key) {
    const Ref<Flags> flags = co_await AskForFlags(client, {key});
    const std::int32_t* const value = flags->Find(key);
    co_return (value != nullptr && IsActive(key, *value));
}

// Resets a point whose component no longer exists, so that it is looked up again.
void ForgetGone(Kavra::Client::Modules::RedPointObject& point) {
    if (!point.RedPointParentComponent.has_value() || Find(point.RedPointParentComponent)) return;
    point.RedPointParentComponent.reset();
    point.Component.reset();
    point.Status = RedPointStatus::None;
}

}  // namespace

void RedPointManager::Init() {
    client_.Follow([this](Client&) { RemoveAll(); });
    client_.Register<&RedPointManager::OnRedPointUpdate>(ClientEvents::RedPoints, this);
}

// ---- Windows

void RedPointManager::RefreshRedPointsByUITag(UITag tag, const Ref<Component>& view) {
    constexpr UITag OutTag[] = {UITag::CreateCharacter, UITag::ServerList, UITag::Loading,
                                UITag::Login,           UITag::HUD,        UITag::Notice};
    if (std::ranges::find(OutTag, tag) == std::end(OutTag)) ForceRefreshRedPointsByUITag(tag, view);
}

void RedPointManager::ForceRefreshRedPointsByUITag(UITag tag, const Ref<Component>& view) {
    if (const auto& client = GameGlobal::Client()) static_cast<void>(Refresh(client, tag, Keep(view)));
}

Task<> RedPointManager::Refresh(Ref<Client> client, UITag tag, std::any view) {
    co_await client->RedPointModule->Init();
    const auto points = client->RedPointModule->GetRedPointObjectByTag(NameOf(tag));
    if (!points || !Find(view)) co_return;

    std::vector<std::pair<Text, Point>> byFlag;
    std::vector<Point> others;
    for (const Point& point : *points) {
        ForgetGone(*point);
        point->Root = view;
        if (point->Status != RedPointStatus::None) continue;
        const auto flag = point->RedPoint->Type == RedPointModule::Touch ? FlagOf(point) : nullptr;
        if (flag)
            byFlag.emplace_back(flag->FlagKey, point);
        else
            others.push_back(point);
    }
    if (!byFlag.empty()) {
        std::vector<Text> keys;
        for (const auto& [key, point] : byFlag) keys.push_back(key);
        const Ref<Flags> flags = co_await AskForFlags(client, std::move(keys));
        if (!flags) co_return;
        for (const auto& [key, point] : byFlag) {
            const std::int32_t* const value = flags->Find(key);
            if (value == nullptr || !IsActive(key, *value)) continue;
            ActivePoint(point);
            if (Find(point->Component)) point->Status = RedPointStatus::Active;
        }
    }
    for (const Point& point : others)
        if (point->RedPoint->Type == RedPointModule::Chain && co_await IsChainRedPointActive(client, point))
            ActivePoint(point);
}

// ---- What the server tells

Task<> RedPointManager::OnRedPointUpdate(Push push) {
    const Ref<Client> client = GameGlobal::Client();
    if (!client) co_return;
    std::vector<Point> all;
    for (const auto& [tag, points] : client->RedPointModule->GetAllTagRedPointObject())
        all.insert(all.end(), points->begin(), points->end());
    for (const Point& point : all) {
        try {
            co_await LookAgain(client, point, push);
        } catch (const Varnis::OperationCanceledException&) {
            throw;
        } catch (const std::exception& error) {
            Log().Error("Red point " + std::to_string(point->RedPoint->Id) + " stays as it is", error);
        }
    }
}

Task<> RedPointManager::LookAgain(Ref<Client> client, Point point, Push push) {
    const std::int32_t type = point->RedPoint->Type;
    if (const auto flag = FlagOf(point)) {
        std::int32_t value = push->FlagValue;
        if (push->FlagKey.IsNullOrEmpty()) {
            if (!Find(point->Root)) co_return;
            value = co_await IsFlagActive(client, flag->FlagKey) ? Badges::kNew : Badges::kSeen;
        } else if (flag->FlagKey != push->FlagKey) {
            co_return;
        }
        if (value == Badges::kNew) ActivePoint(point);
        if (value == Badges::kSeen && type == RedPointModule::Touch) ClosePoint(point);
    } else if (type == RedPointModule::Chain && Concerns(push->FlagKey, point, *client->RedPointModule)) {
        if (co_await IsChainRedPointActive(client, point))
            ActivePoint(point);
        else
            ClosePoint(point);
    }
}

Task<bool> RedPointManager::IsChainRedPointActive(Ref<Client> client, Point point, int depth) {
    constexpr int kDeepest = 16;
    if (depth > kDeepest) throw Varnis::InvalidDataException("Red points are children of themselves.");
    for (const std::int32_t id : *point->RedPoint->ChildRedPointId) {
        const Point child = client->RedPointModule->GetRedPointObjectById(id);
        if (!child) {
            if (client->RedPointModule->IsExistRedPoint(id)) co_return true;
        } else if (child->RedPoint->Type == RedPointModule::Chain) {
            if (co_await IsChainRedPointActive(client, child, depth + 1)) co_return true;
        } else if (const auto flag = FlagOf(child)) {
            if (co_await IsFlagActive(client, flag->FlagKey)) co_return true;
        }
    }
    co_return false;
}

// ---- Dots

void RedPointManager::ActivePoint(const Point& point) {
    ForgetGone(*point);
    const auto& row = *point->RedPoint;
    Ref<Component> parent = Find(point->RedPointParentComponent);
    if (!parent) {
        const Ref<Component> root = Find(point->Root);
        if (!root) return;
        parent = root->TryChild<Component>(row.Path);
        if (!parent)
            return Log().ErrorFormat("Red point {0} leads nowhere: {1}/{2}", row.Id, row.Tag, row.Path);
        point->RedPointParentComponent = Keep(parent);
    }
    // Nobody can look at what is locked. The point comes at the next login. A chain leads to what he can
    // take, and may be looked at before its window has shown what is open.
    const auto lock = row.Type == RedPointModule::Touch ? parent->TryController("is_locked") : nullptr;
    if (lock && lock->SelectedPage() == "locked") return;
    Ref<Component> dot = Find(point->Component);
    if (!dot) {
        dot = Utilities::GetGComponent(UITag::Common, row.Res);
        if (!dot) return;
        parent->AddChild(dot);
        dot->SetPosition({static_cast<float>((*row.Offset)[0]), static_cast<float>((*row.Offset)[1])});
        point->Component = Keep(dot);
    }
    dot->SetVisible(true);
    if (row.Type == RedPointModule::Touch) parent->OnClick().Add<&RedPointManager::OnRedPointClick>(this);
    parent->Data = point;
    std::erase_if(shown_,
                  [&](const auto& shown) { return shown.expired() || shown.lock() == point.Shared(); });
    shown_.push_back(point.Shared());
}

void RedPointManager::ClosePoint(const Point& point) {
    const Ref<Component> dot = Find(point->Component);
    if (!dot) return;
    if (const auto parent = dot->Parent()) parent->OnClick().Remove<&RedPointManager::OnRedPointClick>(this);
    dot->SetVisible(false);
    point->Status = RedPointStatus::NotRequired;
}

void RedPointManager::RemoveAll() {
    for (const auto& weak : std::exchange(shown_, {})) {
        const Point point = weak.lock();
        const Ref<Component> dot = point ? Find(point->Component) : nullptr;
        const Ref<Component> parent = dot ? dot->Parent() : nullptr;
        if (!parent) continue;
        parent->OnClick().Remove<&RedPointManager::OnRedPointClick>(this);
        parent->Data.reset();
        parent->RemoveChild(dot, true);
    }
}

void RedPointManager::OnRedPointClick(const Ref<Kui::EventContext>& context) {
    const auto* const point = std::any_cast<Point>(&context->Sender()->Data);
    const auto flag = point != nullptr ? FlagOf(*point) : nullptr;
    const auto& client = GameGlobal::Client();
    if (!flag || !client) return;
    const auto flags = Varnis::MakeRef<Flags>();
    flags->Add(flag->FlagKey, Badges::kSeen);
    static_cast<void>(client->CharacterModule->SetFlag(flags));
}

void RedPointManager::ActiveComponent(const Ref<Component>& component, bool isActive,
                                      std::int32_t redPointId) {
    Log().InfoFormat("激活 id：{0}", redPointId);
    const auto* const kept = std::any_cast<Point>(&component->Data);
    Point point = kept != nullptr ? *kept : nullptr;
    if (point) ClosePoint(point);
    if (!isActive) return;
    if (point && point->RedPoint->Id != redPointId) {
        // The dot of the row's former point.
        if (const auto dot = Find(point->Component)) component->RemoveChild(dot, true);
        point = nullptr;
    }
    if (!point) {
        const auto row = GameDataManager::Instance().GetRedPoint(redPointId);
        if (!row) return;
        point = Varnis::MakeRef<Kavra::Client::Modules::RedPointObject>();
        point->RedPoint = row;
        point->Status = RedPointStatus::Active;
        point->RedPointParentComponent = Keep(component);
    }
    ActivePoint(point);
}

}  // namespace Quen
