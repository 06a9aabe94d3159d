#pragma once

#include <string>

#include "framework/uikit/RootFrames.h"
#include "tools/pictures/Studio.h"

namespace Pictures {

// The interface without a window, with all packages of the build.
class UiScreen {
public:
    explicit UiScreen(const Window::Screen& screen, bool isEnglish = false);

    // On the stage. std::invalid_argument for an unknown address.
    Kui::Ref<Kui::Component> Show(const std::string& address);
    // As the game shows a window: inside of what a notch leaves free, with its background on all of the
    // screen.
    void Fit(Kui::Component& window);
    // Until everything has come.
    void Settle();
    Kui::Root& Root() { return *root_; }
    Pictures::Studio& Studio() { return studio_; }

private:
    Pictures::Studio studio_;
    const std::shared_ptr<Engine::FontAsset> font_;
    const Kui::Ref<Kui::Root> root_;
    const Kui::RootFrames frames_;
};

// Where many are in sight, letters need a few pictures to find out whose room they can take.
inline void FindRoomForLetters(Kui::Root& root) {
    for (int i = 0; i < 4; ++i) root.Picture();
}

// Gives a page of GalleryPackage what only code can: numbers, faces, the focus.
void FillGallery(Kui::Root& root, const Kui::Component& page);
// The rows of its lists, which are scrolled to the middle.
void FillLists(const Kui::Component& page);

}  // namespace Pictures
