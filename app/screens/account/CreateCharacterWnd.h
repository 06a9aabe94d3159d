#pragma once

#include "app/screens/account/CharacterAvatarPage.h"
#include "app/screens/account/NicknamePage.h"
#include "app/screens/account/SelectGenderPage.h"
#include "app/ui/UIBaseWnd.h"

namespace Quen {

// Makes the first role of an account in three steps: a girl or a boy, what it looks like, and its name.
class CreateCharacterWnd final : public UIBaseWnd {
public:
    using OldWaits = void;

public:
    // It is made anew each time.
    void Close() override;

    std::uint32_t gender = 0;  // 0 is female, 1 male
    std::string local = "安徽";
    // Wears what the page before last has dressed it in.
    Varnis::Ref<Kavra::Data::Info::AvatarInfo> avatarInfo = Varnis::MakeRef<Kavra::Data::Info::AvatarInfo>();

protected:
    void OnAwake() override;
    void OnPause() override;
    void Disposing() override;

private:
    void OnGenderSelectClick(std::uint32_t chosen);
    void OnAvatarConfigCompleteClick();
    void OnNicknameCloseBtnClick() { nickname_.SetActive(false); }
    void OnNicknameConfirmBtnClick();
    Varnis::Task<> ConfirmName(std::string name);
    Varnis::Task<> DoRequest(std::string name);

    SelectGenderPage selectGender_;
    CharacterAvatarPage avatar_;
    NicknamePage nickname_;
    bool isBusy_ = false;  // the last name is still being asked for
    bool isMade_ = false;  // what follows is only its stamp
};

}  // namespace Quen
