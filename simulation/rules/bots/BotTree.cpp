#include <optional>

#include "platform/lockstep/behaviour/TreeRunner.h"
#include "simulation/model/BehaviourTrees.schema.io.h"
#include "simulation/rules/bots/BotRules.h"

namespace Simulation {

using Lockstep::BlackboardKey;
using Lockstep::BlackboardValue;
using Lockstep::Fixed;
using Lockstep::FixedVector2;
using Lockstep::FixedVector3;
using Lockstep::TreeStatus;

namespace {

// What the nodes of a tree do with one bot in one tick. A new node gets its fields among the schemas, and a
// function here.
class BotTree {
public:
    BotTree(Frame& frame, Lockstep::EntityRef entity)
        : frame_(frame), entity_(entity), input_(frame.Get<Bot>(entity).BotInput) {
        if (Blackboard* const blackboard = frame.TryGet<Blackboard>(entity))
            values_.emplace(frame.Heap(), blackboard->Entries);
    }

    bool Passes(const TreeNode& node) {
        for (const TreeDecorator& decorator : node.Decorators) {
            bool passes = true;
            VisitFields(decorator, [&](const char*, const auto& one) { passes = Holds(one); });
            if (!passes) return false;
        }
        return true;
    }
    void Serve(const TreeNode&) {}  // Move_BTS, the only service, has nothing to do
    void Init(const TreeNode& node) {
        VisitFields(node.Leaf, [&](const char*, const auto& leaf) { Begin(leaf); });
    }
    void Enter(const TreeNode& node) {
        VisitFields(node.Leaf, [&](const char*, const auto& leaf) { Come(leaf); });
    }
    TreeStatus Update(const TreeNode& node) {
        TreeStatus status = TreeStatus::Success;
        VisitFields(node.Leaf, [&](const char*, const auto& leaf) { status = Act(leaf); });
        return status;
    }

private:
    // Without a blackboard, everything on it is 0.
    BlackboardValue Get(const BlackboardKey& key) const { return values_ ? values_->Get(key) : 0; }
    void Set(const BlackboardKey& key, const BlackboardValue& value) {
        if (values_) values_->Set(key, value);
    }
    bool IsSet(const BlackboardKey& key) const { return Get(key).ToBoolean(); }

    bool Holds(const HasNextPos& node) const { return IsSet("HasNextPos") == node.IsHasNextPos; }
    bool Holds(const IsStarted_BTD& node) const { return IsSet("IsStarted") == node.IsStarted; }
    bool Holds(const NeedJump_BTD& node) const { return IsSet("NeedJump") == node.IsNeedJump; }
    bool Holds(const NeedMove_BTD& node) const { return IsSet("NeedMove") == node.IsNeedMove; }
    bool Holds(const NeedRush_BTD& node) const { return IsSet("NeedRush") == node.IsNeedRush; }
    bool Holds(const IsResetBT_BTD&) {
        if (!IsSet("IsResetBT")) return true;
        Set("IsResetBT", false);
        return false;
    }

    template <class T>
    void Begin(const T&) {}
    void Begin(const ResetCurDelay_BTL&) { frame_.Log(Lockstep::LogLevel::Debug, "ResetCurDelay_BTL Init"); }

    template <class T>
    void Come(const T&) {}
    void Come(const WaitBeTrigger&) { Set("CurDelay", 0); }

    TreeStatus Act(const DelayJump_BTL&) { return TreeStatus::Success; }
    TreeStatus Act(const DelayMove_BTL&) { return TreeStatus::Running; }
    TreeStatus Act(const DelayRush_BTL&) { return TreeStatus::Success; }
    TreeStatus Act(const Jump_BTL&) {
        const bool wasDown = input_.Jump.IsDown();
        input_.Jump = !wasDown;
        input_.Rush = false;
        return wasDown ? TreeStatus::Success : TreeStatus::Running;
    }
    TreeStatus Act(const Move_BTL& node) {
        const FixedVector2 way = BotRules::WayTo(frame_, entity_, node.TargetPos);
        const bool hasArrived = way.Length() < node.Distance;
        input_.Direction = hasArrived ? FixedVector2() : way.Normalized();
        return hasArrived ? TreeStatus::Success : TreeStatus::Running;
    }
    TreeStatus Act(const Rush_BTL& node) {
        const Fixed time = Get(node.CurTime).ToNumber() + frame_.DeltaTime();
        const bool isOver = time > node.DurationTime;
        Set(node.CurTime, isOver ? 0 : time);
        input_.Rush = !isOver;
        if (isOver) return TreeStatus::Success;
        if (node.TargetPos != FixedVector3::Zero)
            input_.Direction = BotRules::WayTo(frame_, entity_, node.TargetPos).Normalized();
        return TreeStatus::Running;
    }
    TreeStatus Act(const ResetCurDelay_BTL&) {
        frame_.Log(Lockstep::LogLevel::Debug, "ResetCurDelay_BTL Update");
        if (Get("CurDelay").ToNumber() == 0) return TreeStatus::Success;
        Set("CurDelay", 0);
        return TreeStatus::Running;
    }
    TreeStatus Act(const WaitBeTrigger&) {
        input_.Direction = {};
        return TreeStatus::Running;
    }

    Frame& frame_;
    const Lockstep::EntityRef entity_;
    Input& input_;
    std::optional<Lockstep::BlackboardValues> values_;
};

}  // namespace

void BotRules::Update(Frame& frame, Lockstep::EntityRef entity) {
    TreeAgent* const agent = frame.TryGet<TreeAgent>(entity);
    const BehaviourTree* const tree = agent ? frame.FindAsset(agent->Tree) : nullptr;
    if (!tree) return;
    BotTree nodes(frame, entity);
    Lockstep::TreeRunner(tree->Root, nodes).Update(agent->Progress);
}

}  // namespace Simulation
