/*
 * Lets a channel host and the layout of a client talk within one process. Entering and watching
 * are separate: AddChannelAgent puts an object into the room and gives its client an actor, while
 * AddObserver makes a client see the objects. What an actor queues goes to the room when the
 * window is updated; the counter there adds it up and queues its new sum, and the update of the
 * room sends that to the observers. The tests compare the objects in the window and the order of
 * events, and look at the log for complaints.
 */
#include <gtest/gtest.h>
#include <map>
#include <vector>

#include "protocol/messages/gate/GateRecords.schema.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "zone/channel/ChannelHost.h"
#include "zone/channel/ChannelLayout.h"

namespace Varnis::Meta::Channel {
namespace {

using namespace Data;
using Gate::Data::ObjectSyncState;

// The connection of a client in the same process. Every message arrives at once.
class Way : public Slave::IClientAdapter, public Host::ISession {
public:
    using IClientAdapter::Listen;
    // Keeps one listener for each type, found by the address of its type information. A second one
    // for the same type replaces the first.
    void Listen(const TypeInfo& type, std::function<void(const Ref<Object>&)> action, bool) override {
        listeners_[&type] = std::move(action);
    }
    // The host handles the message before this call returns, so its effects are there at once,
    // even in the middle of an update.
    void Send(const Ref<Protocol::Notify>& msg) override { HandleC2S(msg); }
    void SendRequest(const Ref<Protocol::Request>&,
                     std::function<void(const Ref<Protocol::Response>&)> callback) override {
        // Nobody answers requests here. The callback gets null at once, so that the caller does
        // not wait.
        callback(nullptr);
    }

    void PostS2C(const Ref<Object>& msg) override {
        // Notes the type even if nobody listens. The sizeof counts the zero at the end of the
        // text, which makes up for the dot after the namespace, so
        // "Varnis.Meta.Channel.Data.ObjectLeaveS2C" leaves "ObjectLeaveS2C".
        Types += std::string(msg->GetType().FullName()).substr(sizeof "Varnis.Meta.Channel.Data") + " ";
        // Looks for exactly this type; a listener for a base type would not be found.
        if (const auto found = listeners_.find(&msg->GetType()); found != listeners_.end())
            found->second(msg);
    }

    // The types of the messages from the host.
    std::string Types;
    // Empties the list too, so that the next look sees only what came after this one.
    std::string TakeTypes() { return std::exchange(Types, ""); }

private:
    std::map<const TypeInfo*, std::function<void(const Ref<Object>&)>> listeners_;
};

// Carries a plain number as the state of an object, so that the tests can use a real message in
// both directions. NumberOf takes it out again.
Ref<ObjectSyncState> StateOf(std::uint32_t object, std::int32_t state) {
    auto sync = MakeRef<ObjectSyncState>();
    sync->objectID = object;
    sync->SetState(state);
    return sync;
}
std::int32_t NumberOf(const ObjectSyncState& sync) {
    // TrySync fills all of these, but only the state matters here.
    Geometry::Vector3 position;
    float direction = 0, speed = 0;
    std::int32_t state = 0;
    Text action;
    sync.TrySync(position, direction, speed, state, action);
    return state;
}

// An object that adds up the numbers that its client posts.
class Counter : public Host::ChannelAgent {
public:
    using ChannelAgent::ChannelAgent;
    std::int32_t Sum = 0;
    std::int32_t Posts = 0;

    // What a client is told about the object when it first sees it: the sum so far, not zero.
    Ref<IObjectMessage> GetObjectStateS2C() override { return StateOf(ObjectID, Sum); }

protected:
    // Sends the whole sum and not the number that was added. From 100 on the counter removes
    // itself while its own post is being handled, so the channel has to bear losing an agent in
    // the middle of a message.
    void HandleChannelC2S(const Ref<IChannelC2S>& update) override {
        ++Posts;
        Sum += NumberOf(*update.Cast<ObjectSyncState>());
        Channel()->QueueChannelMessage(StateOf(ObjectID, Sum));
        if (Sum >= 100) Channel()->RemoveChannelAgent(UUID);
    }
};
class Room : public Host::ChannelNode {
public:
    explicit Room(std::int32_t id) : ChannelNode(MakeRef<ChannelInfo>(), id) {}

protected:
    Ref<Host::ChannelAgent> CreateWorldAgent(const Host::AddChannelAgent& add) override {
        // All objects of the room are counters, which the casts in the tests rely on.
        return MakeRef<Counter>(add.uuid, *this);
    }
};

// Keeps the number of an object, and refuses the number 66.
class Shown : public Slave::ChannelAgent {
public:
    using ChannelAgent::ChannelAgent;
    // Stays -1 until a state has arrived, so a window that shows -1 was told of the object but not
    // of its number.
    std::int32_t Number = -1;

protected:
    bool HandleObjectMessage(const Ref<IObjectMessage>& msg) override {
        Number = NumberOf(*msg.Cast<ObjectSyncState>());
        // False says that the message was not handled, which the layout logs. The number is kept
        // even then.
        return Number != 66;
    }
};
class Window : public Slave::ChannelLayout {
public:
    using ChannelLayout::ChannelLayout;
    // All objects, channel by channel.
    std::string ToString() const {
        // Gives for each object its channel, its number there, its name and its sum, as in "7:1
        // ann=0; ".
        std::string text;
        ForEachWorldObject([&](const Ref<Slave::ChannelAgent>& agent) {
            text += std::to_string(agent->Channel()->ChannelID) + ":" + std::to_string(agent->ObjectID()) +
                    " " + agent->UUID.Str() + "=" + std::to_string(agent.Cast<Shown>()->Number) + "; ";
        });
        return text;
    }
    int Updates = 0;

protected:
    void handle_ChannelUpdate(Slave::ChannelNode& channel, const Ref<Object>& notify) override {
        // Counts first and then lets the layout do its work, so messages that the layout refuses
        // are counted too.
        ++Updates;
        ChannelLayout::handle_ChannelUpdate(channel, notify);
    }
    Ref<Slave::ChannelAgent> CreateChannelObject(Slave::ChannelNode&, const ObjectEnterS2C& enter) override {
        return MakeRef<Shown>(enter.uuid);
    }
};

class ChannelTest : public testing::Test {
protected:
    // Clears what earlier tests have logged, since the tests compare the whole log.
    ChannelTest() { RecordedLog::Take(); }
    void Tick() {
        // The client goes first. Its posts reach the room before the room sends, so one tick takes
        // a number there and the sum back.
        window_->MainUpdate(50);
        room_->MainUpdate(50);
    }

    // The window is built on this connection, so the connection has to be declared before it.
    const Ref<Way> ann_ = MakeRef<Way>();
    const Ref<Window> window_ = MakeRef<Window>(*ann_);
    const Ref<Room> room_ = MakeRef<Room>(7);
};

TEST_F(ChannelTest, AClientSeesWhatIsInTheChannel) {
    std::string events;
    window_->OnObjectEnter.Add([&](const auto& agent) { events += "+" + agent->UUID.Str() + " "; });
    window_->OnObjectLeave.Add([&](const auto& agent) { events += "-" + agent->UUID.Str() + " "; });
    room_->AddChannelAgent({{"ann", ann_}});
    // The actor is there as soon as its agent is in the room. It has no agent to show until the
    // client watches.
    const Ref<Slave::ChannelActor> actor = window_->GetActor("ann");
    EXPECT_EQ(actor->Agent(), nullptr) << "nobody watches yet";

    room_->AddChannelAgent({{"tree"}});
    // The new observer gets the objects that are already there at once, without a tick.
    room_->AddObserver({{"ann", ann_}});
    EXPECT_EQ(window_->ToString(), "7:1 ann=0; 7:2 tree=0; ");
    EXPECT_EQ(actor->Agent(), window_->GetAgent("ann"));
    ann_->TakeTypes();
    Tick();
    EXPECT_EQ(ann_->TakeTypes(), "") << "it knows all that";

    // In each direction, all posts of a tick are sent in one message.
    actor->QueueClientC2S(StateOf(0, 3));
    actor->QueueClientC2S(StateOf(0, 4));
    Tick();
    EXPECT_EQ(ann_->TakeTypes(), "ChannelPostObserverS2C ");
    room_->AddChannelAgent({{"wolf"}});
    room_->RemoveChannelAgent("tree");
    // Removing somebody who has already gone gives null and does no harm.
    EXPECT_EQ(room_->RemoveChannelAgent("tree"), nullptr);
    Tick();
    // The wolf is number 3: the number of the tree, which has left, is not given out again.
    EXPECT_EQ(window_->ToString(), "7:1 ann=7; 7:3 wolf=0; ");

    // A post may remove its own actor. Later posts of the same message are then ignored.
    for (const int number : {100, 1}) actor->QueueClientC2S(StateOf(0, number));
    Tick();
    EXPECT_EQ(window_->ToString(), "7:3 wolf=0; ");
    EXPECT_EQ(window_->GetActor("ann"), nullptr);
    // The same holds for the posts with which an actor enters.
    auto first = MakeRef<ClientPostChannelC2S>();
    first->messages = MakeRef<ArrayList<Ref<IChannelC2S>>>();
    first->messages->Add(StateOf(0, 100));
    // The post is handled while the actor enters, and its 100 removes him again before the call
    // returns.
    room_->AddChannelAgent({{"ann", ann_}, first});
    EXPECT_EQ(window_->GetActor("ann"), nullptr);
    Tick();
    // Posts of an actor that leaves in the middle of a tick are not sent.
    room_->AddChannelAgent({{"ann", ann_}});
    const auto again = window_->GetActor("ann");
    again->QueueClientC2S(StateOf(0, 1));
    // Update is raised before the queued posts are sent, so this removes the actor while his post
    // is still waiting.
    again->Update.Add([&](auto&, auto) { room_->RemoveChannelAgent("ann"); });
    Tick();
    // Who stops watching loses all objects, so the wolf leaves the window although it is still in
    // the room.
    room_->RemoveWorldObserver("ann");
    EXPECT_EQ(window_->ToString(), "");
    EXPECT_EQ(events, "+ann +tree +wolf -tree -ann +ann -ann +ann -ann -wolf ");
    // Posts that come too late are normal and must not be logged.
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{});
}

TEST_F(ChannelTest, EachPostIsHandledOnce) {
    const auto agent = room_->AddChannelAgent({{"ann", ann_}}).Cast<Counter>();
    // The same client enters again over the same connection. That must not attach a second
    // handler, or the post below would count twice.
    room_->AddChannelAgent({{"ann", ann_}});
    const auto post = [](Way& way) {
        auto post = MakeRef<ClientPostChannelC2S>();
        post->messages = MakeRef<ArrayList<Ref<IChannelC2S>>>();
        post->messages->Add(StateOf(0, 1));
        // Goes straight to the host without an actor, so that the test decides which connection a
        // post comes from.
        way.HandleC2S(post);
    };
    post(*ann_);
    EXPECT_EQ(agent->Posts, 1);

    const auto later = MakeRef<Way>();
    // The new connection takes the place of the old one, while the agent stays the same.
    room_->AddChannelAgent({{"ann", later}});
    post(*ann_);
    EXPECT_EQ(agent->Posts, 1) << "from a session that is not his any more";
    post(*later);
    EXPECT_EQ(agent->Posts, 2);
    room_->RemoveChannelAgent("ann");
    post(*later);
    EXPECT_EQ(agent->Posts, 2);
}

TEST_F(ChannelTest, WhoComesAgainAtOnceIsSeen) {
    // Updates only the room, since the client posts nothing here. The actor must hold the very
    // object that the window has, and that object must still be in a channel; an agent left over
    // from the first visit would fail one of these.
    const auto isHere = [&](const std::string& channels) {
        room_->MainUpdate(50);
        EXPECT_EQ(window_->ToString(), channels);
        const auto actor = window_->GetActor("ann");
        return actor != nullptr && actor->Agent() != nullptr && actor->Agent() == window_->GetAgent("ann") &&
               actor->Agent()->Channel() != nullptr;
    };
    room_->AddChannelAgent({{"ann", ann_}});
    room_->AddObserver({{"ann", ann_}});
    {
        // Brings the actor back while his exit is still being reported. The subscription ends with
        // the block, so that later exits are real ones.
        const auto again = room_->OnObjectLeave.Subscribe([&](const auto& agent) {
            room_->AddChannelAgent({{agent->UUID, ann_}});
        });
        room_->RemoveChannelAgent("ann");
    }
    // He has a new number, so the client must take him for a new object and not drop him with the
    // old one.
    EXPECT_TRUE(isHere("7:2 ann=0; "));

    // The actor enters another channel, which reports this before the first one reports the exit.
    const auto other = MakeRef<Room>(8);
    other->AddObserver({{"ann", ann_}});
    other->AddChannelAgent({{"ann", ann_}});
    // The first room has not told its exit yet when the second one reports his arrival. The late
    // exit must not take away the object in channel 8.
    room_->RemoveChannelAgent("ann");
    other->MainUpdate(50);
    EXPECT_TRUE(isHere("8:1 ann=0; "));
    // The actor is in both channels for a while.
    room_->AddChannelAgent({{"ann", ann_}});
    EXPECT_TRUE(isHere("7:3 ann=0; 8:1 ann=0; "));
    // One exit removes one of the two objects; the name must then lead to the other.
    room_->RemoveChannelAgent("ann");
    room_->MainUpdate(50);
    EXPECT_EQ(window_->GetAgent("ann")->Channel()->ChannelID, 8);
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{});
}

TEST_F(ChannelTest, EverybodyGetsTheStateOfANewcomer) {
    const auto bob = MakeRef<Way>();
    const auto sees = MakeRef<Window>(*bob);
    room_->AddObserver({{"ann", ann_}});
    // Changes the newcomer and adds an observer while the entry is being reported. Both clients
    // must get the sum 5, and bob must not be told of the tree twice, which would be logged.
    const auto counts = room_->OnObjectEnter.Subscribe([&](const auto& agent, const auto&) {
        agent.template Cast<Counter>()->Sum = 5;
        room_->AddObserver({{"bob", bob}});
    });
    room_->AddChannelAgent({{"tree"}});
    Tick();
    EXPECT_EQ(window_->ToString(), "7:1 tree=5; ");
    EXPECT_EQ(sees->ToString(), "7:1 tree=5; ");
    EXPECT_EQ(RecordedLog::Take(), std::vector<std::string>{});
}

// Wrong messages of a host are logged, and do not affect others.
TEST_F(ChannelTest, WhatNamesNobodyIsLeftOut) {
    // Ann is object 1, to which the messages below refer. There is no object 9.
    room_->AddChannelAgent({{"ann"}});
    room_->AddObserver({{"ann", ann_}});

    room_->QueueChannelMessage(StateOf(9, 1));
    // The object exists but refuses this number, which is logged in another way than an unknown
    // object.
    room_->QueueChannelMessage(StateOf(1, 66));
    room_->QueueChannelMessage(nullptr);
    auto leave = MakeRef<ObjectLeaveS2C>();
    leave->objectID = 9;
    room_->QueueChannelMessage(leave);
    auto twin = MakeRef<ObjectEnterS2C>();
    twin->uuid = "twin";
    // The number is already taken by ann, so the twin must not replace her.
    twin->objectID = 1;
    room_->QueueChannelMessage(twin);
    // A correct message after the wrong ones: it must still arrive, and in the same tick.
    room_->QueueChannelMessage(StateOf(1, 5));
    Tick();
    EXPECT_EQ(window_->ToString(), "7:1 ann=5; ");
    EXPECT_EQ(window_->Updates, 6) << "each goes through the layout";
    // Goes directly to the connection, because the room would send under its own number, 7.
    auto nowhere = MakeRef<ChannelPostObserverS2C>();
    nowhere->channelID = 5;
    ann_->PostS2C(nowhere);

    const std::vector<std::string> log = RecordedLog::Take();
    // In the order of the messages. Only the one with the 5 is missing, as it was handled.
    const std::vector<std::string> begins = {
        "Can Not Find Object:9 Handler Type:Gate.Data.ObjectSyncState Message:",
        "No Handler Object Mesage :",
        "No Handler Mesage :",
        "Can Not Find Object:9 Handler Type:Varnis.Meta.Channel.Data.ObjectLeaveS2C Message:",
        "Can Not Add Object: twin",
        "Can Not Find Channel:5"};
    // The loop uses one index for both lists, so they must be of the same length.
    ASSERT_EQ(log.size(), begins.size());
    for (std::size_t i = 0; i < log.size(); ++i)
        EXPECT_TRUE(log[i].starts_with("WARNNING Window - " + begins[i])) << log[i];

    EXPECT_THROW(room_->AddObserver({{"ann", ann_}}), Exception) << "it watches already";
    room_->RemoveWorldObserver("ann");
    EXPECT_EQ(window_->ToString(), "");
}

}  // namespace
}  // namespace Varnis::Meta::Channel
