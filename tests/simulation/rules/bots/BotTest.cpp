#include <gtest/gtest.h>

#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/BehaviourTrees.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/rules/bots/BotRules.h"
#include "simulation/rules/bots/BotSystem.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tests/simulation/model/BattleFrame.h"

namespace Simulation {
namespace {

using Lockstep::BlackboardValues;
using Lockstep::EntityRef;
using Lockstep::Fixed;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;
using Lockstep::Shape3D;
using Lockstep::ShapeKind3D;

class BotTest : public testing::Test {
protected:
    BotTest() { Character = Place<Role>({}); }

    template <class T>
    EntityRef Place(const FixedVector3& position, const T& component = {}) {
        const EntityRef entity = Battle->Create();
        Battle->Add<Lockstep::Transform3D>(entity, {position});
        Battle->Add<T>(entity, component);
        return entity;
    }
    void Shape(EntityRef entity, const Shape3D& shape) {
        Battle->Add<Lockstep::Collider3D>(entity).Shape = shape;
    }
    Bot& TheBot() {
        return Battle->Has<Bot>(Character) ? Battle->Get<Bot>(Character) : Battle->Add<Bot>(Character);
    }
    Lockstep::ListHandle<PathInfo> Paths(const std::vector<PathInfo>& paths) {
        const auto handle = Battle->Heap().AllocateList<PathInfo>();
        for (const PathInfo& path : paths) Battle->Heap().Resolve(handle).Add(path);
        return handle;
    }
    void Enter(EntityRef waypoint) {
        Lockstep::Hit3D hit{};
        hit.Entity = waypoint;
        hit.StaticCollider = -1;
        BotSystem().CharacterTriggerEnterCallback(*Battle, Character, hit);
    }

    Testing::BattleFrame Battle;
    EntityRef Character;
};

PathInfo To(EntityRef next, Fixed pathWeight, Fixed distanceWeight = 0) {
    PathInfo path{};
    path.NextEntity = next;
    path.PathWeight = pathWeight;
    path.DistanceWeight = distanceWeight;
    return path;
}

// --- Waypoints ---

TEST_F(BotTest, AWaypointLeadsToTheNext) {
    const EntityRef next = Place<BotPaths>({3, 8, 4});
    const EntityRef first = Place<BotPaths>({});
    PathInfo path = To(next, 1);
    path.NeedJump = true;
    path.DelayMove = 2;
    Battle->Get<BotPaths>(first).Paths = Paths({path});

    Enter(first);  // the character is no bot yet
    EXPECT_TRUE(Battle->Get<BotPaths>(first).IsPathTrigger);
    Bot& bot = TheBot();
    Enter(first);
    EXPECT_FALSE(bot.NeedMove) << "this one only takes notice";
    Battle->Get<BotPaths>(first).TriggerEnter = true;
    bot.CurDelayMove = 5;
    Enter(first);
    EXPECT_TRUE(bot.NeedMove && bot.NeedJump);
    EXPECT_EQ(bot.DelayMove, 2);
    EXPECT_EQ(bot.CurDelayMove, 0);
    EXPECT_EQ(bot.NextPos, FixedVector3(3, 0, 4));

    bot.preciseTriggerLevel = Battle->Get<BotPaths>(first).PreciseTrigger = 2;
    bot.NextPos = {};
    Enter(first);
    EXPECT_EQ(bot.curReactTime, 1);
    EXPECT_EQ(bot.NextPos, FixedVector3());
}

TEST_F(BotTest, WeightsDecideAboutTheWay) {
    const EntityRef near = Place<BotPaths>({0, 0, 1}), far = Place<BotPaths>({0, 0, 4});
    BotPaths& from = Battle->Get<BotPaths>(Place<BotPaths>({}));
    const auto countNear = [&](const std::vector<PathInfo>& paths) {
        from.Paths = Paths(paths);
        int count = 0;
        for (int i = 0; i < 1000; ++i)
            count += BotRules::RandomPath(*Battle, Character, from).NextEntity == near;
        return count;
    };
    EXPECT_NEAR(countNear({To(near, 1), To(far, 3)}), 250, 60);
    EXPECT_NEAR(countNear({To(near, 0, 1), To(far, 0, 1)}), 800, 60) << "1 against a quarter";
    Battle->Get<BotPaths>(far).IsPathTrigger = true;
    from.IsWaitTrigger = true;
    EXPECT_LT(countNear({To(near, 1), To(far, 1)}), 10) << "others went there";
    Battle->Get<BotPaths>(far).IsDeadPoint = true;
    EXPECT_EQ(countNear({To(near, 1), To(far, 1)}), 1000);
    EXPECT_FALSE(from.IsDeadPoint);
    Battle->Get<BotPaths>(near).IsDeadPoint = true;
    EXPECT_EQ(countNear({To(near, 1), To(far, 1)}), 1000) << "the first one, when all are dead ends";
    EXPECT_TRUE(from.IsDeadPoint);
}

TEST_F(BotTest, AnAreaIsReachedSomewhereInIt) {
    const EntityRef next = Place<BotPaths>({100, 0, 0});
    Battle->Get<BotPaths>(next).IsAreaPos = true;
    BotPaths& from = Battle->Get<BotPaths>(Place<BotPaths>({}));
    from.Paths = Paths({To(next, 1)});
    Shape(next, {ShapeKind3D::Box, 0, {}, {8, 1, 10}, 0, 0});
    Battle->Get<Lockstep::Transform3D>(next).Rotation = Lockstep::FixedQuaternion::AngleAxis(90, {0, 1, 0});
    FixedVector3 most;
    for (int i = 0; i < 300; ++i) {
        BotRules::SetBotPath(*Battle, Character, (TheBot(), from));
        const FixedVector3 offset = TheBot().NextPos - FixedVector3(100, 0, 0);
        most = {std::max(most.X, offset.X), 0, std::max(most.Z, offset.Z)};
    }
    EXPECT_TRUE(most.X > 7 && most.X < Fixed::FromFloat(8.1f)) << most.X.ToFloat();
    EXPECT_TRUE(most.Z > 3 && most.Z < Fixed::FromFloat(4.1f)) << most.Z.ToFloat();
}

// --- The way between two waypoints ---

class CourseTest : public BotTest {
protected:
    CourseTest() {
        Battle->Add<MKcc>(Character);
        TheBot();
    }
    // One tick of the character. It asks for the input several times in a tick.
    Input Tick() {
        Battle->RoleContext.Set(*Battle, Character);
        BotRules::GetBotInput(*Battle, Character);
        BotRules::GetBotInput(*Battle, Character);
        return BotRules::GetBotInput(*Battle, Character);
    }
};

TEST_F(CourseTest, WaitsThenWalksThenRests) {
    Bot& bot = TheBot();
    EXPECT_EQ(Tick().Direction, FixedVector2()) << "it knows no way yet";
    bot.NeedMove = true;
    bot.DelayMove = 2;
    bot.NextPos = {0, 0, 3};
    int ticks = 0;
    while (Tick().Direction == FixedVector2() && ticks < 100) ++ticks;
    EXPECT_NEAR(ticks, 60, 1) << "two seconds";
    EXPECT_EQ(bot.BotInput.Direction, FixedVector2(0, 1));

    FixedVector3& position = Battle->Get<Lockstep::Transform3D>(Character).Position;
    position = {0, 7, Fixed(3) - Fixed::FromRaw(3275)};
    EXPECT_NE(Tick().Direction, FixedVector2());
    position.Z += Fixed::FromRaw(1);
    EXPECT_EQ(Tick().Direction, FixedVector2());
    position.Z = 0;
    for (ticks = 0; Tick().Direction == FixedVector2() && ticks < 100;) ++ticks;
    EXPECT_NEAR(ticks, 30, 1) << "it rests for a second, wherever it is pushed";
}

TEST_F(CourseTest, ReactsAfterSomeTime) {
    Bot& bot = TheBot();
    bot.NeedMove = true;
    bot.NextPos = {0, 0, 3};
    bot.maxReactTime = 1;
    for (int i = 0; i < 30; ++i) EXPECT_EQ(Tick().Direction, FixedVector2());
    Tick();
    EXPECT_EQ(Tick().Direction, FixedVector2(0, 1));
    bot.preciseTriggerLevel = 1;
    bot.maxReactTime = 2;
    for (int i = 0; i < 100; ++i) EXPECT_EQ(Tick().Direction, FixedVector2()) << "waypoints count, not time";
}

TEST_F(CourseTest, AsksForItsWayAgainWhereItComesNoFurther) {
    const EntityRef next = Place<BotPaths>({3, 0, 4}), first = Place<BotPaths>({});
    Battle->Get<BotPaths>(first).Paths = Paths({To(next, 1)});
    Battle->Get<BotPaths>(first).TriggerEnter = true;
    Enter(first);
    const FixedVector3 lost{9, 0, 9};
    FixedVector3& position = Battle->Get<Lockstep::Transform3D>(Character).Position;
    const auto run = [&](Fixed speed, int seconds) {
        TheBot().NextPos = lost;
        for (int i = 0; i < 30 * seconds; ++i) {
            position.X += speed * Battle->DeltaTime();
            Battle->Global().gameTime += Battle->DeltaTime();
            BotSystem().Update(*Battle);
        }
        return TheBot().NextPos;
    };
    EXPECT_EQ(run(1, 10), lost) << "it comes on";
    EXPECT_EQ(run(0, 2), lost);
    EXPECT_EQ(run(0, 2), FixedVector3(3, 0, 4));
}

// A character that follows the input gets from one waypoint to the next, and learns about dead ends.
TEST_F(CourseTest, FollowsTheWaypointsToTheEnd) {
    const FixedVector3 places[] = {{0, 0, 0}, {6, 0, 8}, {-7, 0, 8}, {3, 0, 20}, {0, 0, 30}};
    std::vector<EntityRef> waypoints;
    for (const FixedVector3& place : places) {
        waypoints.push_back(Place<BotPaths>(place));
        Shape(waypoints.back(), {ShapeKind3D::Sphere, 0, {}, {}, 1, 0});
        Battle->Get<BotPaths>(waypoints.back()).TriggerEnter = true;
        Battle->Get<BotPaths>(waypoints.back()).IsAreaPos = true;
    }
    const auto lead = [&](int from, const std::vector<PathInfo>& paths) {
        Battle->Get<BotPaths>(waypoints[from]).Paths = Paths(paths);
    };
    lead(0, {To(waypoints[1], 1), To(waypoints[2], 1)});
    lead(1, {To(waypoints[3], 1)});
    lead(3, {To(waypoints[4], 1)});
    Battle->Get<BotPaths>(waypoints[2]).IsTriggerDead = true;

    int arrived = 0, lost = 0;
    for (int bot = 0; bot < 20; ++bot) {
        Character = Place<Role>({});
        Battle->Add<MKcc>(Character);
        TheBot();
        FixedVector3& position = Battle->Get<Lockstep::Transform3D>(Character).Position;
        std::size_t at = waypoints.size();
        for (int tick = 0; tick < 600 && at != 4; ++tick) {
            for (std::size_t i = 0; i < waypoints.size(); ++i)
                if (at != i && BotRules::IsInArea(*Battle, position, waypoints[i])) Enter(waypoints[at = i]);
            const FixedVector2 direction = Tick().Direction;
            position += FixedVector3(direction.X, 0, direction.Y) * Fixed(4) * Battle->DeltaTime();
        }
        arrived += at == 4;
        lost += at == 2;
    }
    EXPECT_LE(lost, 1) << "nobody follows into a dead end";
    EXPECT_EQ(arrived + lost, 20);
}

TEST_F(CourseTest, JumpsFromTheGroundAndRushesInTheAir) {
    Battle.Assets = LoadBattleData("data/battle");
    Role& role = Battle->Get<Role>(Character);
    role.EntityRef = Character;
    role.Config.Id = Battle.Assets.Find("battle/Character/Runner")->Guid;
    role.Direct = {0, 0, 1};
    MKcc& controller = Battle->Get<MKcc>(Character);
    controller._config.Id = Battle.Assets.Find("battle/Default/CharacterController3DConfig")->Guid;
    Battle->Add<Lockstep::Body3D>(Character);
    Bot& bot = TheBot();
    bot.NeedJump = true;
    for (int i = 0; i < 5; ++i) Tick();
    EXPECT_TRUE(bot.NeedJump) << "it has to stand on something first";
    RoleRules::Set(role, RoleRules::IsGrounded, true);
    Battle->RuntimeConfig().isNormal = true;
    Tick();
    EXPECT_TRUE(bot.NeedJump) << "and the race has to begin";
    RoleRules::StartRace(role);
    Tick();
    EXPECT_FALSE(bot.NeedJump);
    EXPECT_GT(controller.Velocity.Y, 0);

    RoleRules::Set(role, RoleRules::IsGrounded, false);
    bot.NeedRush = true;
    bot.DelayRush = Fixed::FromFloat(0.1f);
    for (int i = 0; i < 3; ++i) Tick();
    EXPECT_FALSE(RoleRules::Is(role, RoleRules::IsRushed));
    for (int i = 0; i < 2; ++i) Tick();
    EXPECT_TRUE(RoleRules::Is(role, RoleRules::IsRushed));
    EXPECT_FALSE(bot.NeedRush);
}

// --- Ball games ---

TEST_F(BotTest, RunsUpToTheBallFromBehind) {
    Battle->Get<Role>(Character)._teamIndex = 2;
    Place<GoalArea>({0, 0, -50}, {1});
    Place<GoalArea>({0, 0, 50}, {2});
    const EntityRef common = Place<ItemIceBall>({0, 0, 9});
    Bot& bot = TheBot();
    BotRules::IconBallAiInput(*Battle, Character, bot);
    EXPECT_EQ(bot.data.targetEntity, common);
    EXPECT_EQ(bot.data.targetPos, FixedVector3(0, 0, Fixed::FromFloat(6.5f)));
    EXPECT_EQ(bot.curState, InputState::move);
    EXPECT_EQ(bot.BotInput.Direction, FixedVector2(0, 1));

    // From the wrong side, the bot first goes around the ball.
    Battle->Get<Lockstep::Transform3D>(Character).Position = {0, 0, 20};
    BotRules::FindTargetPosition(*Battle, Character, bot);
    EXPECT_EQ(bot.data.targetPos, FixedVector3(5, 0, 9));
    // The other team does the same from its own side.
    Battle->Get<Lockstep::Transform3D>(Character).Position = {};
    bot.data.targetDoorTransform.Position = {0, 0, -50};
    BotRules::FindTargetPosition(*Battle, Character, bot);
    EXPECT_EQ(bot.data.targetPos, FixedVector3(-5, 0, 9));

    Battle->Destroy(common);
    BotRules::IconBallAiInput(*Battle, Character, bot);
    EXPECT_EQ(bot.curState, InputState::idle);
    EXPECT_EQ(bot.BotInput.Direction, FixedVector2());
}

TEST_F(BotTest, GoldenBallsAreWorthALongerWay) {
    Place<ItemIceBall>({0, 0, 6}, {});
    ItemIceBall gold{};
    gold.type = IceBallEnum::Gold;
    gold.score = 2;
    const EntityRef golden = Place<ItemIceBall>({0, 0, 11}, gold);
    BotRules::FindBall(*Battle, Character, TheBot());
    EXPECT_EQ(TheBot().data.targetEntity, golden);
}

TEST_F(BotTest, ADefenderGoesBackToItsZone) {
    const EntityRef zone = Place<GoalArea>({40, 0, 0});
    Shape(zone, {ShapeKind3D::Sphere, 0, {}, {}, 5, 0});
    Place<ItemIceBall>({0, 0, 6});
    BotRoleData defender{};
    defender.role = BotRoleEnum::Defender;
    defender.patrolZoneList = Battle->Heap().AllocateList<EntityRef>();
    const auto zones = Battle->Heap().Resolve(defender.patrolZoneList);
    zones.Add({});
    zones.Add(zone);
    Bot& bot = TheBot();
    bot.data.roleData = defender;
    bot.data._teamIndex = 1;
    BotRules::IconBallAiInput(*Battle, Character, bot);
    EXPECT_EQ(bot.data.targetEntity, EntityRef());
    EXPECT_GE(bot.data.targetPos.X, 35);
    EXPECT_EQ(bot.curState, InputState::move);

    // In a team that has no zone, the bot plays like all others.
    bot.data._teamIndex = 7;
    bot.curState = InputState::idle;
    BotRules::IconBallAiInput(*Battle, Character, bot);
    EXPECT_TRUE(bot.data.targetEntity);
}

TEST_F(BotTest, TheZonesOfATeamStayWhenADefenderGoes) {
    const EntityRef level = Place<BotRoleDataSetting>({});
    auto& setting = Battle->Get<BotRoleDataSetting>(level);
    setting.roleDataList = Battle->Heap().AllocateList<BotRoleData>();
    const auto zones = Battle->Heap().AllocateList<EntityRef>();
    Battle->Heap().Resolve(zones).Add(level);
    Battle->Heap()
        .Resolve(setting.roleDataList)
        .Add({.role = BotRoleEnum::Defender, .patrolZoneList = zones});
    BotRules::SetAiRole(*Battle, Character, TheBot());
    EXPECT_EQ(Battle->Heap().Resolve(TheBot().data.roleData.patrolZoneList)[0], level);
    Battle->Destroy(Character);
    Battle->BeginTick();
    Battle->Update();
    EXPECT_TRUE(Battle->Heap().TryResolve(zones));
}

TEST_F(BotTest, JumpsIntoTheBallAndRunsOn) {
    Role& role = Battle->Get<Role>(Character);
    Bot& bot = TheBot();
    bot.data.targetEntity = Place<ItemIceBall>({0, 0, 1});
    bot.data.targetPos = {0, 0, Fixed::Half};
    bot.data.pullBallState = bot.curState = InputState::jump;
    RoleRules::Set(role, RoleRules::IsGrounded, true);
    BotRules::SetInputByState(*Battle, Character, bot);
    EXPECT_TRUE(bot.BotInput.Jump.WasPressed());
    RoleRules::Set(role, RoleRules::IsGrounded, false);
    BotRules::SetInputByState(*Battle, Character, bot);
    EXPECT_FALSE(bot.BotInput.Jump.IsDown());
    RoleRules::Set(role, RoleRules::IsGrounded, true);
    BotRules::SetInputByState(*Battle, Character, bot);
    EXPECT_EQ(bot.curState, InputState::move);
}

// --- Trees ---

constexpr std::string_view TreeText = R"(BehaviourTree:
  Root:
    Decorators:
      - IsResetBT_BTD:
    Children:
      - Leaf:
          Jump_BTL:
      - Decorators:
          - NeedRush_BTD:
              IsNeedRush: true
        Leaf:
          Rush_BTL:
            CurTime: "RushTime"
            DurationTime: 0.05
            TargetPos: 0 0 9
      - Leaf:
          Move_BTL:
            TargetPos: 5 0 0
            Distance: 1
)";
constexpr std::string_view EntityText = R"(Blackboard:
  Entries:
    - Key: "NeedRush"
      Value: true
    - Key: "Range"
      Value: 0.5 2
TreeAgent:
  Tree: Tree
)";

TEST_F(BotTest, ATreeFromAFileMovesIt) {
    const std::vector<BattleFile> files{{"Tree.asset", std::string(TreeText)},
                                        {"Bot.entity", std::string(EntityText)}};
    Battle.Assets = ReadBattleData("data/battle", files);
    for (const auto& [id, asset] : Battle.Assets.All()) {
        const BattleFile written = WriteBattleFile(*asset, Battle.Assets);
        EXPECT_EQ(written.Text, written.Path == "Tree.asset" ? TreeText : EntityText);
    }
    Character = Battle->Create({Battle.Assets.Find("battle/Bot|EntityPrototype")->Guid});
    Battle->Add<Lockstep::Transform3D>(Character);
    Input& input = TheBot().BotInput;
    const auto tick = [&] { BotRules::Update(*Battle, Character); };

    tick();
    EXPECT_TRUE(input.Jump.WasPressed());
    tick();
    EXPECT_FALSE(input.Jump.IsDown());
    EXPECT_TRUE(input.Rush.WasPressed()) << "two ticks of 33 ms are more than 50";
    EXPECT_EQ(input.Direction, FixedVector2(0, 1));
    tick();
    EXPECT_FALSE(input.Rush.IsDown());
    EXPECT_EQ(input.Direction, FixedVector2(1, 0));

    const BlackboardValues values(Battle->Heap(), Battle->Get<Blackboard>(Character).Entries);
    EXPECT_EQ(values.Get("Range").ToVector2(), FixedVector2(Fixed::Half, 2));
    values.Set("IsResetBT", true);
    tick();
    EXPECT_FALSE(values.Get("IsResetBT").ToBoolean());
    tick();
    EXPECT_TRUE(input.Jump.WasPressed()) << "from the top";
}

}  // namespace
}  // namespace Simulation
