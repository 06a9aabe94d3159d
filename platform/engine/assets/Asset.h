#pragma once

#include <string>
#include <utility>

namespace Engine {

class Fields;

// Data that objects use and share: a mesh, a picture, a clip. Held by std::shared_ptr, so it stays in memory
// for as long as something uses it. Main thread only, except where a class says otherwise.
class Asset {
public:
    virtual ~Asset() = default;
    Asset& operator=(const Asset&) = delete;

    const std::string& Name() const noexcept { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }

    // False once its bundle was unloaded together with its assets. The asset can still be used by those who
    // hold it.
    bool Exists() const noexcept { return exists_; }
    void EndExistence() noexcept { exists_ = false; }

    // Passes all fields that bundles store to `fields`, always in the same order (Fields.h). Bundles read
    // assets on a thread of their own, before any other code knows the asset.
    virtual void Describe(Fields& fields);
    // Throws std::invalid_argument, with the reason, when the fields do not fit together. Called once after
    // reading.
    virtual void Check() const {}

protected:
    Asset() = default;
    // A copy exists, even when the original no longer does.
    Asset(const Asset& other) : name_(other.name_) {}

private:
    std::string name_;
    bool exists_ = true;
};

}  // namespace Engine
