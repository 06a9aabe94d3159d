#pragma once

namespace Varnis::GUI {

// Base of services that everybody finds. An application that wants another one makes it: the one that was
// made last counts, as long as it lives. Before that, it is a plain Service. Main thread only.
template <class Service>
class Latest {
public:
    virtual ~Latest() {
        if (latest_ == this) latest_ = nullptr;
    }
    Latest(const Latest&) = delete;
    Latest& operator=(const Latest&) = delete;

    static Service& Current() {
        if (latest_ == nullptr) {
            static Latest* const plain = new Service();
            latest_ = plain;
        }
        return static_cast<Service&>(*latest_);
    }

protected:
    Latest() { latest_ = this; }

private:
    static inline Latest* latest_ = nullptr;
};

}  // namespace Varnis::GUI
