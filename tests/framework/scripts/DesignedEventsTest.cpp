/*
 * Plays the events of one designed scene on a host of its own and compares the lines that the host
 * reports. The first test plays the scene as read from the data folder, then a copy that went
 * through bytes, then the scene again with a pause, and wants the same lines each time. The second
 * damages a single event and expects the binary and the XML reader to report it. The path of the
 * data folder is relative, so the working directory matters.
 */
#include <gtest/gtest.h>

#include "framework/io/codec/ObjectBytes.h"
#include "framework/reflect/xml/XmlObjects.h"
#include "framework/scripts/EventDiary.h"
#include "zone/data/Scenes.schema.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/ZoneEvents.schema.h"
#include "zone/data/root/DataRootFiles.h"

using Orbel::Data::ZoneDataFactory;
using Orbel::Data::ZoneEditor::SceneData;
using Varnis::Ref;

namespace {

// Returns what the events do within half a minute. With `pause`, they are all switched off for some time.
std::vector<std::string> Played(const SceneData& scene, bool pause) {
    std::vector<std::string> lines;
    Varnis::EventTrigger::EventDiary host("test", [&](const auto& line) { lines.push_back(line); });
    for (const auto& variable : *scene.EnvironmentVars)
        host.SetEnvironmentVar(variable->GetKey(), variable->GetValue());
    host.Bind(*scene.Events);
    // There are 300 frames of 100 ms. The pause comes after the update of frame 2500, when 2600 ms
    // have passed.
    for (int time = 0; time < 30'000; time += 100) {
        host.Update(100);
        if (!pause || time != 2500) continue;
        // The 12'345 ms pass between switching off and switching on and are not added to `time`,
        // so the events are active for the same 30 seconds with and without a pause.
        for (const bool isActive : {false, true}) {
            for (const auto& event : host.Events()) event->SetIsActive(isActive);
            if (!isActive) host.Update(12'345);
        }
    }
    return lines;
}

}  // namespace

TEST(DesignedEvents, RunAlikeFromXmlFromBytesAndAfterAPause) {
    std::vector<std::string> faults;
    const auto datas = Orbel::Data::ZoneEditor::ReadDataRoot("data/GameEditor/data", faults);
    const Ref<SceneData> scene = datas.Scenes[1];
    const std::vector<std::string> lines = Played(*scene, false);
    // Compares whole lines, including the four leading spaces. An event that said its line twice
    // would fail the test as well.
    const auto has = [&](const char* line) { return std::ranges::count(lines, line); };
    EXPECT_EQ(has("    Said = Welcome, guest 3!"), 1);
    EXPECT_EQ(has("    GateIsOpen = False"), 1);
    EXPECT_EQ(has("    Basket2 = 6"), 1);
    EXPECT_EQ(has("    Said = 12 apples are in the baskets."), 1);
    EXPECT_EQ(has("    Said = Thank you, that is enough."), 1);

    const auto& codec = ZoneDataFactory::Factory().PersistCodec();
    const auto bytes = Varnis::IO::IOUtil::ObjectToBin(codec, scene);
    const auto read = Varnis::IO::IOUtil::BinToObjectAny(codec, bytes).Cast<SceneData>();
    EXPECT_EQ(Played(*read, false), lines);
    EXPECT_EQ(Played(*scene, true), lines);
}

TEST(DesignedEvents, BrokenOnesAreErrors) {
    std::vector<std::string> faults;
    const auto datas = Orbel::Data::ZoneEditor::ReadDataRoot("data/GameEditor/data", faults);
    const Ref<Varnis::Object> event = (*datas.Scenes[1]->Events)[1];
    const auto& codec = ZoneDataFactory::Factory().PersistCodec();
    const auto bytes = Varnis::IO::IOUtil::ObjectToBin(codec, event);
    // Tries the first 1, 14, 27 and so on bytes, and stops before the full size, so the end is
    // missing in each case.
    for (std::size_t size = 1; size < bytes.size(); size += 13)
        EXPECT_THROW(Varnis::IO::IOUtil::BinToObjectAny(codec, std::span(bytes).first(size)),
                     Varnis::Exception);

    const std::string xml = Varnis::XmlUtil::ObjectToXmlString(event);
    const struct {
        std::string_view Good, Bad;
    } cases[] = {
        {"IteratorForInt32Action", "Nobody"},          // there is no such node
        {"IteratorForInt32Action", "AlwaysTrue"},      // not an action
        {"IteratorForInt32Action", "AbstractAction"},  // an abstract class
    };
    for (const auto& [good, bad] : cases) {
        std::string broken = xml;
        // Replaces the first occurrence only. `good` must occur in the XML, since `find` would
        // otherwise give npos and `replace` would throw.
        broken.replace(broken.find(good), good.size(), bad);
        Varnis::XmlSerializer reader;
        int errors = 0;
        // The handler must be added before reading, as the reader tells of errors through it.
        reader.OnError.Add([&](const std::exception&) { ++errors; });
        reader.XmlToObject(Varnis::XmlUtil::FromString(broken));
        EXPECT_GT(errors, 0) << bad;
    }
}
