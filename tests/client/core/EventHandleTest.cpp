#include "client/core/EventHandle.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

struct Args {
    virtual ~Args() = default;
};
struct Chat : Args {
    std::string Text = "hi";
};

class Screen : public ListenerOwner {
public:
    Screen(std::string& heard, std::string name) : heard_(heard), name_(std::move(name)) {}

    void OnAny() { heard_ += name_; }
    void OnArgs(const Ref<Args>&) { heard_ += name_ + "1"; }
    void OnChat(const Ref<Chat>& chat) { heard_ += name_ + chat->Text; }
    void Fail(const Ref<Args>&) { throw Exception(name_ + " fails"); }
    Task<> Wait(Ref<Args>) {
        heard_ += name_ + "(";
        co_await Done.GetTask();
        heard_ += name_ + ")";
    }

    TaskCompletionSource<> Done;

private:
    std::string& heard_;
    const std::string name_;
};

class EventHandleTest : public testing::Test {
protected:
    std::string Take() { return std::exchange(heard_, {}); }

    std::string heard_;
    Screen a_{heard_, "a"};
    Screen b_{heard_, "b"};
    EventHandle<Ref<Args>> handle_;
};

TEST_F(EventHandleTest, CallsThoseWhoTakeWhatItBrings) {
    handle_.Add<&Screen::OnAny>(&a_);
    handle_.Add<&Screen::OnArgs>(&b_);
    handle_.Add<&Screen::OnChat>(&a_);
    EXPECT_TRUE(handle_.InvokeAsync().IsCompletedSuccessfully());
    EXPECT_EQ(Take(), "a");
    EXPECT_TRUE(handle_.InvokeAsync(MakeRef<Args>()).IsCompletedSuccessfully());
    EXPECT_EQ(Take(), "b1") << "this is no chat";
    EXPECT_TRUE(handle_.InvokeAsync(MakeRef<Chat>()).IsCompletedSuccessfully());
    EXPECT_EQ(Take(), "b1ahi");
}

TEST_F(EventHandleTest, KnowsItsListenersAgain) {
    for (int i = 0; i < 2; ++i) handle_.Add<&Screen::OnChat>(&a_);
    handle_.Add<&Screen::Wait>(&a_);
    handle_.Add(EventHandle0());
    EXPECT_TRUE(handle_.Contains<&Screen::OnChat>(&a_));
    EXPECT_FALSE(handle_.Contains<&Screen::OnChat>(&b_));
    EXPECT_FALSE(handle_.Contains<&Screen::OnArgs>(&a_));
    handle_.Remove<&Screen::OnArgs>(&a_);
    for (int i = 0; i < 2; ++i) handle_.Remove<&Screen::OnChat>(&a_);
    EXPECT_FALSE(handle_.IsEmpty());
    handle_.Remove<&Screen::Wait>(&a_);
    EXPECT_TRUE(handle_.IsEmpty());
}

TEST_F(EventHandleTest, WaitsForTheLastTaskOnly) {
    handle_.Add<&Screen::Wait>(&a_);
    handle_.Add<&Screen::Wait>(&b_);
    handle_.Add<&Screen::OnArgs>(&a_);
    std::string lost;
    SetTaskFailureHandler([&](const std::exception_ptr&) { lost += "lost"; });
    const Task<> call = handle_.InvokeAsync(MakeRef<Args>());
    EXPECT_EQ(Take(), "a1a(b(") << "tasks begin after all others";
    EXPECT_FALSE(call.IsCompleted());
    b_.Done.TrySetResult();
    EXPECT_TRUE(call.IsCompletedSuccessfully());
    a_.Done.TrySetException(std::make_exception_ptr(Exception("late")));
    EXPECT_EQ(lost, "lost");
    SetTaskFailureHandler(nullptr);
}

TEST_F(EventHandleTest, AFailureEndsTheCallAndIsLogged) {
    RecordedLog::Take();
    handle_.Add<&Screen::OnArgs>(&a_);
    handle_.Add<&Screen::Fail>(&b_);
    handle_.Add<&Screen::OnArgs>(&b_);
    handle_.Add<&Screen::Wait>(&a_);
    EXPECT_TRUE(handle_.InvokeAsync(nullptr).IsCompletedSuccessfully());
    EXPECT_EQ(Take(), "a1");
    handle_.Remove<&Screen::Fail>(&b_);
    a_.Done.TrySetException(std::make_exception_ptr(Exception("the task fails")));
    EXPECT_TRUE(handle_.InvokeAsync(nullptr).IsCompletedSuccessfully());
    EXPECT_EQ(Take(), "a1b1a(");
    const std::vector<std::string> log = RecordedLog::Take();
    ASSERT_EQ(log.size(), 2u);
    EXPECT_TRUE(log[0].starts_with("ERROR GateClientManager - b fails")) << log[0];
    EXPECT_TRUE(log[1].starts_with("ERROR GateClientManager - the task fails")) << log[1];
}

}  // namespace
}  // namespace Kavra::Client
