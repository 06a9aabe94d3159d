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
    // Its text, and whoever waits for its end.
    void Clear();

    static constexpr double kSeconds = 1.6;

protected:
    void Constructed() override { SetPivot({0.5f, 0.5f}, true); }

private:
    void End();

    OnComplete onComplete_;
};

}  // namespace Quen
