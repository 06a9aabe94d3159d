/*
 * Supplies services that load nothing and report no sex for a model, and passes events on to
 * GameGlobal by number.
 */
#include "app/battle/runtime/FightRuntime.h"

#include "app/core/GameGlobal.h"

namespace Fight {
namespace {

class ResourceRuntime final : public ResourceBase {
public:
    void LoadAudioClip(const std::string&, const std::string&,
                       std::function<void(std::shared_ptr<Engine::AudioClip>)>) override {}
    void LoadEffect(const std::string&, const std::string&, std::function<void(ObjectHandle)>) override {}
};

class ModelRuntime final : public ModelBase {
public:
    // The callback is dropped without a call. A caller that waits for it before the next load, as
    // FigureQueue does, gets no further than its first figure.
    void Load(int, int, std::function<void(ObjectHandle)>) override {}
    ModelSexType GetModelSex(int) override { return ModelSexType::None; }
};

class AudioRuntime final : public AudioBase {};

}  // namespace

FightRuntime::FightRuntime()
    : resource_(std::make_unique<ResourceRuntime>()),
      model_(std::make_unique<ModelRuntime>()),
      audio_(std::make_unique<AudioRuntime>()) {}
FightRuntime::~FightRuntime() = default;

void FightRuntime::EventDispatch(EventDispatchType type) {
    // Listeners are reached by the enumerator's value, so changing the values changes which event
    // is fired.
    Quen::GameGlobal::Fire(static_cast<std::int32_t>(type));
}

}  // namespace Fight
