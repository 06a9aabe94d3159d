#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/io/messages/SimpleExternalizableCodec.h"
#include "framework/net/sockets/INetSession.h"
#include "tests/framework/net/sockets/Note.schema.h"

namespace Samples::Talk {

using Varnis::MakeRef;
using Varnis::Object;
using Varnis::Ref;

inline Ref<Varnis::Protocol::INetPackageCodec> Codec() {
    auto types = MakeRef<Varnis::IO::MessageFactoryGenerator>();
    types->RegistExternalizable(0x301, Varnis::TypeOf<Note>());
    types->RegistExternalizable(0x302, Varnis::TypeOf<OtherNote>());
    return MakeRef<Varnis::Protocol::SimpleExternalizableCodec>(types);
}

template <class T = Note>
Ref<T> Say(std::string text, int id = 0) {
    auto note = MakeRef<T>();
    note->text = std::move(text);
    note->id = id;
    return note;
}

// Lines that any thread may write, in their order.
class Diary {
public:
    void Write(std::string line) {
        const std::scoped_lock lock(lock_);
        lines_.push_back(std::move(line));
        changed_.notify_all();
    }
    // Waits until there are `count` lines, 20 seconds at most, and takes all that are there.
    std::vector<std::string> Take(std::size_t count) {
        std::unique_lock lock(lock_);
        changed_.wait_for(lock, std::chrono::seconds(20), [&] { return lines_.size() >= count; });
        return std::exchange(lines_, {});
    }
    // Waits until `line` is there, 20 seconds at most, and takes all lines up to it.
    std::vector<std::string> TakeUntil(const std::string& line) {
        std::unique_lock lock(lock_);
        const auto find = [&] { return std::ranges::find(lines_, line); };
        changed_.wait_for(lock, std::chrono::seconds(20), [&] { return find() != lines_.end(); });
        const auto end = find() != lines_.end() ? find() + 1 : lines_.end();
        std::vector<std::string> taken(lines_.begin(), end);
        lines_.erase(lines_.begin(), end);
        return taken;
    }

private:
    std::mutex lock_;
    std::condition_variable changed_;
    std::vector<std::string> lines_;
};

// Writes down all events of a session, and runs an action of the test after each.
class Writer : public Varnis::Net::INetSessionListener {
public:
    using Action = std::function<void(Varnis::Net::INetSession& session, const std::string& line)>;

    Diary Heard;
    // An asynchronous session may still report an event after it was closed, so `then` must own what it uses.
    void Do(Action then) {
        const std::scoped_lock lock(lock_);
        then_ = std::move(then);
    }

    void sessionOpened(Varnis::Net::INetSession& session) override { Note(session, "opened"); }
    void sessionClosed(Varnis::Net::INetSession& session) override { Note(session, "closed"); }
    void messageReceived(Varnis::Net::INetSession& session, const Ref<Object>& data) override {
        Note(session, "received " + data.Cast<Talk::Note>()->text.Str());
    }
    void messageSent(Varnis::Net::INetSession& session, const Ref<Object>& data) override {
        Note(session, "sent " + data.Cast<Talk::Note>()->text.Str());
    }
    void onError(Varnis::Net::INetSession& session, const std::exception_ptr& err) override {
        Note(session, std::string("error ") + Varnis::ExceptionExt::ErrorOf(err).what());
    }

private:
    void Note(Varnis::Net::INetSession& session, const std::string& line) {
        const Action then = [&] {
            const std::scoped_lock lock(lock_);
            return then_;
        }();
        Heard.Write(line);
        if (then) then(session, line);
    }

    std::mutex lock_;
    Action then_;
};

}  // namespace Samples::Talk
