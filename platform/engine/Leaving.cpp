/*
 * Keeps one farewell among the application's singletons, where Leave finds it by its type. The
 * first SetFarewell adds the holder, and later calls only replace the function in it.
 */
#include "platform/engine/Leaving.h"

#include <utility>

#include "platform/engine/Application.h"

namespace Engine {

namespace {

struct Farewell {
    std::function<void()> Say;
};

}  // namespace

void Leave() {
    if (const Farewell* const farewell = Singletons::Find<Farewell>())
        farewell->Say();
    else
        Application::Current().Quit();
}

void SetFarewell(std::function<void()> farewell) {
    Farewell* said = Singletons::Find<Farewell>();
    if (said == nullptr) said = &Application::Current().Singletons().Add<Farewell>();
    said->Say = std::move(farewell);
}

}  // namespace Engine
