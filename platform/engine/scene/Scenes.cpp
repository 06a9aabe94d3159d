/*
 * Owns the objects and scenes and drives them through the phases of a frame. Changes of scenes are
 * asked for at once but done later, by a task that Later posts to the main thread. Make appends to
 * objects_, so its order is that of creation, on which searches and destruction rely. Destroyed
 * objects and ended scenes keep their memory until FreeDestroyed, which runs at the end of the
 * frame and in DestroyAll.
 */
#include "platform/engine/scene/Scenes.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/engine/Log.h"

namespace Engine {

// The subscriptions are the last members: made after all that their callbacks use, and destroyed
// before it.
Scenes::Scenes(FrameLoop& loop, Log& log)
    : loop_(loop),
      log_(log),
      update_(loop.On(Phase::Update, [this] { Update(); })),
      lateUpdate_(loop.On(Phase::LateUpdate, [this] { LateUpdate(); })),
      draw_(loop.On(Phase::Draw, [this] { AnimateNew(); })),
      endOfFrame_(loop.On(Phase::EndOfFrame, [this] { FreeDestroyed(); })) {
    kinds_.Add(EngineComponents());
}

void Scenes::DestroyAll() {
    // Set first, so that code run by Destroy cannot make new objects, which the loop would miss.
    isEnding_ = true;
    for (std::size_t i = objects_.size(); i-- > 0;) objects_[i]->Destroy();
    FreeDestroyed();
}

GameObject& Scenes::Make(Scene& scene, std::string name, GameObject* parent) {
    if (isEnding_) throw std::logic_error("The application is ending; there can be no new object " + name);
    objects_.push_back(std::unique_ptr<GameObject>(new GameObject(*this, scene, std::move(name), parent)));
    return *objects_.back();
}

Handle<GameObject> Scenes::Create(std::string name, GameObject& parent) {
    if (!parent.Exists()) throw std::logic_error("The parent of " + name + " has been destroyed");
    return Make(*parent.scene_, std::move(name), &parent);
}

Handle<GameObject> Scenes::Find(std::string_view name) const {
    const auto found = std::find_if(objects_.begin(), objects_.end(), [&](const auto& object) {
        return object->Exists() && object->Name() == name && object->scene_ != &templates_;
    });
    return found != objects_.end() ? Handle<GameObject>(**found) : nullptr;
}

Handle<GameObject> Scenes::Copy(const GameObject& original, GameObject* parent, Stays stays) {
    if (!original.Exists() || (parent && !parent->Exists()))
        throw std::logic_error("What is to be copied, or its parent, has been destroyed: " + original.Name());
    return copier_.Copy(original, parent ? *parent->scene_ : *active_, parent, stays);
}

void Scenes::CopyChildren(const GameObject& original) {
    copier_.CopyChildren(original, *active_);
}

void Scenes::Register(int buildIndex, Builder build) {
    builders_[buildIndex] = std::move(build);
}

std::shared_ptr<const void> Scenes::Register(std::string name, Builder build) {
    // The list holds weak pointers only. Entries whose owner has let go are removed here, so they
    // do not pile up.
    std::erase_if(namedBuilders_, [](const auto& builder) { return builder.expired(); });
    auto builder = std::make_shared<const NamedBuilder>(NamedBuilder{std::move(name), std::move(build)});
    namedBuilders_.push_back(builder);
    return builder;
}

std::shared_ptr<const Scenes::NamedBuilder> Scenes::FindBuilder(std::string_view name) const {
    for (std::size_t i = namedBuilders_.size(); i-- > 0;) {
        std::shared_ptr<const NamedBuilder> builder = namedBuilders_[i].lock();
        if (builder && builder->Name == name) return builder;
    }
    throw std::out_of_range("There is no scene " + std::string(name));
}

std::shared_ptr<SceneLoad> Scenes::Later(std::function<Handle<Scene>()> work) {
    const std::shared_ptr<SceneLoad> load(new SceneLoad(loop_));
    loop_.MainThread()->Post([this, load, work = std::move(work)] {
        loop_.MainThread()->Call([&] { load->scene_ = work(); });
        load->Complete();
    });
    return load;
}

std::shared_ptr<SceneLoad> Scenes::Load(int buildIndex) {
    const auto builder = builders_.find(buildIndex);
    if (builder == builders_.end()) {
        throw std::out_of_range("There is no scene " + std::to_string(buildIndex));
    }
    // Takes a copy of the builder, so a later Register with this number does not change a load
    // already asked for.
    return Later([this, build = builder->second] { return Handle<Scene>(Replace(build)); });
}

std::shared_ptr<SceneLoad> Scenes::Load(std::string_view name) {
    // FindBuilder runs now, so its exception reaches the caller. The captured pointer keeps the
    // builder alive if the registration ends before the next frame.
    return Later([this, builder = FindBuilder(name)] { return Handle<Scene>(Replace(builder->Build)); });
}

std::shared_ptr<SceneLoad> Scenes::Add(std::string_view name) {
    return Later([this, builder = FindBuilder(name)] {
        return Handle<Scene>(BuildAdded(builder->Name, builder->Build));
    });
}

std::shared_ptr<AsyncOperation> Scenes::Remove(std::string_view name) {
    // Skips scenes already asked to leave. With two added scenes named "A", two calls in one frame
    // remove both, and a third throws.
    const auto found = std::ranges::find_if(
        added_, [&](const auto& scene) { return scene->Name() == name && !scene->isLeaving_; });
    if (found == added_.end()) throw std::out_of_range("There is no added scene " + std::string(name));
    (*found)->isLeaving_ = true;
    return Later([this, scene = Handle<Scene>(**found)] {
        if (scene) End(*scene);
        return Handle<Scene>();
    });
}

std::shared_ptr<AsyncOperation> Scenes::Remove(std::shared_ptr<const SceneLoad> added) {
    if (added->Scene()) added->Scene()->isLeaving_ = true;
    return Later([this, added = std::move(added)] {
        // Asks for the scene only now, as it may not have been built when Remove was called. The
        // main scene is not in added_, where End looks for its scene, so it is left out.
        if (added->Scene() && added->Scene() != Handle<Scene>(main_)) End(*added->Scene());
        return Handle<Scene>();
    });
}

// While `build` runs, the new scene is the active one, so that all new objects belong to it.
Scene& Scenes::BuildAdded(const std::string& name, const Builder& build) {
    Scene& scene = *added_.emplace_back(new Scene(name));
    Scene* const before = std::exchange(active_, &scene);
    loop_.MainThread()->Call([&] { build(*this); });
    // Also undoes a SetActive made by build.
    active_ = before;
    return scene;
}

void Scenes::End(Scene& scene) {
    if (active_ == &scene) active_ = &main_;
    while (!scene.roots_.empty()) scene.roots_.back()->Destroy();
    scene.EndExistence();
    const auto place = std::ranges::find(added_, &scene, &std::unique_ptr<Scene>::get);
    ended_.push_back(std::move(*place));
    added_.erase(place);
    // Set here as well, so that a scene without objects is freed too.
    hasDestroyed_ = true;
}

Scene& Scenes::Replace(const Builder& build) {
    for (std::size_t i = objects_.size(); i-- > 0;) {
        GameObject& object = *objects_[i];
        // Looks at living roots only; what is below them goes with them, and isKept_ of a child
        // has no effect.
        if (!object.Exists() || object.transform_.Parent() || object.scene_ == &templates_) continue;
        if (!object.isKept_) object.Destroy();
    }
    active_ = &main_;
    while (!added_.empty()) End(*added_.back());
    loop_.MainThread()->Call([&] { build(*this); });
    return main_;
}

Handle<Scene> Scenes::FindScene(std::string_view name) const {
    const auto found = std::find_if(added_.rbegin(), added_.rend(),
                                    [&](const auto& scene) { return scene->Name() == name; });
    return found != added_.rend() ? Handle<Scene>(**found) : nullptr;
}

void Scenes::SetActive(Scene& scene) {
    if (!scene.Exists() || !scene.isAwake_) throw std::logic_error("This scene has ended: " + scene.Name());
    active_ = &scene;
}

void Scenes::Send(std::string object, std::string method, std::string text) {
    loop_.MainThread()->Post([this, object = std::move(object), method = std::move(method),
                              text = std::move(text)] { Deliver(object, method, text); });
}

void Scenes::Deliver(const std::string& object, const std::string& method, const std::string& text) {
    const Handle<GameObject> receiver = Find(object);
    if (!receiver) {
        log_.Error("There is no object " + object + " for " + method);
        return;
    }
    const auto& components = receiver->components_;
    // Goes by index, since OnText may add components. The first one that returns true ends the
    // search.
    for (std::size_t i = 0; i < components.size(); ++i) {
        if (components[i]->OnText(method, text)) return;
    }
    log_.Error("The object " + object + " has no method " + method);
}

template <class Call>
void Scenes::ForEach(const Call& call) {
    // The count is fixed before the loop, but All is asked again each time, since a call may add
    // components and move the list. Nothing may shorten it meanwhile.
    const std::size_t count = components_.All().size();
    for (std::size_t i = 0; i < count; ++i) {
        Component& component = *components_.All()[i];
        if (component.IsOn()) loop_.MainThread()->Call([&] { call(component); });
    }
}

void Scenes::Update() {
    ForEach([this](Component& component) {
        // The flag is set before the call, so OnStart is not repeated if it fails. It may switch
        // the component off, hence the second IsOn.
        if (!std::exchange(component.hasStarted_, true))
            loop_.MainThread()->Call([&] { component.OnStart(); });
        if (component.IsOn()) component.OnUpdate();
    });
    ForEach([](Component& component) { component.Animate(); });
    bodies_.Update(static_cast<float>(loop_.FrameSeconds()));
}

void Scenes::LateUpdate() {
    ForEach([](Component& component) {
        // A component added during Update was left out there and has not started; it waits for the
        // next Update.
        if (component.hasStarted_) component.OnLateUpdate();
    });
}

void Scenes::AnimateNew() {
    // Reset before the pass, so that the flag can be set again during it and still count for the
    // next call.
    if (!std::exchange(hasNew_, false)) return;
    ForEach([](Component& component) {
        if (!component.hasAnimated_) component.Animate();
    });
}

void Scenes::FreeDestroyed() {
    if (!std::exchange(hasDestroyed_, false)) return;
    components_.CloseGaps();
    // A stable partition keeps the order of creation: A, B, C with B destroyed become A, C and
    // then B.
    const auto destroyed = std::stable_partition(objects_.begin(), objects_.end(),
                                                 [](const auto& object) { return object->Exists(); });
    // The destroyed ones are moved to a local list and freed when the function ends, so objects_
    // is already in order while their destructors run.
    const std::vector<std::unique_ptr<GameObject>> freed(std::make_move_iterator(destroyed),
                                                         std::make_move_iterator(objects_.end()));
    objects_.erase(destroyed, objects_.end());
    const auto ended = std::exchange(ended_, {});
}

}  // namespace Engine
