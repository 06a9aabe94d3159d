/*
 * Checks how a course text and the piece texts it names are read into one map asset and one
 * setting asset. Read() hands ReadBattleData a course and one piece from memory; the tests then
 * look up the finished assets and compare places, names, waypoints and error messages. A course
 * line places its piece at the end of the piece before it, shifted by right, up and ahead and
 * turned by quarters, so expected numbers depend on the lines above. With a turn of 90, a place
 * (x, y, z) in a piece becomes (z, y, -x).
 */
#include <gtest/gtest.h>

#include "simulation/model/BattleAssets.schema.h"
#include "simulation/model/assets/Map.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"
#include "simulation/model/text/BattleData.h"
#include "tests/framework/core/base/ErrorOf.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;
using Lockstep::FixedVector3;

// A board with a waypoint at its left and at its right side, from which a way leads to the next piece.
constexpr std::string_view Board = R"(Numbers:
  length: 10
  width: 4
End: 0 0 {length}
StaticColliders:
  - Name: "{piece}"
    Position: 1 0 {length / 2}
    Shape:
      Kind: Box
      HalfExtents: {width / 2} 1 {length / 2}
MapSetting:
  checkPoints:
    - name: "{piece}"
      level: {number}
      rebirthPosition: 1 0 2
      halfX: {width / 4}
      halfZ: 0
Entities:
  InLeft:
    Transform3D:
      Position: {-(width - 1) * 2} 0 1
    BotPaths:
      Paths:
        - NextEntity: {InRight}
        - NextEntity: {next}
          DelayMove: 1.5
  InRight:
    Transform3D:
)";

// Both names matter: "Board" on a course line finds Piece/Board.piece, and Map/A/A.course yields
// the assets Map/A/A and Map/A/A_setting that the tests look up.
Lockstep::AssetDatabase Read(std::string_view course, std::string_view board = Board) {
    return ReadBattleData(
        "data/battle", {{"Map/A/A.course", std::string(course)}, {"Piece/Board.piece", std::string(board)}});
}

// Two begins at the end of One, (0, 0, 10), shifted by right 3 and up -1 before its own turn, so
// at (3, -1, 10). Its length 6 replaces the 10 of the text, so it ends at (9, -1, 10), where Three
// begins. Turns add up: 90 and -90 bring Three back to the first direction, and its length is 10
// again.
TEST(CourseText, PiecesBeginWhereTheLastOneEnds) {
    const Lockstep::AssetDatabase assets =
        Read("One: Board\nTwo: Board, length 6, right 3, up -1, turn 90\nThree: Board, turn -90\n");
    const auto& map = dynamic_cast<const Map&>(*FindBattleAsset(assets, "Map/A/A"));
    const auto& setting = dynamic_cast<const MapSetting&>(*FindBattleAsset(assets, "Map/A/A_setting"));
    ASSERT_EQ(map.StaticColliders.size(), 3u);
    EXPECT_EQ(map.StaticColliders[0].Position, FixedVector3(1, 0, 5));
    // This piece leads to the right, so its width lies along Z.
    EXPECT_EQ(map.StaticColliders[1].Position, FixedVector3(6, -1, 9));
    // Half extents trade X and Z but take no sign from the turn: (2, 1, 6 / 2) becomes (3, 1, 2).
    EXPECT_EQ(map.StaticColliders[1].Shape.HalfExtents, FixedVector3(3, 1, 2));
    EXPECT_EQ(map.StaticColliders[2].Position, FixedVector3(10, -1, 15));
    EXPECT_EQ(map.StaticColliders[2].Name, "Three");

    // Names and Entities run side by side in the order of the course. NextEntity uses the same
    // order but counts from 1, so One.InLeft is 1 and Two.InRight is 4.
    EXPECT_EQ(map.Names, (std::vector<std::string>{"One.InLeft", "One.InRight", "Two.InLeft", "Two.InRight",
                                                   "Three.InLeft", "Three.InRight"}));
    const auto& second = dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[2]);
    // In its piece, InLeft stands at x = -(4 - 1) * 2 = -6 and z = 1. The turn makes this (1, 0,
    // 6), and adding the start (3, -1, 10) gives (4, -1, 16).
    EXPECT_EQ(second.Transform3D[0].Position, FixedVector3(4, -1, 16));
    EXPECT_EQ(second.Transform3D[0].Rotation, FixedVector3(0, 90, 0));
    const auto& paths = second.BotPaths[0].Paths;
    ASSERT_EQ(paths.size(), 3u) << "one stays here, two lead into the next piece";
    // {InRight} stays within the piece and gives 4, while the single {next} entry becomes two
    // paths, to 5 and 6. The last path shows that such a copy keeps the DelayMove of its entry.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(paths[i].NextEntity.Value, 4 + i);
    EXPECT_EQ(paths[2].DelayMove, Fixed(3) / 2);

    ASSERT_EQ(setting.checkPoints.size(), 3u);
    EXPECT_EQ(setting.checkPoints[1].level, 2);
    // The place (1, 0, 2) turns into (2, 0, -1) and lands at (5, -1, 9). rebirthRotation stands
    // nowhere in the text; it comes from the turn of the piece. halfX = 4 / 4 and halfZ = 0 trade
    // places like half extents.
    EXPECT_EQ(setting.checkPoints[1].rebirthPosition, FixedVector3(5, -1, 9));
    EXPECT_EQ(setting.checkPoints[1].rebirthRotation, 90);
    EXPECT_EQ(setting.checkPoints[1].halfX, 0);
    EXPECT_EQ(setting.checkPoints[1].halfZ, 1);
}

// Without an End, the next piece begins where the last one began: Far at (0, 0, 0), A at (0, 0,
// 20), B at (7, 0, 20) and C at (7, 9, 13). With near 8, A and B are 7 apart. B and C count as 7
// apart too, because the height of 9 is left out, while A and C are about 9.9 apart and get no
// way.
TEST(CourseText, WaysLeadToAllPiecesNearby) {
    const Lockstep::AssetDatabase assets = Read(
        "Far: Board, near 0\nA: Board, ahead 20\nB: Board, right 7\n"
        "C: Board, up 9, ahead -7\n",
        R"(Numbers:
  near: 8
Entities:
  In:
    BotPaths:
      Paths:
        - NextEntity: {near}
  Other:
    Transform3D:
)");
    const auto& map = dynamic_cast<const Map&>(*FindBattleAsset(assets, "Map/A/A"));
    std::vector<std::string> ways;
    // Each piece brings two entities, In and Other, so every second one is an In. Neither Other
    // nor the In itself is expected as a target. Far still has its BotPaths, but with an empty
    // list: an entry that finds no target leaves no path behind.
    for (std::size_t i = 0; i < map.Entities.size(); i += 2) {
        std::string& way = ways.emplace_back(map.Names[i] + ":");
        const auto& entity = dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[i]);
        for (const auto& path : entity.BotPaths[0].Paths)
            way += " " + map.Names[static_cast<std::size_t>(path.NextEntity.Value - 1)];
    }
    EXPECT_EQ(ways, (std::vector<std::string>{"Far.In:", "A.In: B.In", "B.In: A.In C.In", "C.In: B.In"}));
}

// A post has no entity whose name begins with "In", so {next} in One has to look two lines further
// and find the waypoints of Two.
TEST(CourseText, WaysLeadPastWhatOnlyStandsThere) {
    const Lockstep::AssetDatabase assets = ReadBattleData(
        "data/battle", {{"Map/A/A.course", "One: Board\nPost: Post\nOther post: Post\nTwo: Board\n"},
                        {"Piece/Board.piece", std::string(Board)},
                        {"Piece/Post.piece", "Entities:\n  Post:\n    ItemBase:\n"}});
    const auto& map = dynamic_cast<const Map&>(*FindBattleAsset(assets, "Map/A/A"));
    const auto& paths = dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[0]).BotPaths[0].Paths;
    ASSERT_EQ(paths.size(), 3u);
    // Path 0 leads to InRight of the same piece, so the check starts at 1.
    for (int i = 1; i < 3; ++i)
        EXPECT_TRUE(map.Names[static_cast<std::size_t>(paths[i].NextEntity.Value) - 1].starts_with("Two."));
}

TEST(CourseText, WaysLeadToAllOthersOfAPiece) {
    constexpr std::string_view square = R"(Entities:
  Tree:
  InOne:
    BotPaths:
      Paths:
        - NextEntity: {others}
          DelayMove: 2
  InTwo:
  InThree:
)";
    const Lockstep::AssetDatabase assets = Read("One: Board\nTwo: Board\n", square);
    const auto& map = dynamic_cast<const Map&>(*FindBattleAsset(assets, "Map/A/A"));
    // With four entities per piece, Entities[5] is Two.InOne, which has the number 6. {others}
    // gives 7 and 8, for InTwo and InThree. It leaves out the waypoint itself, the Tree with the
    // number 5, and the entities of the same names in One.
    const auto& paths = dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[5]).BotPaths[0].Paths;
    ASSERT_EQ(paths.size(), 2u);
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(paths[i].NextEntity.Value, 7 + i)
            << "of the second piece, behind the one in which it stands";
        EXPECT_EQ(paths[i].DelayMove, 2);
    }
}

// A value that the rotation of its entity already carries must not be turned a second time. So
// world values are turned here, while those marked as local keep the numbers of the text: compare
// Block with Cube, and Spit with Wheel.
TEST(CourseText, WhatMovesTurnsWithItsPiece) {
    const Lockstep::AssetDatabase assets = Read("One: Board, turn 90\n", R"(Entities:
  Hammer:
    Transform3D:
      Position: 1 6 2
    Collider3D:
      Shape:
        Kind: Box
        Offset: 0 -5 1
        HalfExtents: 3 1 2
    ItemPendulum:
      axis: 0 0 1
  Block:
    Transform3D:
    ItemMove:
      moves:
        - position: 1 0 4
  Cube:
    Transform3D:
    ItemMove:
      IsLocal: true
      moves:
        - position: 1 0 4
  Stones:
    Transform3D:
    ItemRollStone:
      itemPhysialMove:
        lockX: true
        pos:
          - 0 0 -9
  Spit:
    Transform3D:
    ItemMutilRotate:
      axis: 1 0 0
  Wheel:
    Transform3D:
    ItemMutilRotate:
      isLocal: true
      axis: 1 0 0
)");
    const auto& map = dynamic_cast<const Map&>(*FindBattleAsset(assets, "Map/A/A"));
    // The return type has to stay a reference. A plain lambda would return by value, and "stones"
    // below would refer into a temporary that is already destroyed.
    const auto partsOf = [&](std::size_t i) -> const auto& {
        return dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[i]);
    };
    // A pendulum sets its own rotation, so its other fields have to be turned.
    EXPECT_EQ(partsOf(0).Transform3D[0].Position, FixedVector3(2, 6, -1));
    EXPECT_EQ(partsOf(0).Transform3D[0].Rotation, FixedVector3());
    // The offset is a place and is turned with its sign, from (0, -5, 1) to (1, -5, 0); the half
    // extents (3, 1, 2) only trade X and Z.
    EXPECT_EQ(partsOf(0).Collider3D[0].Shape.Offset, FixedVector3(1, -5, 0));
    EXPECT_EQ(partsOf(0).Collider3D[0].Shape.HalfExtents, FixedVector3(2, 1, 3));
    EXPECT_EQ(partsOf(0).ItemPendulum[0].axis, FixedVector3(1, 0, 0));
    EXPECT_EQ(partsOf(1).ItemMove[0].moves[0].position, FixedVector3(4, 0, -1));
    EXPECT_EQ(partsOf(2).ItemMove[0].moves[0].position, FixedVector3(1, 0, 4)) << "its entity turns it";
    const auto& stones = partsOf(3).ItemRollStone[0].itemPhysialMove;
    EXPECT_EQ(stones.pos[0], FixedVector3(-9, 0, 0));
    // A lock belongs to an axis. After the turn, the X axis of the piece lies along Z of the
    // world, so lockX has to become lockZ.
    EXPECT_FALSE(stones.lockX);
    EXPECT_TRUE(stones.lockZ);
    EXPECT_EQ(partsOf(4).ItemMutilRotate[0].axis, FixedVector3(0, 0, -1));
    EXPECT_EQ(partsOf(5).ItemMutilRotate[0].axis, FixedVector3(1, 0, 0));
}

// These entities have no Transform3D that could carry the piece's place, so both the turn and the
// start (40, 0, 0) must go into each point. For 4 1 -3, the turn gives (-3, 1, -4), and adding the
// start gives (37, 1, -4).
TEST(CourseText, PlacesInTheWorldMoveWithTheirPiece) {
    const Lockstep::AssetDatabase assets = Read("Rink: Board, right 40, turn 90\n", R"(Entities:
  Referee:
    ItemIceBallControl:
      birthPos:
        - -13 0 0
      initPos:
        - 0 0 0
        - 4 1 -3
  Pipe:
    ItemPipeline:
      points:
        - 0 2 5
)");
    const auto& map = dynamic_cast<const Map&>(*FindBattleAsset(assets, "Map/A/A"));
    const auto& balls =
        dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[0]).ItemIceBallControl[0];
    EXPECT_EQ(balls.birthPos, (std::vector<FixedVector3>{{40, 0, 13}}));
    EXPECT_EQ(balls.initPos, (std::vector<FixedVector3>{{40, 0, 0}, {37, 1, -4}}));
    const auto& pipe = dynamic_cast<const FlatEntityPrototypeContainer&>(*map.Entities[1]).ItemPipeline[0];
    EXPECT_EQ(pipe.points, (std::vector<FixedVector3>{{45, 2, 0}}));
}

// A mistake on a course line is reported at that line. A mistake in the text of a piece is
// reported at the line of the piece, followed by the name under which it was being placed. The
// division by 0 in End names both places.
TEST(CourseText, MistakesNameTheirPlace) {
    const std::string course = "data/battle/Map/A/A.course:", piece = "data/battle/Piece/Board.piece:";
    // An empty Board stands for the shared text at the top, so only cases about the text of a
    // piece bring their own.
    const struct {
        std::string Course, Board, Error;
    } cases[] = {
        {"One: Bord\n", "", course + "1: One: there is no piece \"Bord\""},
        {"One: Board\nOne: Board\n", "", course + "2: One: this stands already in line 1"},
        {"One: Board, lenght 3\n", "", course + "1: One: this piece has no number \"lenght\""},
        {"One: Board, turn 45\n", "", course + "1: One: a piece turns by quarters: 90, 180 or -90"},
        {"One: Board\n", "Numbers:\n  right: 3\n",
         course + "1: One: its number \"right\" would move the piece"},
        {"One: Board\n", "Walls:\n", piece + "1: One: a piece has no \"Walls\""},
        {"One: Board\n", "End: 0 0 {1 / 0}\n",
         course + "1: One: " + piece + "1: One: nothing can be divided by 0"},
        {"One: Board\n", "Entities:\n  In:\n    Transform3D:\n      Position: 0 0 {deep}\n",
         piece + "4: One: there is no number \"deep\""},
        {"One: Board\n", "Entities:\n  In:\n    Transform4D:\n",
         piece + "3: One.In.Transform4D: there is no such component"},
    };
    for (const auto& one : cases)
        EXPECT_EQ(ErrorOf([&] { Read(one.Course, one.Board.empty() ? Board : std::string_view(one.Board)); }),
                  one.Error);
}

}  // namespace
}  // namespace Simulation
