#pragma once

#include <vector>

namespace Varnis {

// Finds the newest object of a class that is still alive. After a constructor that failed, the object before
// it is found again.
//
//     class Manager {
//     public:
//         static Manager* Instance() { return Latest<Manager>::Get(); }
//     private:
//         const Latest<Manager> latest_{this};
//     };
//
// Main thread only.
template <class T>
class Latest {
public:
    explicit Latest(T* object) : object_(object) { All().push_back(object); }
    ~Latest() { std::erase(All(), object_); }
    Latest(const Latest&) = delete;
    Latest& operator=(const Latest&) = delete;

    // Null when no object is alive.
    static T* Get() { return All().empty() ? nullptr : All().back(); }

private:
    static std::vector<T*>& All() {
        static auto& all = *new std::vector<T*>();
        return all;
    }

    T* const object_;
};

}  // namespace Varnis
