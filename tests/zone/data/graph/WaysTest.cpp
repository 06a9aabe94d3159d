#include <filesystem>
#include <gtest/gtest.h>

#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/data/graph/MapSceneGrapAstar.h"
#include "zone/data/graph/WayPointAstar.h"
#include "zone/data/root/EditorTemplates.h"

namespace Orbel::Data {

namespace {

void AddPoint(ZoneEditor::SceneData& scene, const Text& name, float x, float y, std::vector<Text> nexts) {
    const auto point = MakeRef<ZoneEditor::PointData>();
    point->Name = name;
    point->X = x;
    point->Y = y;
    for (Text& next : nexts) point->NextNames->Add(std::move(next));
    scene.Points->Add(point);
}

std::string WayOf(Helper::WayPointAstar& ways, const Text& from, const Text& to) {
    std::string names;
    const auto way = ways.FindPath(from, to);
    if (way == nullptr) return "none";
    for (const auto& step : *way) names += step.Data->Name.Str();
    return names;
}

}  // namespace

TEST(WayPointAstar, FollowsLinksThatBothEndsName) {
    ZoneEditor::SceneData scene;
    AddPoint(scene, "A", 0, 0, {"B", "B", "nowhere", nullptr, "D", "E"});
    AddPoint(scene, "B", 10, 0, {"A", "C"});
    AddPoint(scene, "C", 10, 10, {"B", "D"});
    AddPoint(scene, "D", 0, 30, {"A", "C"});
    AddPoint(scene, "E", 0, -1, {});
    AddPoint(scene, "F", 9, 9, {"F"});
    const auto ways = ZoneDataFactory::Factory().CreateWayPointAstar(scene);
    EXPECT_EQ(WayOf(*ways, "A", "C"), "ABC");
    EXPECT_EQ(WayOf(*ways, "C", "D"), "CD");
    EXPECT_EQ(WayOf(*ways, "A", "A"), "A");
    EXPECT_EQ(WayOf(*ways, "E", "A"), "E");
    EXPECT_EQ(WayOf(*ways, "A", "nowhere"), "none");
    EXPECT_EQ(WayOf(*ways, nullptr, "A"), "none");
    // The way ends at the last point that the search has visited.
    EXPECT_NE(WayOf(*ways, "A", "F").back(), 'F');
    ways->Dispose();
    EXPECT_EQ(WayOf(*ways, "A", "C"), "none");

    AddPoint(scene, "A", 0, 0, {});
    EXPECT_THROW(Helper::WayPointAstar{scene}, Varnis::DuplicateKeyException);
    scene.Points->Clear();
    AddPoint(scene, nullptr, 0, 0, {});
    EXPECT_THROW(Helper::WayPointAstar{scene}, Varnis::ArgumentNullException);
}

namespace SceneGraph {

namespace {

// Writes a scene with a region "to<scene>" for each transport, at the given X.
void WriteScene(const TempFolder& folder, int id,
                const std::vector<std::pair<int, std::string>>& transports) {
    std::string regions = "<element><Name>start</Name><X>" + std::to_string(id) + "</X></element>";
    int x = 0;
    for (const auto& [scene, region] : transports)
        regions +=
            "<element><Name>to" + std::to_string(scene) + "</Name><X>" + std::to_string(x += 10) +
            "</X><Abilities><element type=\"Orbel.Data.ZoneEditor.SceneTransportAbilityData\"><NextSceneID>" +
            std::to_string(scene) + "</NextSceneID><NextScenePosition>" + region +
            "</NextScenePosition></element></Abilities></element>";
    folder.Write("scenes/" + std::to_string(id) + ".xml",
                 "<root><ID>" + std::to_string(id) + "</ID><Regions>" + regions + "</Regions></root>");
    folder.Write("scenes/dir.list",
                 (id == 1 ? "" : folder.Read("scenes/dir.list")) + ";" + std::to_string(id) + "\n");
}

}  // namespace

TEST(MapSceneGrapAstar, LeadsFromSceneToScene) {
    const TempFolder folder;
    WriteScene(folder, 1, {{2, "start"}, {2, "to1"}, {9, "start"}});
    WriteScene(folder, 2, {{1, "start"}, {3, "start"}, {4, "nowhere"}});
    WriteScene(folder, 3, {});
    WriteScene(folder, 4, {});
    const auto root =
        ZoneDataFactory::Factory().CreateEditorTemplates("file://" + folder.Path().string(), false);
    RecordedLog::Take();
    MapSceneGrapAstar scenes(*root);
    const auto log = RecordedLog::Take();
    ASSERT_EQ(log.size(), 2u);
    EXPECT_NE(log[1].find("Next Link Data Error : MapID=2 : from_flag_name=to4 to_map_id=4"),
              std::string::npos)
        << log[1];

    const auto way = scenes.FindPath(1, 3);
    ASSERT_EQ(way->size(), 2u);
    EXPECT_EQ((*way)[0]->to_map_id, 2);
    EXPECT_EQ((*way)[0]->from_flag_pos.X, 10);
    EXPECT_EQ((*way)[0]->to_flag_pos.X, 2);
    EXPECT_EQ((*way)[1]->to_map_id, 3);
    EXPECT_TRUE(scenes.FindPath(3, 1)->empty());
    EXPECT_TRUE(scenes.FindPath(1, 1, Geometry::Vector3(1, 1, 1))->empty());
    EXPECT_EQ(scenes.FindPath(1, 9), std::nullopt);
    // The last transport is the one in the second scene that is nearest to the given place.
    EXPECT_EQ(scenes.FindPath(1, 2, Geometry::Vector3(19, 0, 0))->back()->to_map_id, 3);
    EXPECT_EQ(scenes.GetNearEntry(3, {}), nullptr);
    EXPECT_EQ(scenes.GetNearEntry(9, {}), nullptr);

    const auto overview = scenes.SaveSceneGraphData();
    EXPECT_EQ(overview->nodes->Count(), 4);
    EXPECT_EQ((*overview->nodes)[1]->worldW, 100);
    SceneGraphData places;
    for (const int id : {2, 9}) {
        const auto place = MakeRef<SceneMapNode>();
        place->worldX = 5;
        place->worldW = 7;
        places.nodes->Add(id, place);
    }
    scenes.LoadSceneGraphData(places);
    EXPECT_EQ((*overview->nodes)[2]->worldX, 5);
    EXPECT_EQ((*overview->nodes)[2]->worldW, 100);
}

TEST(MapSceneGrapAstar, LeadsThereAndBackInTheSmallDataRoot) {
    const auto data = std::filesystem::absolute("data/GameEditor/data").string();
    const auto root = ZoneDataFactory::Factory().CreateEditorTemplates("file://" + data, false);
    MapSceneGrapAstar scenes(*root);
    // The overview in the data root must match its scenes.
    const auto overview = root->LoadSceneGraphData();
    scenes.LoadSceneGraphData(*overview);
    EXPECT_EQ(Varnis::XmlUtil::ObjectToXmlString(overview),
              Varnis::XmlUtil::ObjectToXmlString(scenes.SaveSceneGraphData()));
    for (const auto& [from, to] : {std::pair{1, 2}, {2, 1}}) {
        const auto way = scenes.FindPath(from, to);
        ASSERT_EQ(way->size(), 1u);
        EXPECT_EQ(way->front()->to_map_id, to);
        Helper::WayPointAstar ways(*root->LoadScene(from, true, false, false));
        EXPECT_EQ(WayOf(ways, "A", "D"), "ABCD");
    }
}

TEST(SceneNextLink, IsWrittenInThreeParts) {
    const auto link = SceneNextLink::Parse("gate,12,well,more");
    EXPECT_EQ(link->ToString(), "from_flag_name=gate to_map_id=12 to_flag_name=well");
    Ref<SceneNextLink> none = link;
    EXPECT_FALSE(SceneNextLink::TryParse("gate,x,well", none));
    EXPECT_EQ(none, nullptr);
    EXPECT_TRUE(
        ErrorOf([] { SceneNextLink::Parse("gate"); }).starts_with("Parse SceneNextLink Error : gate : "));
}

}  // namespace SceneGraph

}  // namespace Orbel::Data
