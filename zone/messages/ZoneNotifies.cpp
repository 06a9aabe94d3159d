#include "framework/core/collections/ArrayList.h"
#include "zone/data/Launches.schema.h"
#include "zone/data/root/TemplateManager.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/StreamParts.h"
#include "zone/messages/ZoneNotifies.schema.h"

namespace Orbel::Data::Message {

std::uint32_t AddUnitEvent::unit_id() const {
    return Sync != nullptr ? Sync->ObjectID : 0;
}
std::uint32_t AddItemEvent::unit_id() const {
    return Sync != nullptr ? Sync->ObjectID : 0;
}

std::int32_t AddSpellEvent::spell_template_id() const {
    return launch_data != nullptr ? launch_data->SpellID : 0;
}
void AddSpellEvent::BeforeWrite(Template::TemplateManager&) {
    if (launch_data != nullptr) launch_data_sn = launch_data->mSN;
}
void AddSpellEvent::EndRead(Template::TemplateManager& templates) {
    if (IsLauncherSender()) sender_unit_id = launcher_unit_id;
    if (launch_data_sn != 0) launch_data = templates.GetSnData<Misc::LaunchSpell>(launch_data_sn);
}

void AddEffectEvent::BeforeWrite(Template::TemplateManager&) {
    if (effect != nullptr) effect_sn = effect->mSN;
}
void AddEffectEvent::EndRead(Template::TemplateManager& templates) {
    effect = templates.GetSnData<Misc::LaunchEffect>(effect_sn);
}

bool SyncPosEvent::Init(std::int32_t unit_count, std::int64_t passtime) {
    pass_time_ms = passtime;
    return !mask.Set(2, unit_count < 1);
}
void SyncPosEvent::SetUnitList(const ArrayList<UnitSyncPos>& units_pos) {
    readed_units_pos->Clear();
    readed_units_pos->AddRange(units_pos);
}
void SyncPosEvent::Reset() {
    static_cast<ZoneNotify&>(*this) = ZoneNotify();
    mask = {};
    pass_time_ms = 0;
    ClearForNext(readed_units_pos);
}

}  // namespace Orbel::Data::Message
