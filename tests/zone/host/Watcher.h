#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "zone/data/ZoneDataFactory.h"
#include "zone/host/Zone.h"
#include "zone/messages/BattleCodec.h"
#include "zone/messages/ZoneNotifies.schema.h"
#include "zone/replica/ZoneSlaveFactory.h"
#include "zone/replica/player/LayerPlayer.h"

namespace Varnis::Game3D::Host {

using Orbel::Data::BattleCodec;
using Orbel::Data::ZoneDataFactory;
using Orbel::Data::ZoneEditor::EditorTemplates;
using Slave::Layer::LayerPlayer;
using Slave::Layer::LayerUnit;
using Slave::Layer::LayerZone;

inline Ref<EditorTemplates> LoadZones() {
    Voxel::Data::VoxelWorldManager::Instance();
    Slave::ZoneSlaveFactory::GameEditorRoot = "build/art";
    auto root = ZoneDataFactory::Factory().CreateEditorTemplates("data/GameEditor/data", true);
    root->LoadAllTemplates();
    return root;
}

// A player who sees the zone of a host through the bytes of its messages, which need `delay` frames each way.
// After each batch, what the player knows is compared with what the host has told.
class Watcher : public Slave::Layer::ILayerZoneListener {
public:
    Watcher(const Ref<EditorTemplates>& root, std::string name, std::uint8_t force, int delay = 0)
        : Name(std::move(name)), Delay(delay), force_(force), root_(root), codec_(root->Templates(), true) {}

    const std::string Name;
    // The delay in frames of messages that are sent from now on. They never overtake earlier ones.
    int Delay;
    Ref<LayerZone> Sees;
    // The first difference, if any.
    std::string Fault;
    int Compared = 0;
    std::vector<std::string> Heard;  // the types of all messages

    LayerPlayer& Me() const { return *Sees->Actor(); }

    void Enter(Zone& zone, Zone::Visitor luggage = {}) {
        zone_ = &zone;
        told_.clear();
        news_.clear();
        wishes_.clear();
        Sees = Slave::ZoneSlaveFactory::Factory().CreateClientZoneLayer(root_, this);
        Sees->MessageReceived.Add([this](LayerZone& sees, const Ref<Object>& message) {
            Heard.emplace_back(message->GetType().Name());
            if (message.As<Messages::SyncPosEvent>() != nullptr) Compare(sees);
        });
        luggage.Uuid = Name;
        luggage.Name = Name;
        luggage.Force = force_;
        zone.Enter(std::move(luggage), [this](const Ref<Messages::PackNotify>& pack) {
            news_.push_back({step_ + Delay, Encode(pack)});
        });
    }

    // Has to be called after each step of the zone.
    void Remember() { told_.emplace_back(zone_->Time(), zone_->State(Name)); }

    void Frame(int intervalMS) {
        ++step_;
        for (; !news_.empty() && news_.front().Due < step_; news_.pop_front())
            Sees->ProcessMessage(Decode(news_.front().Bytes));
        Sees->BeginUpdate(intervalMS);
        Sees->Update();
        for (; !wishes_.empty() && wishes_.front().Due < step_; wishes_.pop_front())
            zone_->Act(Name, *Decode(wishes_.front().Bytes).Cast<Messages::BattleAction>());
    }

    void SendAction(const Ref<Messages::BattleAction>& action) override {
        wishes_.push_back({step_ + Delay, Encode(action)});
    }

private:
    struct Letter {
        int Due;
        std::vector<std::uint8_t> Bytes;
    };

    std::vector<std::uint8_t> Encode(const Ref<Object>& message) {
        std::vector<std::uint8_t> bytes;
        codec_.doEncode(message, bytes);
        return bytes;
    }
    Ref<Object> Decode(const std::vector<std::uint8_t>& bytes) {
        Ref<Object> message;
        codec_.doDecode(bytes, message);
        return message;
    }

    void Compare(const LayerZone& sees) {
        while (!told_.empty() && told_.front().first < sees.ServerTimeMS()) told_.pop_front();
        ASSERT_FALSE(told_.empty());
        ++Compared;
        if (Fault.empty())
            if (auto difference = ZoneState::Difference(told_.front().second, StateOf(sees));
                !difference.empty())
                Fault = "at " + std::to_string(sees.ServerTimeMS()) + ":\n" + difference;
    }

    const std::uint8_t force_;
    const Ref<EditorTemplates> root_;
    BattleCodec codec_;
    Zone* zone_ = nullptr;
    int step_ = 0;
    std::deque<std::pair<std::int64_t, ZoneState>> told_;
    std::deque<Letter> news_;
    std::deque<Letter> wishes_;
};

}  // namespace Varnis::Game3D::Host
