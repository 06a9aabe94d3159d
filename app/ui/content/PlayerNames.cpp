#include "app/ui/content/PlayerNames.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/OneLine.h"
#include "framework/reflect/json/PlainJson.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen::PlayerNames {

using Kavra::Data::GameDataManager;

namespace {

// In UTF-16 units. Real names are shorter; this is enough to fill every field that shows one.
constexpr std::size_t kLongest = 32;
// In bytes. What a message really tells of its sender is far shorter.
constexpr std::size_t kLongestRecord = 64 * 1024;

}  // namespace

std::string OneLine(std::string_view typed) {
    return Varnis::OneLine(typed, kLongest);
}

std::string Of(const Kavra::Data::Info::GameMember& member) {
    if (!member.Role) return {};
    const std::string name(member.Role->name);
    return OneLine(member.IsAI ? GameDataManager::Lang(name) : name);
}

void Show(Kui::TextField& field, std::string_view name, std::uint32_t nameColorId) {
    field.SetText(OneLine(name));
    field.SetStyle(field.Style());  // removes the colour of the name before
    if (nameColorId == 0) return;
    const auto bought =
        GameDataManager::Instance().GetNameColorByItemId(static_cast<std::int32_t>(nameColorId));
    const auto colours = Utilities::ColoursIn(std::string(bought));
    const auto own = Kui::Root::Current().Packages().FindStyle(field.Style());
    if (colours.empty() || !own) return;
    const auto inked = std::make_shared<Kui::TextStyle>(*own);
    inked->Colours = Kui::CornerColours::Of(colours[0]);
    // Letters with an edge stand on a coloured ground, where inks are hard to read without a light one.
    if (!own->Coats.empty()) inked->Coats = {{Kui::Colour::Of(0xffffff), 4, 0}};
    field.SetStyle(inked);
}

Sender SenderOf(const ImChatMessage& message) {
    using Members = Varnis::HashMap<Varnis::Text, Varnis::Value>;
    Sender sender;
    if (message.Extra.size() > kLongestRecord) return sender;
    try {
        const auto role =
            Varnis::JsonUtil::ContainerOfJson<Members>(Varnis::JsonUtil::FromPlainJson(message.Extra));
        if (!role) return sender;
        const auto text = [&](const char* name) {
            const Varnis::Value* const value = role->Find(name);
            return value != nullptr && !value->IsNull() ? Varnis::JsonUtil::TextOfJson(*value) : "";
        };
        const auto number = [&](const char* name) {
            std::uint32_t id = 0;
            return Varnis::TryParseNumber(text(name), id) ? id : 0;
        };
        sender = {text("uuid"), OneLine(text("name")), number("nameColorId"), number("iconId"),
                  number("iconFrameId")};
    } catch (const Varnis::Exception& error) {
        Log().Warn("A message tells nothing of its sender", error);
    }
    // The player's own name may have changed since the message was sent.
    if (Utilities::IsSelf(sender.Uuid)) {
        const auto& self = *GameGlobal::CharacterModule()->RoleInfo;
        sender.Name = OneLine(self.name);
        sender.nameColorId = self.nameColorId;
    }
    return sender;
}

}  // namespace Quen::PlayerNames
