#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/ui/tips/FloatingPiece.h"
#include "framework/uikit/motion/Tweens.h"
#include "framework/uikit/nodes/Loader.h"
#include "framework/uikit/text/TextField.h"

namespace Quen {

// A line that was said.
struct DialogHistroyItem {
    std::string Name;
    std::string Info;
};

// Somebody says something in front of a picture: his words appear one character a frame, and stay for five
// seconds, or until a tap. Then it tells whoever knows the next line.
class DialogPop : public FloatingPiece {
public:
    using Call = std::function<void()>;

    static constexpr double kHoldSeconds = 5;

    // Up to three people, by their pictures. Positions are -1 for the left, 0 for the middle and others for
    // the right; a scale of -1 turns somebody around.
    void SetRole(const std::vector<std::string>& roleIcon, const std::vector<int>& position,
                 const std::vector<int>& scale);
    void ClearRole();
    // Empty for none.
    void SetBackground(const std::string& name);
    // Begins to type. Without words, those before stay until a tap.
    void SetInfo(const std::string& name, const std::string& info);

    // When the line is over.
    void SetCompletedCallback(Call call) { completeCall_ = std::move(call); }
    // Behind that, when a tap ended it.
    void SetNextCall(Call call) { nextCall_ = std::move(call); }

    void Completed();
    void ClearTweener();
    // The scene is over: nobody is called any more, and its lines are forgotten.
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
    std::size_t currentInfoIndex_ = 0;  // of the last typed character, in UTF-16 units
    bool canUpdate_ = false;            // it types
    Kui::Ref<Kui::Tween> tweener_;      // it holds
};

}  // namespace Quen
