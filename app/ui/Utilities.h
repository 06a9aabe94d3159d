#pragma once

#include <any>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "app/ui/UIDefine.h"
#include "base/geometry/Vector3.h"
#include "framework/core/types/DateTime.h"
#include "framework/uikit/text/TextField.h"
#include "tables/sheets/GameDataManager.h"

namespace Engine {
class Camera;
}

// Helpers for all screens.
namespace Quen::Utilities {

using ItemInfo = Kavra::Data::Rows::ItemInfo;
using Item = Kavra::Data::Rows::Item;

// ---- Packages

// Throws InvalidOperationException for a tag that cannot be opened.
const UIBaseInfo& GetUIInfo(UITag tag);
// The address of a picture or component in the package of a tag. Empty, with an error in the log, when the
// package has none of that name.
std::string GetItemUrl(UITag tag, std::string_view icon);
// Makes a component of the tag's package. Null, with an error in the log, when the package has none of that
// name.
Kui::Ref<Kui::Component> GetGComponent(UITag tag, std::string_view objectName);

// ---- Items and players

// The address of the item's picture. Empty for null and unknown items.
std::string GetItemIconUrl(const Varnis::Ref<ItemInfo>& itemDetail);
std::string GetItemIconUrl(std::int32_t itemId);
// Markup with the item's picture and its count, such as "X3".
std::string GetItemCountStr(const Varnis::Ref<Item>& item);
std::string GetItemCountStr(std::int32_t itemId, std::int64_t count);

bool IsSelf(std::string_view uuid);
// Markup with the word for "online" (1) or "offline" (all others) in its colour.
std::string GetPlayerOnlineStatus(std::int32_t status);

// ---- Times

// Converts seconds since 1970 into the local time of this machine.
Varnis::DateTime GetTime(std::int64_t timeStamp);
// Minutes, seconds and hundredths: 65432 ms are "01:05.43". "--:--.--" below 1 ms.
std::string GetTimeTxt(std::int32_t milliseconds);
// "01:02:05" with `needHour`, "02:05" without. Whole days are left out, and without `needHour` whole hours,
// too.
std::string GetFormatTime(std::int32_t seconds, bool needHour);
std::string GetFormatMillTime(std::int64_t milliseconds, bool needHour);
// Waits in the game's time, and at least until the next frame.
Varnis::Task<> Delay(float seconds);

// ---- Texts

// All colours in the text that are written like "#0090FF".
std::vector<Kui::Colour> ColoursIn(std::string_view text);
// Colours the four corners of a text. `json` has them in "gradient", as "#FFFFFF#FFFFFF#0090FF#0090FF". Does
// nothing when they are missing or not four.
void SetupGradientText(const Kui::Ref<Kui::TextField>& text, const std::map<std::string, std::any>& json);

// ---- What is open to the player

// Whether the design table "Function" locks a window for the player; with `isNeedPopTip` a message tells why.
// Conditions whose data have not arrived yet lock nothing, since the server checks them as well.
bool IsUITagLock(std::string_view viewTag, bool isNeedPopTip);
// Hides or marks all buttons of a window that lead to locked ones.
void RefreshFunctionView(const UIBaseWnd& view);
void RefreshButtomName(const UIBaseWnd& view, const Kavra::Data::Rows::Function& function);

// ---- The battle

// Where a point of the battle is on the screen, in units from the top left. False when the camera does not
// see it.
bool GetUIPosFrom3D(const Varnis::Geometry::Vector3& position, Kui::Vector2& uiPos);
bool Is3DPointInsideCameraView(const Engine::Camera& camera, const Varnis::Geometry::Vector3& worldPos);

}  // namespace Quen::Utilities
