#include <gtest/gtest.h>

#include "framework/io/codec/ObjectBytes.h"
#include "framework/reflect/ObjectWalks.h"
#include "framework/reflect/graphs/Losses.h"
#include "framework/reflect/marks/DependOnPropertyAttribute.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "tests/zone/data/Filled.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/ZoneDataFactory.h"

using namespace Varnis;
using Orbel::Data::ZoneDataFactory;
using Orbel::Data::ZoneEditor::SceneData;

namespace {

// The first difference that no loss explains, with its place. Empty if there is none.
std::string FaultOf(const Value& written, const Value& read, std::span<const Loss> losses) {
    for (const Difference& one : CompareGraphs(written, read).Differences)
        if (std::ranges::none_of(losses, [&](const Loss& loss) { return loss.Explains(one); }))
            return one.Path + ": " + one.Written.ToString() + " -> " + one.Read.ToString();
    return "";
}

// XML leaves out fields that have no meaning in their object. They are reset here to their defaults.
void ForgetWhatMeansNothing(const Value& object) {
    std::vector<std::pair<Value, const FieldInfo*>> found;
    const auto look = [&](const Value& owner) {
        if (owner.IsNull() || owner.Type().Kind() != TypeKind::Class) return;
        for (const FieldInfo* field : owner.Type().Fields())
            if (!DependOnPropertyAttribute::IsDepend(*field, owner)) found.emplace_back(owner, field);
    };
    look(object);
    PropertyUtil::WalkObjects(object, [&](const Value&, const MemberKey&, const Value& value) {
        look(value);
        return PropertyUtil::WalkStep::Into;
    });
    for (const auto& [owner, field] : found)
        field->Set(owner.Address(), field->Get(owner.Type().Create().Address()));
}

}  // namespace

TEST(ZoneRecords, EachComesBackFromXmlAndFromBytes) {
    const auto codec = ZoneDataFactory::Factory().PersistCodec();
    const auto types = codec->AllTypes();
    EXPECT_GT(types.size(), 230u);
    EXPECT_NE(codec->GetTypeByName("Varnis.EventTrigger.Data.DoAction2"), nullptr);  // a node of events
    for (const auto& one : types) {
        const TypeInfo& type = one->MessageType;
        SCOPED_TRACE(type.FullName());
        const Value record = Filled::Make(type);

        const Value expected = Filled::Make(type);
        ForgetWhatMeansNothing(expected);
        const Value fromXml = XmlUtil::XmlTextToObject(XmlUtil::ObjectToXmlString(record), type);
        EXPECT_EQ(FaultOf(expected, fromXml, LossesOfXml()), "");

        const auto scene = record.As<Ref<Object>>().As<SceneData>();
        // The binary form does not contain these settings, and fills the text of the terrain.
        if (scene != nullptr) {
            scene->OverrideConfig = nullptr;
            scene->SetTerrain(scene->ZoneData(), true);
        }
        const auto bytes = IO::IOUtil::ObjectToBin(codec, record.As<Ref<Object>>());
        EXPECT_EQ(FaultOf(record, IO::IOUtil::BinToObjectAny(codec, bytes), {}), "");
    }
}
