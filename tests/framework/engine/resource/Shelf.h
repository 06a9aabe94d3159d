#pragma once

#include <atomic>
#include <condition_variable>
#include <cstddef>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "framework/core/stream/IncomingStream.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/engine/resource/bundles/ABSystemImpl.h"
#include "platform/engine/assets/Manifest.h"
#include "platform/engine/bundles/BundleWriter.h"

namespace Code::System {

// An asset of which one can tell how many there are. It comes as "parcel".
class Parcel final : public Engine::Asset {
public:
    Parcel() { ++Count; }
    ~Parcel() override { --Count; }

    void Describe(Engine::Fields&) override {}

    inline static std::atomic<int> Count = 0;
};

// Stands in the place of all files: bundles in memory, each with a Parcel of the name "parcel". Those that
// are loaded in the background can be held back.
class Shelf {
public:
    Shelf() {
        // A thread of the test before may still have something to let go.
        while (Parcel::Count > 0) std::this_thread::yield();
        const Engine::AssetKind kinds[] = {Engine::AssetKind::Of<Parcel>("Parcel")};
        Kinds().Add(kinds);
        Varnis::Engine3D::Impl::EngineDriver::SetEngineDriver(Varnis::MakeRef<Driver>(files_));
        AB::ABSystemImpl::RootPath = "shelf:";
    }
    ~Shelf() { Hold(""); }

    // Puts a bundle at "/res/NAME". Each one that it uses is a name as well.
    void Put(const std::string& name, const std::vector<std::string>& uses = {}) {
        Put(name, std::make_shared<Parcel>(), "parcel");
        Enter(name, uses);
    }
    void Put(const std::string& name, const std::shared_ptr<Engine::Asset>& asset,
             const std::string& assetName) {
        asset->SetName(assetName);
        Engine::BundleWriter writer(name, Kinds());
        writer.Add(asset);
        PutBytes(writer);
    }
    // One of the test's own making.
    void Put(const Engine::BundleWriter& writer) {
        PutBytes(writer);
        Enter(writer.Name(), writer.Dependencies());
    }
    // From now on the system knows what the bundles that are there now use.
    void PutManifest() {
        Put("manifest", manifest_, "manifest");
        AB::ABSystemImpl::Inst().SetManifestBundleName("/res/manifest", "manifest");
    }
    void Cut(const std::string& name) {
        const std::scoped_lock lock(files_->Mutex);
        std::vector<std::byte>& bytes = files_->Bytes["shelf:/res/" + name];
        bytes.resize(bytes.size() / 2);
    }

    // From now on the bundle of that name cannot be read in the background, and no other one is held.
    void Hold(const std::string& name) {
        const std::scoped_lock lock(files_->Mutex);
        files_->Held = "shelf:/res/" + name;
        files_->Changed.notify_all();
    }

    // Whether somebody still reads a bundle.
    bool IsReading() const { return files_->Readers > 0; }
    // The names of those whose reading has begun since somebody last asked.
    std::string Read() {
        const std::scoped_lock lock(files_->Mutex);
        return std::exchange(files_->Read, "");
    }

private:
    void PutBytes(const Engine::BundleWriter& writer) {
        const std::scoped_lock lock(files_->Mutex);
        files_->Bytes["shelf:/res/" + writer.Name()] = writer.Finish();
    }
    void Enter(const std::string& name, const std::vector<std::string>& uses) {
        manifest_->Entries.push_back({name, uses});
        std::ranges::sort(manifest_->Entries, {}, &Engine::Manifest::Entry::Bundle);
    }

    struct Files {
        std::mutex Mutex;
        std::condition_variable Changed;
        std::map<std::string, std::vector<std::byte>, std::less<>> Bytes;
        std::string Held;
        std::string Read;
        std::atomic<int> Readers = 0;
    };

    class Reader final : public Varnis::IO::IncomingStream {
    public:
        Reader(std::shared_ptr<Files> files, std::string path)
            : files_(std::move(files)), path_(std::move(path)), bytes_(files_->Bytes[path_]) {
            ++files_->Readers;
        }
        ~Reader() override { --files_->Readers; }

        std::size_t Read(std::span<std::uint8_t> buffer) override {
            if (!std::exchange(hasBegun_, true)) Begin();
            return bytes_.Read(std::as_writable_bytes(buffer));
        }

    private:
        void Disposing() override {}

        void Begin() {
            std::unique_lock lock(files_->Mutex);
            if (std::this_thread::get_id() != opener_)
                files_->Changed.wait(lock, [&] { return files_->Held != path_; });
            files_->Read += path_.substr(path_.rfind('/') + 1) + " ";
        }

        const std::shared_ptr<Files> files_;
        const std::string path_;
        const std::thread::id opener_ = std::this_thread::get_id();
        Engine::ByteSource bytes_;
        bool hasBegun_ = false;
    };

    class Driver final : public Varnis::Engine3D::Impl::EngineDriver {
    public:
        explicit Driver(std::shared_ptr<Files> files) : files_(std::move(files)) {}

        Varnis::Ref<Varnis::IO::Stream> OpenStream(std::string_view path) override {
            const std::scoped_lock lock(files_->Mutex);
            if (!files_->Bytes.contains(path)) return nullptr;
            return Varnis::MakeRef<Reader>(files_, std::string(path));
        }

    private:
        const std::shared_ptr<Files> files_;
    };

    static Engine::AssetKinds& Kinds() { return Engine::Application::Current().Bundles().Kinds(); }

    const std::shared_ptr<Files> files_ = std::make_shared<Files>();
    const std::shared_ptr<Engine::Manifest> manifest_ = std::make_shared<Engine::Manifest>();
};

}  // namespace Code::System
