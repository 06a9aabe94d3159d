#include "app/screens/account/CharacterAvatarPage.h"
#include "app/screens/account/NicknamePage.h"
#include "app/screens/account/SelectGenderPage.h"
#include "app/ui/UIBaseWnd.h"

namespace Quen {

namespace {

// What the design tables give to everybody comes first.
void TakeDefaults(PartMap& worn, std::int32_t sex) {
    for (const auto& [part, id] : PartMap(worn))
        if (const auto row = Kavra::Data::GameDataManager::Instance().GetDefaultAvatarByPart(part, sex))
            worn.Put(part, row->Id);
}

// Makes the first role of an account in three steps: a girl or a boy, what it looks like, and its name.
class CreateCharacterWnd final : public UIBaseWnd {
public:
    // It is made anew each time.
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        const ModelManager& models = ModelManager::Instance();
        TakeDefaults(*models.Gender0Avatar, 0);
        TakeDefaults(*models.Gender1Avatar, 1);
        auto& gender = Page<SelectGenderPage>("select_gender_page", role_);
        auto& look = Page<CharacterAvatarPage>("character_avatar_page", role_);
        gender.Chosen.Add([&look] { look.Show(); });
        look.Confirmed.Add([this] { Page<NicknamePage>("nickname_page", role_).Show(); });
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
