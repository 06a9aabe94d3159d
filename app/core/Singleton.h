#pragma once

#include "platform/engine/Application.h"

namespace Quen {

// Base of a manager that exists once and ends with the application:
//
//     class Quiz : public Singleton<Quiz> {
//         void Init() override;
//     };
//
// The first Instance makes it and calls its Init, which may ask for Instance too. Main thread only.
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

    // For owners that let go of what it holds before the application ends.
    virtual void Disposed() {}

protected:
    virtual void Init() {}
};

}  // namespace Quen
