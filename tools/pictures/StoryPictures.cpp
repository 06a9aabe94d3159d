#include "app/core/Lang.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "tables/sheets/GameDataManager.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

void DrawStory(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& wish) {
    ClientScreen screen(wish, isEnglish);
    screen.LogIn("Chestnut");
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    for (const auto& [id, place] : tables.StoryLevelPointTemplate) {
        int number = 0;
        for (const std::int32_t spoken : *place->Opera) {
            const auto line = tables.GetStoryOpera(spoken);
            Quen::FloatingTipsManager::Instance().CreateLongerDialogue(
                {line->RoleIcon->begin(), line->RoleIcon->end()},
                {line->Position->begin(), line->Position->end()}, {line->Scale->begin(), line->Scale->end()},
                std::string(line->Background), Quen::Lang(line->RoleName), Quen::Lang(line->Info), nullptr,
                nullptr);
            screen.Settle(3);  // while the figure speaks
            screen.Save(folder / (std::to_string(id) + "-" + std::to_string(++number) + ".png"));
        }
    }
    Quen::FloatingTipsManager::Instance().DelDialogPop();
}

}  // namespace Pictures
