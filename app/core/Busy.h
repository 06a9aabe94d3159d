#pragma once

namespace Quen {

// Marks that a step of the player is at work, until it ends, even by an error. The flag has to outlive it:
//
//     const auto alive = shared_from_this();
//     const Busy busy(isBusy_);
class Busy {
public:
    explicit Busy(bool& flag) : flag_(flag) { flag_ = true; }
    ~Busy() { flag_ = false; }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    bool& flag_;
};

}  // namespace Quen
