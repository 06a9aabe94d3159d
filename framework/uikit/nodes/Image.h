#pragma once

#include <memory>
#include <string>

#include "framework/uikit/drawing/Picture.h"
#include "framework/uikit/nodes/Node.h"

namespace Kui {

// A picture of a package, stretched to the size of the node.
class Image : public Node {
public:
    std::string Icon() const override { return address_; }
    // Such as "ui://CommonPackage/panel". Empty for no picture.
    void SetIcon(const std::string& address) override;
    // Shows a picture that belongs to no package, see PictureOf. Null for none.
    void SetPicture(std::shared_ptr<const Picture> picture);
    const std::shared_ptr<const Kui::Picture>& Picture() const noexcept { return picture_; }

    // How the picture mixes with what is below it. Targets of cameras are Premultiplied.
    Engine::Overlay::Mix Mix() const noexcept { return mix_; }
    void SetMix(Engine::Overlay::Mix mix);

    void Draw(Canvas& canvas) override;

protected:
    void Disposing() override;
    void Build(const NodePlan& plan) override;
    void SetPicture(std::shared_ptr<const Kui::Picture> picture, std::string address);

private:
    std::string address_;
    std::shared_ptr<const Kui::Picture> picture_;
    Engine::Overlay::Mix mix_ = Engine::Overlay::Mix::Over;
};

}  // namespace Kui
