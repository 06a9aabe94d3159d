/*
 * Decides which windows are closed to the player and shows it on the buttons that lead there; it
 * also maps points of the battle to the screen. RefreshFunctionView picks the table rows of a
 * window, RefreshButtomName applies each to its button, and both rest on IsUITagLock, which asks
 * IsLocked about the player's data. The battle helpers are separate and use the camera from
 * Upstairs.
 */
#include "app/core/GameGlobal.h"
#include "app/core/Upstairs.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "client/modules/ActivityModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/RaceModule.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/Application.h"
#include "platform/engine/view/Camera.h"

namespace Quen::Utilities {

using Kavra::Data::GameDataManager;
using Kavra::Data::Rows::Function;

namespace {

// One failed condition is enough to lock. Each is skipped while its data are absent: no role, no
// race data or an empty list of activities. A Segment or IsNeedVip of 0 sets no condition, and a
// card with 0 days left still counts, since only a negative number locks.
bool IsLocked(const Function& row, const Kavra::Client::KavraClient& client) {
    const auto& role = client.CharacterModule->RoleInfo;
    if (role && client.CharacterModule->GetLevelAndExp().Level < row.Level) return true;
    const auto& race = client.RaceModule->RaceInfo;
    if (race && row.Segment != 0 &&
        row.Segment >= GameDataManager::Instance().GetSegment(race->segmentScore)->Id)
        return true;
    const auto& activities = *client.ActivityModule;
    return row.IsNeedVip != 0 && activities.ActivityInfos.Count() != 0 && activities.GetCardRemainDay() < 0;
}

}  // namespace

// The check for an empty uuid keeps it from matching a role whose own uuid is empty.
bool IsSelf(std::string_view uuid) {
    const auto& client = GameGlobal::Client();
    const auto role = client ? client->CharacterModule->RoleInfo : nullptr;
    return !uuid.empty() && role && role->uuid == uuid;
}

// No client or no row for the tag means open. The message appears only if the window is locked and
// its row has a text.
bool IsUITagLock(std::string_view viewTag, bool isNeedPopTip) {
    const auto& client = GameGlobal::Client();
    const auto row = client ? GameDataManager::Instance().GetFunction(viewTag) : nullptr;
    if (!row || !IsLocked(*row, *client)) return false;
    if (isNeedPopTip && !row->Tips.IsNullOrEmpty())
        Upstairs::Instance().Windows().Fire(std::string(row->Tips));
    return true;
}

void RefreshFunctionView(const UIBaseWnd& view) {
    const GameDataManager& tables = GameDataManager::Instance();
    // Spares windows that have no rows the walk through the whole table. Several rows may belong
    // to one window, one for each button.
    if (!tables.FunctionUITags.Contains(view.Info->TagName)) return;
    for (const auto& [id, row] : tables.FunctionTemplate)
        if (row->UITag == view.Info->TagName) RefreshButtomName(view, *row);
}

void RefreshButtomName(const UIBaseWnd& view, const Function& function) {
    constexpr int kHides = 1;
    constexpr int kShowsState = 2;
    const auto button = view.View()->TryChild<Kui::Component>(function.ButtomName);
    if (!button) return;
    // Asks about the window behind the button, not the one that contains it, and without a
    // message, since refreshing is no attempt to open it.
    const bool isLocked = IsUITagLock(function.ShowUITag, false);
    if (function.Type == kHides) button->SetVisible(!isLocked);
    if (function.Type != kShowsState) return;
    const auto state = button->TryController("is_locked");
    if (!state) return;
    // Page 0 of "is_locked" is the locked state, page 1 the open one. The tip's text is set in
    // both cases.
    state->Select(isLocked ? 0 : 1);
    if (const auto tips = button->TryChild("LockTips")) tips->SetText(GameDataManager::Lang(function.Tips));
}

// ---- The battle

bool GetUIPosFrom3D(const Varnis::Geometry::Vector3& position, Kui::Vector2& uiPos) {
    const Engine::Handle<Engine::Camera> camera = Upstairs::Instance().Battle().Camera();
    // Cleared first, so that the caller gets zeros and no old position when the result is false.
    uiPos = {};
    if (!camera || !Is3DPointInsideCameraView(*camera, position)) return false;
    const auto pixel = camera->WorldToScreen(position);
    const float height = Engine::Application::Current().ScreenSize().Y;
    // Screen pixels count from the bottom and units from the top, hence the flip. With a height of
    // 1080 and a scale of 2, pixel (600, 1000) becomes (600, 80) and then (300, 40).
    uiPos = Kui::Vector2(pixel.X, height - pixel.Y) * (1 / Kui::Root::Current().ContentScale());
    return true;
}

// A point has to be on the positive side of all planes, so their normals must point into the view.
// One that lies exactly on a plane is outside.
bool Is3DPointInsideCameraView(const Engine::Camera& camera, const Varnis::Geometry::Vector3& worldPos) {
    return std::ranges::all_of(camera.Planes(),
                               [&](const auto& plane) { return plane.DotCoordinate(worldPos) > 0; });
}

}  // namespace Quen::Utilities
