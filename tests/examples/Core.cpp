// Declares the names that the examples in the headers of framework/core use.

#include "framework/core/await/Awaiter.h"
#include "framework/core/base/Latest.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Synchronized.h"
#include "framework/core/diag/TypeAllocRecorder.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/pool/CollectionObjectPool.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/pool/StreamPools.h"
#include "framework/core/threading/DrainQueue.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/threading/Stay.h"
#include "framework/core/threading/Task.h"
#include "framework/core/threading/ThreadUpdateable.h"
#include "framework/core/threading/UpdateTaskExecutor.h"
#include "framework/core/time/TimeTaskQueue.h"
#include "framework/core/types/Assembly.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/core/types/FunctionAccess.h"
#include "platform/engine/WebRequest.h"

using namespace Varnis;

namespace {

namespace LatestExample {
using Varnis::Latest;
#include "framework/core/base/Latest.h.example"
}  // namespace LatestExample

Task<> AwaiterExample() {
    using namespace Global::Common::CoroutineAwaiter;
#include "framework/core/await/Awaiter.h.example"
}

void ArrayExample(int width, int height, int x, int y) {
#include "framework/core/collections/ArrayND.h.example"
}

void SynchronizedExample(Synchronized<std::vector<int>>& queue) {
#include "framework/core/collections/Synchronized.h.example"
}

struct BattleUnit {
    static TypeAllocRecorder& Alloc();
};
#include "framework/core/diag/TypeAllocRecorder.h.example"

namespace LazyLoggerExample {
#include "framework/core/log/LazyLogger.h.example"
}

void AllocWrapExample(CollectionPool& pool) {
#include "framework/core/pool/AllocWrap.h.example"
}

void CollectionObjectPoolExample(const ArrayList<Text>& names) {
#include "framework/core/pool/CollectionObjectPool.h.example"
}

void CollectionPoolExample(CollectionPool& pool){
#include "framework/core/pool/CollectionPool.h.example"
}

std::string StreamPoolsExample() {
#include "framework/core/pool/StreamPools.h.example"
}

struct Message {};
void Handle(const Message& message);
void DrainQueueExample(DrainQueue<Message>& queue, CollectionPool& pool) {
#include "framework/core/threading/DrainQueue.h.example"
}

void MonitorExample(Monitor& monitor, std::vector<int>& items) {
#include "framework/core/threading/Monitor.h.example"
}

struct Snaps {
    Task<std::string> GetSnap(int id);
};
Task<> StayExample(Stay& stay, Snaps& module, int id) {
#include "framework/core/threading/Stay.h.example"
}

struct Page {
    std::string Title();
};
Task<Ref<Page>> Download(std::string name);
#include "framework/core/threading/Task.h.example"

struct Server {
    void Update(std::int32_t ms);
};
void ThreadUpdateableExample(Ref<Server> server) {
#include "framework/core/threading/ThreadUpdateable.h.example"
}

struct Scene {
    int CountPlayers();
};
void UpdateTaskExecutorExample(Threading::UpdateTaskExecutor& executor, Scene& scene){
#include "framework/core/threading/UpdateTaskExecutor.h.example"
}

std::span<const TypeFunction> RoomTypes();
std::span<const TypeFunction> ChatTypes();
struct LobbyCodec : AttributeOf<LobbyCodec> {};
#include "framework/core/types/Assembly.h.example"
#include "framework/core/types/AttributeOf.h.example"

struct Unit : Object {
    const TypeInfo& GetType() const override;
    Unit(std::int32_t id, Text name);
    std::int32_t Speed() const;
    void SetSpeed(std::int32_t speed);
    bool IsAlive() const;
    static std::int32_t CountAll();
};
namespace FunctionAccessExample {
#include "framework/core/types/FunctionAccess.h.example"
}

struct Report {
#include "framework/core/types/TypeInfo.h.example"
};

}  // namespace
