#pragma once

#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "framework/core/collections/HashMap.h"

namespace Quen {

// What stars bring besides: a gift for so many of them, and the last one for all.
class MedalsPage : public IPage {
public:
    // A gift was taken.
    Varnis::Event<> Taken;

    // Whether one waits to be taken.
    static Varnis::Task<bool> HasGift();
    // "6/33".
    static std::string CountText();

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Flags = Varnis::Ref<Varnis::HashMap<Varnis::Text, std::int32_t>>;

    void ShowGift(std::int32_t id, Kui::Component& view);
    Varnis::Task<> Take(std::int32_t id);

    Rows<std::int32_t> gifts_;
    Flags taken_;  // null until the server has told
};

}  // namespace Quen
