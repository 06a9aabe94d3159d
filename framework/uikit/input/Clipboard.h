#pragma once

#include <string>

namespace Kui {

// What is copied in one text can be pasted in another. This one is known to the toolkit only.
class Clipboard {
public:
    virtual ~Clipboard() = default;

    virtual std::string Text() const { return text_; }
    virtual void SetText(const std::string& text) { text_ = text; }

private:
    std::string text_;
};

}  // namespace Kui
