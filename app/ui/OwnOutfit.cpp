#include "app/ui/OwnOutfit.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

namespace {

const Dressing::AvatarInfo& Stored() {
    return *GameGlobal::CharacterModule()->GetAvatarInfo();
}

}  // namespace

void OwnOutfit::Init() {
    client_.Register(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
        sent_.reset();
        Send();
    });
    client_.Follow([this](ClientFollower::Client&) { Forget(); });
}

void OwnOutfit::Forget() {
    asking_.End();
    worn_.reset();
    sent_.reset();
}

Dressing OwnOutfit::Get() const {
    return worn_ ? *worn_ : Dressing(Stored());
}

void OwnOutfit::PutOn(const Dressing& outfit) {
    if (outfit == Get()) return;
    worn_ = outfit;
    Changed();
}

void OwnOutfit::Send() {
    if (!worn_ || !GameGlobal::Client() || worn_ == sent_) return;
    // The outfit is the stored one again. But while an answer is due, the server is about to store another.
    if (!sent_ && *worn_ == Dressing(Stored()))
        worn_.reset();
    else
        static_cast<void>(Ask());
}

Varnis::Task<> OwnOutfit::Store() {
    Send();
    while (sent_) co_await Utilities::Delay(0);
}

Varnis::Task<> OwnOutfit::Ask() {
    const Dressing outfit = *worn_;
    sent_ = outfit;
    asking_.End();  // an answer to an earlier request no longer matters
    bool isStored = false;
    try {
        const auto mine = outfit.ToSend();
        const auto others = outfit.OtherToSend();
        isStored = co_await asking_.Wait(GameGlobal::Client()->AvatarModule->RequestChangeAvatar(
            mine.Slots, mine.Ids, outfit.Sex(), others.Slots, others.Ids));
    } catch (const std::exception& error) {
        // The player keeps the outfit on, and the next Send tries again.
        Log().Error("Nobody has stored the outfit", error);
        sent_.reset();
        co_return;
    }
    sent_.reset();
    if (isStored && worn_ != outfit) co_return;
    worn_.reset();
    if (isStored) co_return;
    FloatingTipsManager::Instance().Fire("保存失败");
    Changed();
}

template OwnOutfit& Singleton<OwnOutfit>::Make();

}  // namespace Quen
