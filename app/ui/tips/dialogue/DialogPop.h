#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/ui/tips/FloatingPiece.h"
#include "framework/uikit/motion/Tweens.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/text/TextField.h"

namespace Quen {

// A line that was shown.
struct DialogHistroyItem {
    std::string Name;
    std::string Info;
};

// Shows what somebody says in a scene of the story, in front of a picture. The text appears character by
// character, one in each frame, and then stays for five seconds or until a tap. Callbacks ask for the next
// line.
class DialogPop : public FloatingPiece {
public:
    using Call = std::function<void()>;

    static constexpr double kHoldSeconds = 5;

    // Shows up to three people by their pictures. Positions: -1 is left, 0 the middle, others right. A scale
    // of -1 mirrors the picture.
    void SetRole(const std::vector<std::string>& roleIcon, const std::vector<int>& position,
                 const std::vector<int>& scale);
    void ClearRole();
    // Empty for no picture.
    void SetBackground(const std::string& name);
    // Starts to show the text. If `info` is empty, the former text stays until a tap.
    void SetInfo(const std::string& name, const std::string& info);

    // Called when the line is over.
    void SetCompletedCallback(Call call) { completeCall_ = std::move(call); }
    // Called after the completed callback, if a tap has ended the line.
    void SetNextCall(Call call) { nextCall_ = std::move(call); }

    void Completed();
    void ClearTweener();
    // Ends the scene: forgets its lines and both callbacks.
    void Stop();

protected:
    void Constructed() override;
    void Updating(double seconds) override;

private:
    void OnNextClick();
    void OnHistroyClick();
    void OnSkipClilck();
    void Halt();
    void ShowTyped();

    Kui::Ref<Kui::TextField> nameTxt_;
    Kui::Ref<Kui::TextField> infoTxt_;
    Kui::Ref<Kui::Loader> roleLoaders_[3];
    Kui::Ref<Kui::Loader> bgLoader_;

    std::vector<DialogHistroyItem> histroyDialog_;
    Call nextCall_;
    Call completeCall_;
    std::string info_;
    std::size_t currentInfoIndex_ = 0;  // of the last visible character, in UTF-16 units
    bool canUpdate_ = false;            // true while characters appear
    Kui::Ref<Kui::Tween> tweener_;      // runs while the complete text stays
};

}  // namespace Quen
