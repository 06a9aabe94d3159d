#include "zone/replica/AbstractBattle.h"

#include <utility>

#include "zone/replica/ZoneSlaveFactory.h"

namespace Varnis::Game3D::Slave::Runtime {

TypeAllocRecorder& AbstractBattle::Alloc() {
    static auto& recorder = *new TypeAllocRecorder("AbstractBattle");
    return recorder;
}

AbstractBattle::AbstractBattle(const Ref<EditorTemplates>& datas, std::string_view className)
    : layer_(ZoneSlaveFactory::Factory().CreateClientZoneLayer(datas, this)), className_(className) {
    Alloc().RecordConstructor(className_);
}

AbstractBattle::~AbstractBattle() {
    // The zone may outlive the battle.
    layer_->LayerClient = nullptr;
    Alloc().RecordDestructor(className_);
}

void AbstractBattle::Disposing() {
    Alloc().RecordDispose(className_);
    tasks_.Clear();
    layer_->Dispose();
}

void AbstractBattle::Update() {
    // Keeps this object, since a task or a listener may drop the last reference to it.
    const auto self = weak_from_this().lock();
    tasks_.ProcessMessages([this](const BattleTask& task) {
        if (!IsDisposed()) task(*this);
    });
    layer_->Update();
}

void AbstractBattle::QueueTask(BattleTask task) {
    if (!IsDisposed()) tasks_.Enqueue(std::move(task));
}

}  // namespace Varnis::Game3D::Slave::Runtime
