#pragma once

#include <memory>
#include <vector>

namespace Lockstep {

class FrameBase;

// A set of rules that runs once in every tick. It must keep no state of its own: whatever has to last lies in
// the frame, so that a run can go on from a snapshot.
class SystemBase {
public:
    // A system with a parent runs only while the parent is enabled, too.
    explicit SystemBase(const SystemBase* parent = nullptr) noexcept : parent_(parent) {}
    virtual ~SystemBase() = default;
    SystemBase(const SystemBase&) = delete;
    SystemBase& operator=(const SystemBase&) = delete;

    virtual bool StartsEnabled() const { return true; }
    // Called once at the start of a run, for all systems in the order of their list. Rules may call it again.
    virtual void OnInit(FrameBase&) {}
    virtual void Update(FrameBase&) {}
    // Called in place of Update while the system or one of its parents is disabled.
    virtual void Skip(FrameBase&) {}

    // The place in the list, and the bit in the frame that tells whether the system is enabled.
    int Index() const noexcept { return index_; }
    const SystemBase* Parent() const noexcept { return parent_; }

private:
    friend class SystemList;
    const SystemBase* parent_;
    int index_ = -1;
};

// The systems of a run, in the order in which they are updated and hear signals.
class SystemList {
public:
    SystemList() = default;
    explicit SystemList(std::vector<std::unique_ptr<SystemBase>> systems) : systems_(std::move(systems)) {
        for (std::size_t i = 0; i < systems_.size(); ++i) systems_[i]->index_ = static_cast<int>(i);
    }

    int Count() const noexcept { return static_cast<int>(systems_.size()); }
    auto begin() const noexcept { return systems_.begin(); }
    auto end() const noexcept { return systems_.end(); }
    // The first system of that class, or null.
    template <class T>
    T* Find() const noexcept {
        for (const auto& system : systems_)
            if (T* const found = dynamic_cast<T*>(system.get())) return found;
        return nullptr;
    }

private:
    std::vector<std::unique_ptr<SystemBase>> systems_;
};

}  // namespace Lockstep
