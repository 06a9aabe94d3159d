#pragma once

#include "framework/uikit/nodes/Component.h"

namespace Kui {

// A component that code opens and closes. Its content is made from a package, and always has the size of the
// window. Show and Hide only call a hook and move nothing; the code that manages windows adds them to the
// stage, which calls no hook.
class Window : public Component {
public:
    const Ref<Component>& Content() const noexcept { return content_; }
    // Replaces the former content, which is disposed. A window without a size takes that of its content.
    void SetContent(const Ref<Component>& content);

    // What stands around the content, such as a panel with a title. A line "Frame: dialog" in the content's
    // source names it.
    Ref<Component> Frame() const { return content_ ? content_->Frame() : nullptr; }
    // A click on this node calls OnCloseButton. The content's source can name it: "Close: btn_close".
    const Ref<Node>& CloseButton() const noexcept { return closeButton_; }
    void SetCloseButton(const Ref<Node>& button);

    // Whether players cannot reach what lies below the window.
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
