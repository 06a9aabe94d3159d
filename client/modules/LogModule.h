#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "framework/core/threading/ThreadExecutor.h"
#include "gate/client/GateClientModule.h"

namespace Kavra::Client::Modules {

// Writes logs of the game to files on this device, without making anybody wait, for a client that adds it:
//
//     logs->Init(application.PersistentDataPath() + "/logs");
//     logs->Log(clubLog);  // a LocalLogInfo
//
// What cannot be written is an error in the client's log, and the next entry follows.
class LogModule : public Gate::Client::GateClientModule {
public:
    explicit LogModule(Gate::Client::GateClient& client);

    // The folder of the files, which may be missing. Before the first entry.
    void Init(const std::filesystem::path& persistPath);

    // Anything with a FileName and a Format, whose text is taken right now. The file is begun anew by its
    // first entry. Any thread may call it.
    template <class Content>
    void Log(const Content& content) {
        Write(content.FileName, content.Format());
    }

protected:
    // Waits until everything is written.
    void Disposing() override;

private:
    class Files;

    void Write(std::string_view fileName, std::string text);

    // The writer's. It may go on a little longer than the module.
    const std::shared_ptr<Files> files_;
    Varnis::Concurrent::SingleThreadExecutor writer_;
};

}  // namespace Kavra::Client::Modules
