#include "app/battle/view/EntityViewUpdater.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/view/CourseEffects.h"
#include "app/battle/view/ObstacleViews.h"
#include "app/battle/view/PlayerView.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/lockstep/entities/BuiltInComponents.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/model/assets/Map.h"
#include "simulation/rules/characters/RoleFlags.h"

namespace Fight {

using namespace Simulation;
using Lockstep::EntityRef;
using Lockstep::Transform3D;

namespace {

const Frame& Of(const Lockstep::FrameBase& frame) {
    return static_cast<const Frame&>(frame);
}

std::string_view NameIn(std::string_view path) {
    return path.substr(path.rfind('/') + 1);
}

}  // namespace

EntityViewUpdater::EntityViewUpdater(Engine::GameObject& home) : home_(home) {}

void EntityViewUpdater::Observe(Lockstep::Game* game) {
    if (game == game_) return;
    Clear();
    game_ = game;
    passing_ = {};
    if (!game) return;
    passing_ = game->Passing.Subscribe(
        [this](const Lockstep::FrameBase& frame, int newest) { OnPassing(frame, newest); });
    hasNews_ = true;
}

void EntityViewUpdater::Clear() {
    for (const View& view : views_)
        if (view.Shown) view.Shown->Object().Destroy();
    views_.clear();
    moving_.clear();
    verified_ = predicted_ = -1;
}

Engine::Handle<EntityView> EntityViewUpdater::GetView(EntityRef entity) const {
    const auto index = static_cast<std::size_t>(entity.Index);
    return index < views_.size() && views_[index].Entity == entity ? views_[index].Shown : nullptr;
}

void EntityViewUpdater::OnPassing(const Lockstep::FrameBase& frame, int newest) {
    hasNews_ = true;
    const int tick = frame.Number();
    const bool wasTaken = tick == predicted_, isBefore = tick == newest - 1;
    if (!wasTaken && !isBefore) return;
    for (const auto [entity, place] : frame.Walk<Transform3D>()) {
        const auto index = static_cast<std::size_t>(entity.Index);
        if (index >= views_.size() || views_[index].Entity != entity) continue;
        View& view = views_[index];
        const ShownPlace::Moment moment{tick, IsHere(view, frame), *place};
        if (wasTaken) view.Place.NoteTaken(moment);
        if (isBefore) view.Place.NoteBefore(moment);
    }
}

void EntityViewUpdater::Update(float seconds) {
    if (!game_) return;
    const float share = game_->TickShare();
    if (std::exchange(hasNews_, false)) {
        const Frame& verified = Of(*game_->VerifiedFrame());
        if (!FindCourse(verified)) return Clear();
        MeetEntities(verified);
        TakePlaces(Of(*game_->PredictedFrame()));
    }
    std::erase_if(moving_, [&](std::size_t index) {
        View& view = views_[index];
        if (!view.Shown) return true;
        Engine::Transform& shown = view.Shown->Object().Transform();
        const Engine::BonePose pose = view.Place.Pass(seconds, share);
        shown.SetLocal(pose.Position, pose.Rotation, shown.LocalScale());
        return !view.Place.Moves();
    });
    shownShare_ = share;
}

bool EntityViewUpdater::FindCourse(const Frame& frame) {
    const auto* const map = dynamic_cast<const Map*>(frame.Map());
    if (!map) return false;
    const std::string_view name = NameIn(map->Path);
    if (course_) return course_->Name() == name;
    for (Engine::GameObject* const root : home_.HomeScene().Roots())
        if (root->Name() == name) {
            course_ = *root;
            AddCourseEffects(*root);
            // Originals are hidden, since copies of them are shown.
            for (const std::string& entity : map->Names)
                if (Engine::GameObject* const own = root->Transform().Find(entity)) own->SetActive(false);
            return true;
        }
    return false;
}

void EntityViewUpdater::MeetEntities(const Frame& verified) {
    if (verified.Number() == verified_) return;
    verified_ = verified.Number();
    for (const auto [entity, place] : verified.Walk<Transform3D>()) {
        const auto index = static_cast<std::size_t>(entity.Index);
        if (index >= views_.size()) views_.resize(index + 1);
        View& view = views_[index];
        if (view.Entity != entity || view.IsAwaited) Begin(view, verified, entity);
        view.Tick = verified_;
    }
    for (View& view : views_)
        if (view.Entity && view.Tick != verified_) {
            if (view.Shown) view.Shown->Object().Destroy();
            view = {};
        }
}

void EntityViewUpdater::Begin(View& view, const Frame& frame, EntityRef entity) {
    if (view.Shown) view.Shown->Object().Destroy();
    view = {};
    view.Entity = entity;
    const Object object = MakeObject(view, frame);
    if (!object) return;
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(entity);
    view.IsSolid = collider && !collider->IsTrigger;
    const Transform3D& place = frame.Get<Transform3D>(entity);
    view.Place.Take({frame.Number(), IsHere(view, frame), place}, 1);
    const Engine::BonePose pose = view.Place.Pass(0, 1);
    object->Transform().SetLocal(pose.Position, pose.Rotation, object->Transform().LocalScale());
    view.Shown = object->AddComponent<EntityView>();
    view.Shown->Entity = entity;
    view.Shown->HidesItself = view.IsRunner;
    AddObstacleViews(*view.Shown, frame);
    if (view.IsRunner) object->AddComponent<PlayerView>()->Initialize();
}

EntityViewUpdater::Object EntityViewUpdater::MakeObject(View& view, const Frame& frame) {
    view.IsRunner = frame.Has<Role>(view.Entity);
    if (view.IsRunner) return home_.Home().Create("Player", *course_);
    if (const auto* const link = frame.TryGet<Lockstep::MapEntityLink>(view.Entity)) {
        const auto& map = static_cast<const Map&>(*frame.Map());
        Engine::GameObject* const own =
            course_->Transform().Find(map.Names.at(static_cast<std::size_t>(link->MapEntity)));
        return own ? CopyOf(*own) : nullptr;
    }
    const auto* const link = frame.TryGet<Lockstep::ViewLink>(view.Entity);
    const Lockstep::EntityView* const asset = link ? frame.Assets.View(link->View) : nullptr;
    if (!asset) return nullptr;
    const Object thing = FindThing(std::string(NameIn(asset->Path)));
    view.IsAwaited = !thing;
    return thing ? CopyOf(*thing) : nullptr;
}

EntityViewUpdater::Object EntityViewUpdater::CopyOf(const Engine::GameObject& original) {
    const Object copy = home_.Home().Copy(original, &*course_);
    copy->SetName(original.Name());
    copy->SetActive(true);
    return copy;
}

EntityViewUpdater::Object EntityViewUpdater::FindThing(const std::string& name) {
    const auto [thing, isNew] = things_->try_emplace(name);
    if (isNew)
        FightBase::Inst()->Resource().LoadObject(
            name, [name, things = std::weak_ptr(things_)](const Object& loaded) {
                if (const auto all = things.lock()) (*all)[name] = loaded;
            });
    return (*things_)[name];
}

void EntityViewUpdater::TakePlaces(const Frame& frame) {
    const int tick = frame.Number();
    moving_.clear();
    for (const auto [entity, place] : frame.Walk<Transform3D>()) {
        const auto index = static_cast<std::size_t>(entity.Index);
        if (index >= views_.size() || views_[index].Entity != entity || !views_[index].Shown) continue;
        View& view = views_[index];
        view.Place.Take({tick, IsHere(view, frame), *place}, shownShare_);
        if (view.Place.Moves()) moving_.push_back(index);
        if (!view.Shown->HidesItself) view.Shown->Object().SetActive(IsVisible(view, frame));
    }
    predicted_ = tick;
}

bool EntityViewUpdater::IsHere(const View& view, const Lockstep::FrameBase& frame) {
    const Role* const role = view.IsRunner ? frame.TryGet<Role>(view.Entity) : nullptr;
    return !role || RoleRules::Is(*role, RoleRules::IsEnable);
}

bool EntityViewUpdater::IsVisible(const View& view, const Frame& frame) {
    const auto* const collider = frame.TryGet<Lockstep::Collider3D>(view.Entity);
    return !collider || (!collider->IsDisabled && !(view.IsSolid && collider->IsTrigger));
}

}  // namespace Fight
