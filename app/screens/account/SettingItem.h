#pragma once

#include <optional>
#include <string_view>

#include "client/modules/LocalRecords.schema.h"
#include "framework/uikit/nodes/Slider.h"

namespace Quen {

// One setting of this device: a slider, a few options, or a switch with a slider. A change works at once, and
// is stored when the finger lifts.
class SettingItem {
public:
    using SettingTypeEnum = Kavra::Data::SettingTypeEnum;

    // The setting of a view called "st" and its number. Empty for other names.
    static std::optional<SettingTypeEnum> TypeOf(std::string_view name);

    SettingItem(Kui::Ref<Kui::Component> view, SettingTypeEnum settingTypeEnum);

private:
    // Named after the pages of the view's controller "count".
    enum class Kind { Slider, Few, Many, Switch };

    float Value() const;
    void ShowValue(float value) const;
    void ShowHeight() const;
    void OnToggleChanged() const;
    void Apply() const;
    void Store() const;

    const Kui::Ref<Kui::Component> view_;
    const SettingTypeEnum settingTypeEnum_;
    const Kind kind_;
    // A switch has both, each other kind only one of them.
    Kui::Ref<Kui::Controller> toggle_;
    Kui::Ref<Kui::Slider> slider_;
};

}  // namespace Quen
