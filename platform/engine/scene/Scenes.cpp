#include "platform/engine/scene/Scenes.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/engine/Log.h"

namespace Engine {

class Scenes::Loading final : public AsyncOperation {
public:
    explicit Loading(const FrameLoop& loop) : AsyncOperation(loop) {}
    using AsyncOperation::Complete;
};

Scenes::Scenes(FrameLoop& loop, Log& log)
    : loop_(loop),
      log_(log),
      update_(loop.On(Phase::Update, [this] { Update(); })),
      endOfFrame_(loop.On(Phase::EndOfFrame, [this] { FreeDestroyed(); })) {}

void Scenes::DestroyAll() {
    isEnding_ = true;
    for (std::size_t i = objects_.size(); i-- > 0;) objects_[i]->Destroy();
    FreeDestroyed();
}

Handle<GameObject> Scenes::Create(std::string name) {
    if (isEnding_) throw std::logic_error("The application is ending; there can be no new object " + name);
    objects_.push_back(std::unique_ptr<GameObject>(new GameObject(*this, std::move(name))));
    return *objects_.back();
}

Handle<GameObject> Scenes::Find(std::string_view name) const {
    const auto found = std::find_if(objects_.begin(), objects_.end(), [&](const auto& object) {
        return object->Exists() && object->Name() == name;
    });
    return found != objects_.end() ? Handle<GameObject>(**found) : nullptr;
}

void Scenes::Register(int buildIndex, std::function<void(Scenes&)> build) {
    builders_[buildIndex] = std::move(build);
}

std::shared_ptr<AsyncOperation> Scenes::Load(int buildIndex) {
    const auto builder = builders_.find(buildIndex);
    if (builder == builders_.end()) {
        throw std::out_of_range("There is no scene " + std::to_string(buildIndex));
    }
    const auto loading = std::make_shared<Loading>(loop_);
    loop_.MainThread()->Post([this, loading, build = builder->second] {
        loop_.MainThread()->Call([&] { Replace(build); });
        loading->Complete();
    });
    return loading;
}

void Scenes::Replace(const std::function<void(Scenes&)>& build) {
    for (std::size_t i = objects_.size(); i-- > 0;) {
        if (!objects_[i]->isKept_) objects_[i]->Destroy();
    }
    build(*this);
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
    for (std::size_t i = 0; i < components.size(); ++i) {
        if (components[i]->OnText(method, text)) return;
    }
    log_.Error("The object " + object + " has no method " + method);
}

void Scenes::Update() {
    const std::size_t count = components_.All().size();
    for (std::size_t i = 0; i < count; ++i) {
        Component& component = *components_.All()[i];
        const auto isOn = [&] { return component.Exists() && component.Object().IsActive(); };
        if (isOn() && !std::exchange(component.hasStarted_, true)) {
            loop_.MainThread()->Call([&] { component.OnStart(); });
        }
        if (isOn()) loop_.MainThread()->Call([&] { component.OnUpdate(); });
    }
}

void Scenes::FreeDestroyed() {
    if (!std::exchange(hasDestroyed_, false)) return;
    components_.CloseGaps();
    const auto destroyed = std::stable_partition(objects_.begin(), objects_.end(),
                                                 [](const auto& object) { return object->Exists(); });
    const std::vector<std::unique_ptr<GameObject>> freed(std::make_move_iterator(destroyed),
                                                         std::make_move_iterator(objects_.end()));
    objects_.erase(destroyed, objects_.end());
}

}  // namespace Engine
