#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/Singleton.h"
#include "app/core/UITag.h"
#include "framework/core/base/Ref.h"

namespace Quen {

class UIBaseWnd;

// By the names of the classes. Whoever starts the game hands them down.
using UIFactory = Varnis::Ref<UIBaseWnd> (*)();
using UIFactories = std::map<std::string_view, UIFactory>;

// What the table of windows says about a tag.
struct UIBaseInfo {
    UITag Tag;
    UILayerTag LayerTag;
    std::string TagName;
    std::string Type;  // the class of the window; empty for a package only

    static constexpr std::string_view PackageSuffix = "Package";
    static constexpr std::string_view PathSymbol = "/";

    // "LoginPackage", "LoginPackage/", and the component there.
    std::string PackageName() const { return TagName + std::string(PackageSuffix); }
    std::string PackagePath() const { return PackageName() + std::string(PathSymbol); }
    const std::string& WndName() const noexcept { return Type; }

    // Null for a package only.
    Varnis::Ref<UIBaseWnd> Create() const;
};

// The windows of the game: what can be opened, and what makes it.
class UIDefine : public Singleton<UIDefine> {
public:
    // In the order of their numbers. Utilities::GetUIInfo finds one.
    static const std::vector<UIBaseInfo>& Map();

    // Set before the first window opens.
    UIFactories Factories;
};

// "HUD", also for a tag that has no window. Empty for a number that is no tag.
std::string NameOf(UITag tag);

}  // namespace Quen
