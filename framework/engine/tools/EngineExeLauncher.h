#pragma once

#include "framework/io/Properties.h"
#include "platform/engine/scene/Component.h"

namespace Engine {
struct ComponentKind;
}

namespace Varnis::Engine3D {

// Begins a program by adding one component to its object: the one that the command line names by
// "MainClass=NAME", or else the scene. The application ends with the code -1 when there is no such class.
class EngineExeLauncher final : public ::Engine::Component {
public:
    using Component::Component;

    // What stood on the command line as "key=value"; empty until a launcher starts.
    inline static Properties CommandLineArgs;

    std::string MainClass;
    const ::Engine::ComponentKind* MainType = nullptr;  // what it named

    void Describe(::Engine::Fields& fields) override;

private:
    void OnStart() override;
    void Launch();
};

}  // namespace Varnis::Engine3D
