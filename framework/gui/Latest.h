#pragma once

namespace Varnis::GUI {

// Base of services of which there is one current object. The object that was made last is the current one as
// long as it exists; without one, Current uses a plain Service. Only for the main thread.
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
