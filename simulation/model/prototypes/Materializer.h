#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/numbers/FixedQuaternion.h"
#include "simulation/model/prototypes/PrototypeFields.h"

namespace Simulation {

// Turns fields as designers write them into those of a frame.
class Materializer {
public:
    Materializer(Lockstep::FrameBase& frame, const Lockstep::PrototypeContext& context) noexcept
        : frame_(frame), context_(context) {}

    template <class T>
    void operator()(const T& authored, T& result) const {
        result = authored;
    }
    void operator()(bool authored, Lockstep::Bool32& result) const { result = authored; }
    void operator()(MapEntityId authored, Lockstep::EntityRef& result) const {
        result = context_.Resolve(authored.Value);
    }
    void operator()(const Lockstep::FixedVector3& degrees, Lockstep::FixedQuaternion& result) const {
        result = Lockstep::FixedQuaternion::YawPitchRoll(Radians(degrees.Y), Radians(degrees.X),
                                                         Radians(degrees.Z));
    }
    template <class TPrototype, class T>
    requires requires(const TPrototype& authored, T& result, Lockstep::FrameBase& frame,
                      const Lockstep::PrototypeContext& context) {
        authored.Materialize(frame, result, context);
    }
    void operator()(const TPrototype& authored, T& result) const {
        authored.Materialize(frame_, result, context_);
    }
    template <class TAuthored, class T>
    void operator()(const std::vector<TAuthored>& authored, Lockstep::ListHandle<T>& result) const {
        result = {};
        if (authored.empty()) return;
        result = frame_.Heap().AllocateList<T>(static_cast<int>(authored.size()));
        const Lockstep::FrameList<T> list = frame_.Heap().Resolve(result);
        for (const auto& element : authored) {
            T value{};
            (*this)(element, value);
            list.Add(value);
        }
    }
    // Of entries with the same key the first one counts.
    template <class TAuthoredKey, class TAuthoredValue, class TKey, class TValue>
    void operator()(const std::vector<DictionaryEntry_Prototype<TAuthoredKey, TAuthoredValue>>& authored,
                    Lockstep::DictionaryHandle<TKey, TValue>& result) const {
        result = {};
        if (authored.empty()) return;
        result = frame_.Heap().AllocateDictionary<TKey, TValue>(static_cast<int>(authored.size()));
        const Lockstep::FrameDictionary<TKey, TValue> dictionary = frame_.Heap().Resolve(result);
        for (const auto& entry : authored) {
            TKey key{};
            TValue value{};
            (*this)(entry.Key, key);
            (*this)(entry.Value, value);
            if (!dictionary.Add(key, value))
                context_.Error("the key " + std::to_string(static_cast<std::int64_t>(key)) + " comes twice");
        }
    }

private:
    static constexpr Lockstep::Fixed Radians(Lockstep::Fixed degrees) noexcept {
        return degrees * Lockstep::Fixed::FromRaw(1143);  // pi / 180
    }

    Lockstep::FrameBase& frame_;
    const Lockstep::PrototypeContext& context_;
};

// Gives false unless the entity exists and had no such component.
template <class T, class TPrototype>
bool AddMaterialized(const TPrototype& prototype, Lockstep::FrameBase& frame, Lockstep::EntityRef entity,
                     const Lockstep::PrototypeContext& context) {
    T component{};
    prototype.Materialize(frame, component, context);
    return frame.Set(entity, component) == Lockstep::FrameBase::SetResult::Added;
}

}  // namespace Simulation
