#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/Singleton.h"
#include "app/core/UIRows.h"
#include "framework/core/base/Ref.h"

namespace Quen {

class UIBaseWnd;

// Functions that make windows, by the names of the classes. The program that starts the game provides them.
using UIFactory = Varnis::Ref<UIBaseWnd> (*)();
using UIFactories = std::map<std::string_view, UIFactory>;

// A row of app/windows.txt.
struct UIBaseInfo {
    UITag Tag;
    UILayerTag LayerTag;
    std::string TagName;
    std::string Type;  // class of the window; empty when the tag has only a package

    static constexpr std::string_view PackageSuffix = "Package";
    static constexpr std::string_view PathSymbol = "/";

    // For the tag Login: "LoginPackage", "LoginPackage/", and the name of the window's component.
    std::string PackageName() const { return TagName + std::string(PackageSuffix); }
    std::string PackagePath() const { return PackageName() + std::string(PathSymbol); }
    const std::string& WndName() const noexcept { return Type; }

    // A new window; null when the tag has only a package.
    Varnis::Ref<UIBaseWnd> Create() const;
};

// All windows that can be opened, and the functions that make them.
class UIDefine : public Singleton<UIDefine> {
public:
    // Ordered by the number of the tag. Utilities::GetUIInfo finds one.
    static const std::vector<UIBaseInfo>& Map();

    // Must be set before the first window opens.
    UIFactories Factories;
};

// The tag's name, such as "HUD", also for a tag without a window. Empty when no tag has this number.
std::string NameOf(UITag tag);

}  // namespace Quen
