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
//
// A manager that most files use has its Make in its own source (extern template), so that it is compiled
// once.
template <class T>
class Singleton {
public:
    virtual ~Singleton() = default;

    static T& Instance() {
        T* const present = Engine::Singletons::Find<T>();
        return present ? *present : Make();
    }

    // Frees what the manager holds. Only its users call this, never the application.
    virtual void Disposed() {}

protected:
    virtual void Init() {}

private:
    static T& Make();
};

template <class T>
T& Singleton<T>::Make() {
    T& made = Engine::Application::Current().Singletons().template Add<T>();
    static_cast<Singleton&>(made).Init();
    return made;
}

}  // namespace Quen
