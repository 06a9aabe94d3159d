/*
 * Draws windows of the game with made-up contents. A table connects a short name with the address
 * of a window and the function that fills it. DrawWindow looks the name up, puts the window over
 * the town and the HUD, fits and fills it, and saves the picture when everything has settled. The
 * texts mix languages and lengths, so the pictures also show how lines break.
 */
#include <functional>
#include <map>

#include "framework/uikit/lists/List.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/UiPictures.h"

namespace Pictures {

using namespace Kui;

namespace {

// A window and the way to fill it. Fill gets the window after it has been fitted and before the
// screen settles; it does nothing for windows that are complete without data.
struct Filled {
    std::string Address;
    std::function<void(const Component&)> Fill;
};

void FillRewards(const Component& window) {
    constexpr std::pair<const char*, const char*> Things[] = {{"coin", "金币"},
                                                              {"diamond", "钻石"},
                                                              {"outfit", "跑得最快的小朋友的大奖杯"},
                                                              {"gift", "A present for everybody"},
                                                              {"draw-ticket", "扭蛋券"}};
    const auto list = window.Child<List>("rewards");
    list->OnRender().Add([&](int index, const Ref<Component>& row) {
        row->SetIcon(std::string("ui://Common2Package/") + Things[index].first);
        row->Child("quality")->SetIcon("ui://CommonPackage/icon_bg" + std::to_string(index));
        // The first amount is as wide as seven digits; the others are 5, 10, 15 and 20.
        row->SetText(index == 0 ? "9999999" : std::to_string(index * 5));
        row->Child("name")->SetText(Things[index].second);
    });
    // Comes after the handler has been added, since rows that the list renders at once would
    // otherwise stay empty.
    list->SetCount(static_cast<int>(std::size(Things)));
    window.Controller("button_type")->Select("wearable");
}

void FillLine(const Component& window) {
    window.Child("fullscreen_bg_bgLoader")->SetIcon("ui://Common2Package/scene-lighthouse-dusk");
    window.Child("roleLoader1")->SetIcon("ui://Common2Package/portrait-keeper-bo");
    window.Child("roleLoader3")->SetIcon("ui://Common2Package/portrait-chestnut");
    window.Child("infoTxt")->SetText(
        "灯塔昨天晚上灭了，还有人把所有的终点旗都拿走了！你看见谁跑过去了吗？我这把老骨头可追不上他们。");
}

void FillLines(const Component& window) {
    constexpr std::pair<const char*, const char*> Lines[] = {
        {"博叔", "晚上好！你们是从大陆来参加比赛的吗？"},
        {"栗子糖", "对！我们来跑小岛赛。"},
        {"博叔", "恐怕跑不成了。"},
        {"栗子糖", "跑不成？可是我们带了好多零食！"},
        {"Keeper Bo",
         "The light went out last night, and somebody took all the finish flags! Did you see anyone?"},
        {"博叔", "灯灭了。"}};
    window.Child("roleLoader")->SetIcon("ui://Common2Package/portrait-keeper-bo");
    const auto list = window.Child<List>("infoList");
    list->OnRender().Add([&](int index, const Ref<Component>& row) {
        row->Child("nameTxt")->SetText(Lines[index].first);
        const auto info = row->Child("infoTxt");
        info->SetText(Lines[index].second);
        // The row grows with its text, so the text must be set before its size is read. If it
        // begins at 40 and is 60 high, the row becomes 116 high.
        row->SetSize({row->Size().X, info->Position().Y + info->Size().Y + 16});
    });
    list->SetCount(static_cast<int>(std::size(Lines)));
}

void FillAdvice(const Component& window) {
    constexpr std::pair<const char*, const char*> Rules[] = {
        {"前一半晋级", "跑得快，就能跑下一轮。"},
        {"赢了有星星", "排位赛的能升段，故事里的换礼物。"},
        {"Falling in is no disaster", "You go on from the last flag."},
        {"换季不白跑", "赛季结束，按段位领奖。"}};
    std::string text;
    // Each rule is followed by its reason on a line of its own, in another colour. An empty line
    // goes before each rule but the first.
    for (const auto& [rule, reason] : Rules)
        text += std::string(text.empty() ? "" : "\n\n") + rule + "\n[color=#6F69A8]" + reason + "[/color]";
    window.Child("infoTxt")->SetText(text);
}

// The table is built at the first call and stays until the program ends, so references to its
// entries remain valid.
const std::map<std::string, Filled>& Windows() {
    static const std::map<std::string, Filled> all = {
        {"reward", {"CommonRewardPackage/CommonRewardWnd", FillRewards}},
        {"confirm", {"CommonConfirmPackage/CommonConfirmWnd", [](const Component&) {}}},
        {"question", {"CommonPackage/CommonTipDialog", [](const Component&) {}}},
        {"advice", {"CommonPackage/CommonGamePlayTips", FillAdvice}},
        {"story", {"CommonPackage/DialogPopComp", FillLine}},
        {"story-log", {"CommonPackage/DialogHistroyPopComp", FillLines}},
    };
    return all;
}

}  // namespace

std::vector<std::string> FilledWindows() {
    std::vector<std::string> names;
    // The map is sorted, so the names come in alphabetical order, from "advice" to "story-log",
    // and not as written in the table.
    for (const auto& [name, window] : Windows()) names.push_back(name);
    return names;
}

// The window is drawn over the town, as players see it.
void DrawWindow(const std::filesystem::path& file, const std::string& window, bool isEnglish) {
    UiScreen screen({.size = {1920, 1080}}, isEnglish);
    // What is shown first lies below, so the town comes before the HUD, and both come before the
    // window.
    for (const char* const behind : {"GalleryPackage/town", "HUDPackage/HUDWnd"})
        screen.Fit(*screen.Show(std::string("ui://") + behind));
    // An unknown name raises std::out_of_range.
    const Filled& filled = Windows().at(window);
    const auto shown = screen.Show("ui://" + filled.Address);
    screen.Fit(*shown);
    filled.Fill(*shown);
    screen.Settle();
    screen.Studio().Save(file);
}

}  // namespace Pictures
