#include "client/modules/EventModule.h"

using namespace Varnis;

namespace Kavra::Client::Modules {

void EventModule::ClearAllEvent() {
    // A running Fire still holds its handle, so the handle has to be emptied.
    for (const Ref<Handle>& handle : handles_.Values()) handle->Clear();
    handles_.Clear();
}

// The handle is kept, since its last listener may go during the call.

Task<> EventModule::Fire(std::int32_t eventId) {
    const Ref<Handle> handle = handles_.Get(eventId);
    if (handle != nullptr) co_await handle->InvokeAsync();
}

Task<> EventModule::Fire(std::int32_t eventId, Args args) {
    const Ref<Handle> handle = handles_.Get(eventId);
    if (handle != nullptr) co_await handle->InvokeAsync(std::move(args));
}

}  // namespace Kavra::Client::Modules
