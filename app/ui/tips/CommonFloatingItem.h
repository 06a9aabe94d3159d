#pragma once

#include <functional>
#include <string>

#include "framework/uikit/nodes/Label.h"

namespace Quen {

// A short text that goes by itself.
class CommonFloatingItem : public Kui::Label {
public:
    using OnComplete = std::function<void(const Kui::Ref<CommonFloatingItem>&)>;

    // Anew, when it still plays another text. Whoever played that hears nothing more.
    void Play(std::string content, OnComplete onComplete);
    // As high as its words need.
    void SetText(std::string text) override;
    // Its text, and whoever waits for its end.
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
