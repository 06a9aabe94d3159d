#pragma once

#include <optional>
#include <string_view>

#include "client/modules/LocalRecords.schema.h"
#include "framework/uikit/nodes/Slider.h"

namespace Quen {

// One setting of this device, in its window: a slider, a few options, or a switch with a slider. What the
// player changes works at once, and is stored when his finger lifts.
class SettingItem {
public:
    using SettingTypeEnum = Kavra::Data::SettingTypeEnum;

    // Of a view with this name, "st" and a number. Nothing when it shows no setting.
    static std::optional<SettingTypeEnum> TypeOf(std::string_view name);

    SettingItem(Kui::Ref<Kui::Component> view, SettingTypeEnum settingTypeEnum);

private:
    // The pages of the view's controller "count".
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
    // Each kind has one of these, or both.
    Kui::Ref<Kui::Controller> toggle_;
    Kui::Ref<Kui::Slider> slider_;
};

}  // namespace Quen
