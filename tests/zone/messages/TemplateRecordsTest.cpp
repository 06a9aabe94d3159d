/*
 * Checks how events that refer to templates travel: records are found again in the templates of
 * the reader, and a skill event carries only what differs from its template. Both tests build
 * events from templates of the codec, send them through Clone and look at the copy. The templates
 * belong to a data root that the codecs of the process share, so changes to them have to be
 * undone.
 */
#include <gtest/gtest.h>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "tests/zone/messages/TestCodec.h"
#include "zone/data/Launches.schema.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

using namespace Varnis;
using namespace Orbel::Data;
using namespace Orbel::Data::Message;

TEST(ZoneMessages, NameTheRecordsOfTemplates) {
    TestCodec codec;
    // Taken from the templates of the codec itself, so the records that come back can be compared
    // with these.
    const auto attack = codec.Templates().GetSnData<Misc::AttackProp>(10);
    const auto spell = codec.Templates().GetSnData<Misc::LaunchSpell>(13);
    ASSERT_TRUE(attack != nullptr && spell != nullptr);

    // This also works inside a pack.
    const auto pack = MakeRef<PackNotify>();
    const auto hit = MakeRef<UnitHitEvent>();
    hit->SetSourceAttack(attack);
    const auto add = MakeRef<AddSpellEvent>();
    add->launch_data = spell;
    // Only the launcher gets an id here. The flag says that the sender is the same unit, which is
    // why sender_unit_id is expected to be 7 after reading.
    add->SetIsLauncherSender(true);
    add->launcher_unit_id = 7;
    pack->events->Add(hit);
    pack->events->Add(add);
    pack->events->Add(MakeRef<UnitDamageEvent>(1, 20, 0, false, true, attack));
    const auto unknown = MakeRef<UnitEffectEvent>();
    // No effect has this number. Reading must go on and leave the effect null instead of failing.
    unknown->effect_sn = 123456;
    pack->events->Add(unknown);

    const auto read = codec.Clone(pack);
    EXPECT_EQ((*read->events)[0].Cast<UnitHitEvent>()->SourceAttack(), attack);
    EXPECT_EQ((*read->events)[1].Cast<AddSpellEvent>()->spell_template_id(), spell->SpellID);
    EXPECT_EQ((*read->events)[1].Cast<AddSpellEvent>()->sender_unit_id, 7u);
    const auto damage = (*read->events)[2].Cast<UnitDamageEvent>();
    EXPECT_EQ(damage->source, attack);
    EXPECT_EQ(damage->TotalTimeMS(), 20);
    EXPECT_TRUE(damage->HasKnockDown() && !damage->HasFly() && !damage->HasMoveTime());
    EXPECT_EQ((*read->events)[3].Cast<UnitEffectEvent>()->effect, nullptr);
}

TEST(UnitLaunchSkillEvent, CarriesWhatIsNotAsInTheTemplate) {
    TestCodec codec;
    // The skill has three actions.
    const auto skill = codec.Templates().GetSkill(2);
    // Only the rate and the target differ between the calls; the rest comes from the template.
    const auto launch = [&](float far, std::optional<Geometry::Vector3> target) {
        return MakeRef<UnitLaunchSkillEvent>(1, *skill, 1, skill->CoolDownMS, true, target, far, 0);
    };

    // Rate 1 and unchanged times are as in the template, so no times come back. A target of NaN
    // comes back as no target at all.
    auto read = codec.Clone(launch(1, Geometry::Vector3::NaN));
    EXPECT_EQ(read->action_time_array, nullptr);
    EXPECT_EQ(read->fast_action_rate, 1);
    EXPECT_EQ(read->TotalCDTimeMS, 0);
    EXPECT_FALSE(read->spell_target_pos.has_value());
    EXPECT_TRUE(read->IsAutoFocusNearTarget());

    auto changed = launch(2, Geometry::Vector3(1, 2, 3));
    (*changed->action_time_array)[2] += 5;
    read = codec.Clone(changed);
    // One of the three times was raised by 5, so the sum has to be 5 more than that of the
    // template.
    EXPECT_EQ(read->TotalActionTimeMS(), skill->ActionQueueTimeMS() + 5);
    EXPECT_EQ(read->fast_action_rate, 2);
    EXPECT_EQ(read->spell_target_pos, Geometry::Vector3(1, 2, 3));

    // A skill that this data root does not have, and an action that the skill does not have.
    changed = launch(1, {});
    // The reader has no template to take the times from, so they must travel in the event even
    // though nobody changed them.
    changed->skill_id = 99;
    EXPECT_EQ(codec.Clone(changed)->TotalActionTimeMS(), skill->ActionQueueTimeMS());

    // Events made from here on see a skill with a single action. The change reaches the shared
    // template and is taken back at the end.
    skill->IsSingleAction = true;
    changed = launch(1, {});
    EXPECT_EQ(codec.Clone(changed)->action_time_array, nullptr);
    EXPECT_EQ(codec.Clone(changed)->action_index, 1);
    // There is no action with this index to compare with, so the time has to come along in the
    // event.
    changed->action_index = 200;
    EXPECT_EQ(codec.Clone(changed)->TotalActionTimeMS(), 1500);
    skill->IsSingleAction = false;
}
