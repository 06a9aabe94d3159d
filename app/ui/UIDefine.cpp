#include "app/ui/UIDefine.h"

#include <algorithm>

#include "app/core/UIRows.h"
#include "app/ui/StandInWnd.h"

namespace Quen {

Varnis::Ref<UIBaseWnd> UIBaseInfo::Create() const {
    if (Type.empty()) return nullptr;
    const UIFactories& factories = UIDefine::Instance().Factories;
    const auto factory = factories.find(Type);
    if (factory == factories.end()) return Varnis::MakeRef<StandInWnd>();
    return factory->second();
}

bool UIDefine::IsOffered(UITag tag) const {
    const std::span<const UIRow> rows = UIRows();
    const auto row = std::ranges::find(rows, tag, &UIRow::Tag);
    return row == rows.end() || !Withheld.contains(row->Class);
}

const std::vector<UIBaseInfo>& UIDefine::Map() {
    static const std::vector<UIBaseInfo>& map = *[] {
        auto* const rows = new std::vector<UIBaseInfo>();
        for (const UIRow& row : UIRows())
            if (row.IsRegistered)
                rows->push_back({row.Tag, row.Layer, std::string(row.Name), std::string(row.Class)});
        return rows;
    }();
    return map;
}

std::string NameOf(UITag tag) {
    for (const UIRow& row : UIRows())
        if (row.Tag == tag) return std::string(row.Name);
    return {};
}

}  // namespace Quen
