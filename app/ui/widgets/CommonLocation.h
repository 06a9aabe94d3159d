#pragma once

#include <string>

#include "framework/uikit/nodes/Component.h"

namespace Quen {

// The province where a player lives.
class CommonLocation : public Kui::Component {
public:
    std::string Location() const { return Child("title")->Text(); }
    void SetLocation(std::string location) { Child("title")->SetText(std::move(location)); }
};

}  // namespace Quen
