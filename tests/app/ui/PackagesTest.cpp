#include <fstream>

#include "app/ui/UIPackageManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/KuiLoader.h"
#include "framework/uikit/nodes/Graph.h"
#include "framework/uikit/nodes/Loader.h"
#include "platform/engine/assets/Texture.h"
#include "tests/app/ui/Screens.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Quen {
namespace {

using Kui::Ref;

class PackagesTest : public ScreenTest {
protected:
    UIPackageManager packages;
};

TEST_F(PackagesTest, AreLoadedOnceAndAgainWhenTheyWereRemoved) {
    const auto hasWindow = [] { return !Utilities::GetItemUrl(UITag::Alert, "AlertWnd").empty(); };
    EXPECT_FALSE(hasWindow());
    packages.AddPackage(UITag::Alert);
    packages.AddPackage(UITag::Alert);
    EXPECT_TRUE(hasWindow());
    packages.UnloadAssets(UITag::Alert);
    packages.ReloadAssets(UITag::Alert);
    const auto alert = Utilities::GetGComponent(UITag::Alert, "AlertWnd");
    packages.RemovePackage(UITag::Alert);
    EXPECT_FALSE(hasWindow());
    EXPECT_FALSE(packages.IsPackageAdded(UITag::Alert));
    EXPECT_TRUE(alert->Child("desTxt"));

    packages.AddPackage(UITag::Club);
    EXPECT_TRUE(packages.IsPackageAdded(UITag::Club));
    packages.RemovePackage(UITag::Club);
}

// Pictures beside the bundles, as notices have them.
TEST_F(PackagesTest, LoadersStayInTheFolderOfWindows) {
    const TempFolder folder;
    std::filesystem::create_directories(folder.Path() / "res/ui/notice");
    const auto write = [&](const char* name) {
        const auto png = Engine::Texture::Create(4, 2)->ToPng();
        std::ofstream(folder.Path() / name, std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    };
    write("res/ui/notice/winter.png");
    write("res/secret.png");
    Code::System::AB::ABSystemImpl::RootPath = folder.Path().string();

    struct Loader : KuiLoader {
        using KuiLoader::LoadExternal;
    };
    const auto load = [&](const char* address) {
        const auto loader = Kui::MakeRef<Loader>();
        const auto loading = loader->LoadExternal(address);
        Until([&] { return loading.IsCompleted(); });
        return loading.GetResult();
    };
    ASSERT_TRUE(load("notice/winter"));
    EXPECT_EQ(load("notice/winter")->Size, Kui::Vector2(4, 2));
    for (const char* const address : {"../secret", "notice/..\\../../secret", "notice/summer"})
        EXPECT_FALSE(load(address)) << address;
}

TEST_F(PackagesTest, LayersShadeWhatLiesBelowTheTopmostModalWindow) {
    const auto layer = manager.GetLayer(UILayerTag::Floating);
    const auto add = [&](bool isModal) {
        const auto wnd = Kui::MakeRef<Kui::Window>();
        wnd->SetModal(isModal);
        layer->Add(wnd);
        return wnd;
    };
    const auto low = add(false);
    const auto modal = add(true);
    const auto high = add(false);
    const auto names = [&] {
        std::vector<bool> shades;
        for (const auto& child : layer->Children())
            shades.push_back(static_cast<bool>(child.As<Kui::Graph>()));
        return shades;
    };
    EXPECT_EQ(names(), (std::vector{false, true, false, false}));
    EXPECT_EQ(layer->ChildAt(1)->Size(), layer->Size());
    layer->Remove(high, true);
    layer->Remove(modal, true);
    EXPECT_EQ(names(), std::vector{false});
}

}  // namespace
}  // namespace Quen
