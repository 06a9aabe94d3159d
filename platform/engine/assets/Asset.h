#pragma once

#include <string>
#include <utility>

namespace Engine {

class Fields;

// Something that objects use and share: a mesh, a picture, a clip. Held by std::shared_ptr, so it stays in
// memory for as long as somebody uses it. Main thread only, except where a class says otherwise.
class Asset {
public:
    virtual ~Asset() = default;
    Asset& operator=(const Asset&) = delete;

    const std::string& Name() const noexcept { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }

    // False once its bundle was unloaded together with all that came from it. Who uses it may go on.
    bool Exists() const noexcept { return exists_; }
    void EndExistence() noexcept { exists_ = false; }

    // Tells all fields that bundles keep, always in the same order (Fields.h). Bundles read on a thread of
    // their own; nobody else knows the asset by then.
    virtual void Describe(Fields& fields);
    // std::invalid_argument, with the reason, when the fields do not make a whole. Bundles ask once.
    virtual void Check() const {}

protected:
    Asset() = default;
    // A copy stands for itself.
    Asset(const Asset& other) : name_(other.name_) {}

private:
    std::string name_;
    bool exists_ = true;
};

}  // namespace Engine
