#pragma once

#include <string>

#include "framework/uikit/RootFrames.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// The interface without a window, with all packages of the build.
class UiScreen {
public:
    explicit UiScreen(const Window::Screen& screen, bool isEnglish = false);

    // Puts a component on the stage. Raises std::invalid_argument for an unknown address.
    Kui::Ref<Kui::Component> Show(const std::string& address);
    // Sizes a window as the game does: inside the part that a notch leaves free, with its background on the
    // whole screen.
    void Fit(Kui::Component& window);
    // Runs frames until everything has been loaded.
    void Settle();
    Kui::Root& Root() { return *root_; }
    Pictures::Studio& Studio() { return studio_; }

private:
    Pictures::Studio studio_;
    const std::shared_ptr<Engine::FontAsset> font_;
    const Kui::Ref<Kui::Root> root_;
    const Kui::RootFrames frames_;
};

// With many letters on the screen, it takes a few frames until room for all of them is found.
inline void FindRoomForLetters(Kui::Root& root) {
    for (int i = 0; i < 4; ++i) root.Picture();
}

// Sets what only code can set on a page of GalleryPackage: numbers, faces, the focus.
void FillGallery(Kui::Root& root, const Kui::Component& page);
// Fills the lists of the page, and scrolls them to the middle.
void FillLists(const Kui::Component& page);

}  // namespace Pictures
