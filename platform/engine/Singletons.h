#pragma once

#include <memory>
#include <utility>
#include <vector>

namespace Engine {

// Objects that exist once in an application. They are destroyed when it ends, after all scenes, the last one
// made first. So each application of a test program begins without any. Main thread only.
//
//     World* world = application.Singletons().Find<World>();
//     if (world == nullptr) world = &application.Singletons().Add<World>();
class Singletons {
public:
    Singletons() = default;
    ~Singletons() { Clear(); }
    Singletons(const Singletons&) = delete;
    Singletons& operator=(const Singletons&) = delete;

    // Null before Add. The object is still found while it is being destroyed.
    template <class T>
    static T* Find() noexcept {
        return one<T>;
    }

    // There must be no other T yet.
    template <class T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        auto made = std::make_unique<Owned<T>>(std::forward<Arguments>(arguments)...);
        T& object = made->Object;
        objects_.push_back(std::move(made));
        one<T> = &object;
        return object;
    }

    void Clear() {
        while (!objects_.empty()) {
            const std::unique_ptr<Any> last = std::move(objects_.back());
            objects_.pop_back();
        }
    }

private:
    // Static, since there is one application at a time: finding an object takes no search.
    template <class T>
    static inline T* one = nullptr;

    struct Any {
        virtual ~Any() = default;
    };
    template <class T>
    struct Owned final : Any {
        template <class... Arguments>
        explicit Owned(Arguments&&... arguments) : Object(std::forward<Arguments>(arguments)...) {}
        ~Owned() override = default;

        // Declared before Object, so it clears the pointer after Object was destroyed.
        struct Forget {
            ~Forget() { one<T> = nullptr; }
        } Forgets;
        T Object;
    };

    std::vector<std::unique_ptr<Any>> objects_;
};

}  // namespace Engine
