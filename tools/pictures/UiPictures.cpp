/*
 * Shows components of the interface in a studio and saves them as pictures. UiScreen loads the
 * packages and the font, Show puts a component under the root, Fit gives it the size of a window,
 * and Settle lets it load. DrawGallery and DrawComponent go through these steps in this order, and
 * set contents or pages before Settle, so that whatever these bring in is loaded as well.
 */
#include "tools/pictures/UiPictures.h"

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "framework/core/util/TextOrder.h"
#include "framework/io/Resource.h"
#include "framework/uikit/packages/BundledPackage.h"
#include "framework/uikit/packages/LanguageFile.h"
#include "tools/art/Palette.h"
#include "tools/pictures/Pictures.h"
#include "tools/pictures/ScreenWords.h"

namespace Pictures {

using namespace Kui;

UiScreen::UiScreen(const Window::Screen& screen, bool isEnglish)
    : studio_(screen), font_(studio_.LoadFont()), root_(MakeRef<Kui::Root>(*font_->Font)), frames_(root_) {
    Kui::Packages& packages = root_->Packages();
    // The folders of the art decide which packages are needed, and the bundle has the same name in
    // lower case: "GalleryPackage" becomes "ui/gallerypackage". A folder whose bundle has not been
    // built makes LoadBundle throw.
    for (const auto& folder : std::filesystem::directory_iterator("art/ui")) {
        const std::string package = folder.path().filename();
        if (package.ends_with("Package"))
            AddPackage(packages, package, studio_.LoadBundle("ui/" + Varnis::ToLower(package)));
    }
    if (isEnglish)
        packages.SetTexts(ReadTexts(Varnis::IO::Resource::LoadAllText("build/art/res/ui/lang/en.xml")));
    Engine::Surroundings& surroundings = studio_.Application().Surroundings();
    surroundings.HasFog = false;
    surroundings.SkyTop = surroundings.SkyLow = Art::Palette("art/palette.txt")["Foam"];
    // The root does not know the size of the screen before the first frame.
    studio_.Frame();
}

Ref<Component> UiScreen::Show(const std::string& address) {
    const auto component = root_->Packages().Create(address);
    if (!component) throw std::invalid_argument("There is no component " + address);
    root_->AddChild(component);
    return component;
}

void UiScreen::Fit(Component& window) {
    window.SetPosition(root_->SafeArea().Location());
    window.SetSize(root_->SafeArea().Size());
    if (const auto background = window.TryChild("fullscreen_bg")) {
        // The background is a child, so its position counts from the window. If the safe area
        // begins at (100, 0), it goes to (-100, 0), which is the corner of the screen. The window
        // must have been moved before.
        background->SetPosition(Vector2() - window.Position());
        background->SetSize(root_->Size());
    }
}

void UiScreen::Settle() {
    // Ten frames of 0.1 let one second pass, undrawn. The letters come last, when the texts are in
    // place.
    for (int i = 0; i < 10; ++i) studio_.Frame(0.1);
    FindRoomForLetters(*root_);
}

void DrawGallery(const std::filesystem::path& file, const std::string& page, bool isEnglish,
                 const Window::Screen& screen) {
    UiScreen stage(screen, isEnglish);
    const auto component = stage.Show("ui://GalleryPackage/" + page);
    stage.Fit(*component);
    FillGallery(stage.Root(), *component);
    stage.Settle();
    stage.Studio().Save(file);
}

namespace {

using Pages = std::vector<std::pair<std::string_view, std::string_view>>;

// "btn_add/button" is the controller "button" of the child "btn_add".
void SelectPage(const Ref<Component>& component, std::string_view path, std::string_view page) {
    const std::size_t end = path.rfind('/');
    // Without a slash, `end` is npos and `end + 1` wraps round to 0, so the whole path names a
    // controller of the component itself.
    const auto owner =
        end == std::string::npos ? component : component->Child<Component>(path.substr(0, end));
    const auto controller = owner ? owner->Controller(path.substr(end + 1)) : nullptr;
    if (!controller) throw std::invalid_argument("There is no controller \"" + std::string(path) + "\"");
    controller->Select(page);
    if (controller->Selected() < 0)
        throw std::invalid_argument("There is no page \"" + std::string(page) + "\"");
}

}  // namespace

void DrawComponent(std::span<const std::string_view> words, const std::filesystem::path& file) {
    ScreenWords wish;
    Pages pages;
    // The first word is the address, so there must be at least one. The others are either wishes
    // about the screen or pages.
    for (const std::string_view word : words.subspan(1)) {
        if (wish.Take(word)) continue;
        // The first "=" divides the word, so the name of a page may contain another.
        const std::size_t end = word.find('=');
        if (end == word.npos)
            throw std::invalid_argument("Nobody knows what \"" + std::string(word) + "\" is for");
        pages.emplace_back(word.substr(0, end), word.substr(end + 1));
    }
    UiScreen screen(wish.Screen, wish.IsEnglish);
    const auto component = screen.Show("ui://" + std::string(words[0]));
    for (const auto& [path, page] : pages) SelectPage(component, path, page);
    // The pages are selected by now, so a size that depends on them is the one compared here.
    if (wish.HasSize || component->Size() == screen.Root().Size()) {
        screen.Fit(*component);
        screen.Settle();
        screen.Studio().Save(file);
    } else {
        constexpr int Margin = 48;
        component->SetPosition(Vector2(Margin));
        const Vector2 size = component->Size() + Vector2(2 * Margin);
        screen.Settle();
        // A component of 200 by 100 gives a picture of 296 by 196. The part may not exceed the
        // screen, so larger components are cut off at its edge.
        screen.Studio().Save(file, {std::min(static_cast<int>(size.X), wish.Screen.size.X),
                                    std::min(static_cast<int>(size.Y), wish.Screen.size.Y)});
    }
}

}  // namespace Pictures
