#pragma once

#include "framework/io/Properties.h"
#include "platform/engine/scene/Component.h"

namespace Engine {
struct ComponentKind;
}

namespace Varnis::Engine3D {

// Starts a program by adding one component to its object. The command line names its class as
// "MainClass=NAME"; otherwise the scene does. The application ends with the code -1 when there is no such
// class.
class EngineExeLauncher final : public ::Engine::Component {
public:
    using Component::Component;

    // The arguments "key=value" of the command line; empty until a launcher starts.
    inline static Properties CommandLineArgs;

    std::string MainClass;
    const ::Engine::ComponentKind* MainType = nullptr;  // the class with this name

    void Describe(::Engine::Fields& fields) override;

private:
    void OnStart() override;
    void Launch();
};

}  // namespace Varnis::Engine3D
