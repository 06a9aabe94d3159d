#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "framework/core/threading/ThreadExecutor.h"
#include "gate/client/GateClientModule.h"

namespace Kavra::Client::Modules {

// Writes logs of the game to files on this device, on a thread of its own. A client has to add this module:
//
//     logs->Init(application.PersistentDataPath() + "/logs");
//     logs->Log(clubLog);  // a LocalLogInfo
//
// An entry that cannot be written becomes an error in the client's log.
class LogModule : public Gate::Client::GateClientModule {
public:
    explicit LogModule(Gate::Client::GateClient& client);

    // The folder for the files, which need not exist yet. Call it before the first entry.
    void Init(const std::filesystem::path& persistPath);

    // Takes any object with a FileName and a Format, whose text is read at once. The first entry of a file
    // replaces an older file. Any thread may call it.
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

    // Used by the writer's thread, which may go on a little longer than the module.
    const std::shared_ptr<Files> files_;
    Varnis::Concurrent::SingleThreadExecutor writer_;
};

}  // namespace Kavra::Client::Modules
