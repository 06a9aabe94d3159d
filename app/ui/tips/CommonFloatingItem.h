#pragma once

#include <functional>
#include <string>

#include "framework/uikit/nodes/Label.h"

namespace Quen {

// A short text that disappears by itself.
class CommonFloatingItem : public Kui::Label {
public:
    using OnComplete = std::function<void(const Kui::Ref<CommonFloatingItem>&)>;

    // Shows the text for kSeconds, and then calls `onComplete`. If an earlier text still shows, it is
    // replaced, and its callback is never called.
    void Play(std::string content, OnComplete onComplete);
    // Also grows in height until the whole text fits.
    void SetText(std::string text) override;
    // Removes the text and the callback.
    void Clear();

    static constexpr double kSeconds = 1.6;

protected:
    void Constructed() override;

private:
    void End();

    OnComplete onComplete_;
    float usualHeight_ = 0;
};

}  // namespace Quen
