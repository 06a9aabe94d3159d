#pragma once

#include <string>

namespace Kui {

// Keeps what is copied in one text, so that it can be pasted in another. This base class only works within
// the toolkit.
class Clipboard {
public:
    virtual ~Clipboard() = default;

    virtual std::string Text() const { return text_; }
    virtual void SetText(const std::string& text) { text_ = text; }

private:
    std::string text_;
};

}  // namespace Kui
