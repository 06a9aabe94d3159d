#include "app/core/GameGlobal.h"
#include "app/screens/account/CharacterAvatarPage.h"
#include "app/screens/account/LastPlayer.h"
#include "app/screens/account/NicknamePage.h"
#include "app/screens/account/SelectGenderPage.h"
#include "app/ui/UIBaseWnd.h"

namespace Quen {

namespace {

// Replaces pieces by the ones that the design tables name as defaults for the sex.
void TakeDefaults(PartMap& worn, std::int32_t sex) {
    for (const auto& [part, id] : PartMap(worn))
        if (const auto row = Kavra::Data::GameDataManager::Instance().GetDefaultAvatarByPart(part, sex))
            worn.Put(part, row->Id);
}

// Makes the first role of an account in three steps: sex, looks, and name.
class CreateCharacterWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        const ModelManager& models = ModelManager::Instance();
        TakeDefaults(*models.Gender0Avatar, 0);
        TakeDefaults(*models.Gender1Avatar, 1);
        auto& gender = Page<SelectGenderPage>("select_gender_page", role_);
        auto& look = Page<CharacterAvatarPage>("character_avatar_page", role_);
        gender.Chosen.Add([&look] { look.Show(); });
        look.Left.Add([&gender] { gender.Show(); });
        look.Confirmed.Add([this] { Page<NicknamePage>("nickname_page", role_).Show(); });
        // Whoever has mistyped his name can log in by another one.
        OnTap("select_gender_page/btn_back", [] {
            LastPlayer::Forget(*GameGlobal::Client()->LoginModule);
            GameGlobal::Instance().LogOut();
        });
        gender.Show();
    }

private:
    NewRole role_;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeCreateCharacterWnd() {
    return Varnis::MakeRef<CreateCharacterWnd>();
}

}  // namespace Quen
