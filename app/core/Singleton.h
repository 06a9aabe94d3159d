#pragma once

#include "platform/engine/Application.h"

namespace Quen {

// Base of a manager that exists once and ends with the application:
//
//     class Quiz : public Singleton<Quiz> {
//         void Init() override;
//     };
//
// The first call of Instance creates the manager and calls its Init, which may call Instance as well. Main
// thread only.
template <class T>
class Singleton {
public:
    virtual ~Singleton() = default;

    static T& Instance() {
        Engine::Singletons& all = Engine::Application::Current().Singletons();
        if (T* const present = all.Find<T>()) return *present;
        T& made = all.Add<T>();
        static_cast<Singleton&>(made).Init();
        return made;
    }

    // Frees what the manager holds. Only its users call this, never the application.
    virtual void Disposed() {}

protected:
    virtual void Init() {}
};

}  // namespace Quen
