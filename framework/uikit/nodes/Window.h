#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Kui {

// A component that code opens and closes. What it shows is made of a package and has always its size. To show
// and to hide it runs a hook and moves nothing: whoever manages windows adds them to the stage, which runs
// none.
class Window : public Component {
public:
    const Ref<Component>& Content() const noexcept { return content_; }
    // Takes the place of the former one, which is disposed of. A window without a size takes that of its
    // content.
    void SetContent(const Ref<Component>& content);

    // What stands around the content, as a title with its panel: "Frame: dialog" in the source of that.
    Ref<Component> Frame() const { return content_ ? content_->Frame() : nullptr; }
    // Closes the window by OnCloseButton. The source of the content can name one ("Close: btn_close").
    const Ref<Node>& CloseButton() const noexcept { return closeButton_; }
    void SetCloseButton(const Ref<Node>& button);

    // Nobody can reach what lies below it.
    bool IsModal() const noexcept { return isModal_; }
    void SetModal(bool isModal) noexcept { isModal_ = isModal; }

    virtual void Show();
    virtual void Hide();

protected:
    virtual void OnShown() {}
    virtual void OnHide() {}
    virtual void OnCloseButton() { Hide(); }

    void Disposing() override;

private:
    void Close() { OnCloseButton(); }

    Ref<Component> content_;
    Ref<Node> closeButton_;
    bool isModal_ = false;
};

}  // namespace Kui
