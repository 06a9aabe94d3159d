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

// An asset that counts its living objects.
class Parcel final : public Engine::Asset {
public:
    Parcel() { ++Count; }
    ~Parcel() override { --Count; }

    void Describe(Engine::Fields&) override {}

    inline static std::atomic<int> Count = 0;
};

// Takes the place of all files: it keeps bundles in memory, each with a Parcel called "parcel". It can delay
// the loading of one bundle in the background.
class Shelf {
public:
    Shelf() {
        // A thread of the test before may still hold a parcel.
        while (Parcel::Count > 0) std::this_thread::yield();
        const Engine::AssetKind kinds[] = {Engine::AssetKind::Of<Parcel>("Parcel")};
        Kinds().Add(kinds);
        Varnis::Engine3D::Impl::EngineDriver::SetEngineDriver(Varnis::MakeRef<Driver>(files_));
        AB::ABSystemImpl::RootPath = "shelf:";
    }
    ~Shelf() { Hold(""); }

    // Puts a bundle at "/res/NAME". `uses` names the bundles that it depends on.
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
    // Puts a bundle that the test has written itself.
    void Put(const Engine::BundleWriter& writer) {
        PutBytes(writer);
        Enter(writer.Name(), writer.Dependencies());
    }
    // Tells the resource system which bundles there are so far, and what they depend on.
    void PutManifest() {
        Put("manifest", manifest_, "manifest");
        AB::ABSystemImpl::Inst().SetManifestBundleName("/res/manifest", "manifest");
    }
    void Cut(const std::string& name) {
        const std::scoped_lock lock(files_->Mutex);
        std::vector<std::byte>& bytes = files_->Bytes["shelf:/res/" + name];
        bytes.resize(bytes.size() / 2);
    }

    // Delays the background loading of this bundle until Hold names another one. "" delays none.
    void Hold(const std::string& name) {
        const std::scoped_lock lock(files_->Mutex);
        files_->Held = "shelf:/res/" + name;
        files_->Changed.notify_all();
    }

    // Whether a bundle is being read.
    bool IsReading() const { return files_->Readers > 0; }
    // Returns the names of the bundles whose reading has begun since the last call.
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
