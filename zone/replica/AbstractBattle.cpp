#include "zone/replica/AbstractBattle.h"

#include <utility>

#include "zone/replica/ZoneSlaveFactory.h"

namespace Varnis::Game3D::Slave::Runtime {

TypeAllocRecorder& AbstractBattle::Alloc() {
    static auto& recorder = *new TypeAllocRecorder("AbstractBattle");
    return recorder;
}

AbstractBattle::AbstractBattle(const Ref<EditorTemplates>& datas)
    : layer_(ZoneSlaveFactory::Factory().CreateClientZoneLayer(datas, this)) {
    Alloc().RecordConstructor("AbstractBattle");
}

AbstractBattle::~AbstractBattle() {
    // The zone may outlive the battle.
    layer_->LayerClient = nullptr;
    Alloc().RecordDestructor("AbstractBattle");
}

void AbstractBattle::Disposing() {
    Alloc().RecordDispose("AbstractBattle");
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
