#include "app/screens/profile/TagEditor.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/screens/profile/CardParts.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

void TagEditor::OnAwake() {
    constexpr std::size_t kMost = 3;
    tags_.Begin(
        Part<Kui::List>("tagList"), [](const auto& tag, Kui::Component& row) { ShowTag(*tag, row); },
        [this] {
            Kui::List& list = *tags_.List();
            const auto tapped = [&](int row) { return std::ranges::find(chosen_, row) == chosen_.end(); };
            if (list.AllSelected().size() > kMost) {
                list.SetSelected(*std::ranges::find_if(list.AllSelected(), tapped), false);
                FloatingTipsManager::Instance().Fire("最多只能选择3个标签");
            }
            chosen_.assign(list.AllSelected().begin(), list.AllSelected().end());
        });
    OnTap("bg/leftButton", [this] { Hide(); });
    OnTap("bg/rightButton", [this] { return Change(); });
}

Task<> TagEditor::Refresh() {
    const auto rows = GameDataManager::Instance().RoleTagTemplates.Values();
    tags_.Fill({rows.begin(), rows.end()});
    const auto& own = GameGlobal::CharacterModule()->RoleInfo->tags;
    chosen_.clear();
    for (int row = 0; row < tags_.List()->Count(); ++row) {
        const auto id = static_cast<std::uint32_t>(tags_.Data()[static_cast<std::size_t>(row)]->Id);
        if (!own || !own->Contains(id)) continue;
        tags_.List()->SetSelected(row, true);
        chosen_.push_back(row);
    }
    co_return;
}

Task<> TagEditor::Change() {
    const auto ids = Varnis::MakeRef<Varnis::ArrayList<std::uint32_t>>();
    for (const int row : tags_.List()->AllSelected())
        ids->Add(static_cast<std::uint32_t>(tags_.Data().at(static_cast<std::size_t>(row))->Id));
    if (ids->Count() == 0) co_return FloatingTipsManager::Instance().Fire("请选择标签");
    if (!co_await Ask(Lang("是否确认修改标签？"))) co_return;
    if (!co_await Here(GameGlobal::CharacterModule()->ChangeTagRequest(ids))) co_return;
    FloatingTipsManager::Instance().Fire("修改成功。");
    Hide();
}

}  // namespace Quen
