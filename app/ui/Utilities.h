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

// Small things that all screens need.
namespace Quen::Utilities {

using ItemInfo = Kavra::Data::Rows::ItemInfo;
using Item = Kavra::Data::Rows::Item;

// ---- Packages

// InvalidOperationException for a tag that cannot be opened.
const UIBaseInfo& GetUIInfo(UITag tag);
// The address of an item in the package of a tag. Empty, with an error in the log, when there is none.
std::string GetItemUrl(UITag tag, std::string_view icon);
// A new component out of the package of a tag. Null, with an error in the log, when there is none.
Kui::Ref<Kui::Component> GetGComponent(UITag tag, std::string_view objectName);

// ---- Items and players

// Empty without the item.
std::string GetItemIconUrl(const Varnis::Ref<ItemInfo>& itemDetail);
std::string GetItemIconUrl(std::int32_t itemId);
// Its picture and "X3", as markup.
std::string GetItemCountStr(const Varnis::Ref<Item>& item);
std::string GetItemCountStr(std::int32_t itemId, std::int64_t count);

bool IsSelf(std::string_view uuid);
// 1 is online. With its colour as markup.
std::string GetPlayerOnlineStatus(std::int32_t status);

// ---- Times

// By the clock of this machine, of seconds since 1970.
Varnis::DateTime GetTime(std::int64_t timeStamp);
// "01:05:43" of 65432 ms: minutes, seconds and hundredths. "--:--:--" for no time.
std::string GetTimeTxt(std::int32_t milliseconds);
// "01:02:05" with hours and "02:05" without. Whole days, or hours, do not show.
std::string GetFormatTime(std::int32_t seconds, bool needHour);
std::string GetFormatMillTime(std::int64_t milliseconds, bool needHour);
// Of the game's time, but at least until the next frame.
Varnis::Task<> Delay(float seconds);

// ---- Texts

// All colours in it, as "#0090FF".
std::vector<Kui::Colour> ColoursIn(std::string_view text);
// Four colours for the corners of a text: "gradient" of `json`, as "#FFFFFF#FFFFFF#0090FF#0090FF". Anything
// else changes nothing.
void SetupGradientText(const Kui::Ref<Kui::TextField>& text, const std::map<std::string, std::any>& json);

// ---- What is open to the player

// By the design table "Function". A condition whose data has not arrived yet locks nothing, since the server
// looks, too.
bool IsUITagLock(std::string_view viewTag, bool isNeedPopTip);
// Hides or marks all buttons of a window that lead to something locked.
void RefreshFunctionView(const UIBaseWnd& view);
void RefreshButtomName(const UIBaseWnd& view, const Kavra::Data::Rows::Function& function);

// ---- The battle

// Where a point of the battle shows on the screen, in units; false when it does not.
bool GetUIPosFrom3D(const Varnis::Geometry::Vector3& position, Kui::Vector2& uiPos);
bool Is3DPointInsideCameraView(const Engine::Camera& camera, const Varnis::Geometry::Vector3& worldPos);

}  // namespace Quen::Utilities
