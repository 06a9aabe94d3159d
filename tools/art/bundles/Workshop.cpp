/*
 * Brings all bundles up to date and joins them into manifests and a data root. MakeAll compares
 * the record of each maker with its present sources and starts a process for those that differ.
 * That process calls Make, which runs the maker against an Output and then writes a new record.
 * The records on disk are what passes from these processes back to Finish, which therefore runs
 * after the last of them has ended well. Finish checks the makers against each other, removes
 * files that no record names, and ends with the dependency file for the build.
 */
#include "tools/art/bundles/Workshop.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <filesystem>
#include <mutex>
#include <set>
#include <sstream>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/threading/ForEachAtOnce.h"
#include "framework/core/util/MD5.h"
#include "framework/core/util/TextOrder.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Manifest.h"

namespace Art {

namespace fs = std::filesystem;

namespace {

const fs::path Bundles = "build/art/res";
const fs::path Records = "build/made";
const fs::path DataRoot = "build/data";

// The folders of the data root in which bundles lie: of a desktop, and of both kinds of phones. Each has its
// own manifest, named like the platform.
constexpr std::array<std::pair<std::string_view, std::string_view>, 3> Platforms = {{
    {"windows", "GameEditor"},
    {"android", "StreamingAssets/android"},
    {"ios", "StreamingAssets/ios"},
}};

void Write(const fs::path& file, std::span<const std::uint8_t> bytes) {
    // A file with the same content keeps its date.
    if (fs::exists(file) && std::ranges::equal(Varnis::IO::ReadAllBytes(file), bytes)) return;
    // Names may hold folders, such as "audio/jump.ab", which a first run does not find.
    fs::create_directories(file.parent_path());
    Varnis::IO::ReplaceFile(file, bytes);
}

void Write(const fs::path& file, const Engine::BundleWriter& bundle) {
    const std::vector<std::byte> bytes = bundle.Finish();
    Write(file, std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()));
}

// Output uses this to refuse a bundle with a bad name, and Finish uses it to keep plain files out
// of the manifest.
bool IsBundle(const std::string& name) {
    return name.ends_with(".ab") && Varnis::ToLower(name) == name;
}

// A folder that is there already, because bundles lie in it, gets links to what is in the target.
void Link(const fs::path& link, const fs::path& target) {
    // Has to come before the test for a folder, because is_directory follows links: a link to a
    // folder would pass as a real one, and the loop would then create links inside the target
    // itself.
    if (fs::is_symlink(link)) return;
    if (fs::is_directory(link)) {
        for (const auto& entry : fs::directory_iterator(target))
            Link(link / entry.path().filename(), entry.path());
        return;
    }
    fs::create_directories(link.parent_path());
    // The text of a link counts from the folder that holds it. For build/data/GameEditor/res and
    // the target build/art/res it is "../../art/res", so the project can be moved as a whole.
    fs::create_symlink(fs::relative(target, link.parent_path()), link);
}

}  // namespace

class Workshop::Output final : public IOutput {
public:
    void Write(const Engine::BundleWriter& bundle) override {
        const std::string& name = bundle.Name();
        if (!IsBundle(name))
            throw Varnis::ArgumentException("Bundles have names in lower case that end with .ab: " + name);
        // The name is claimed before the file is written, so a second bundle with the same name
        // throws instead of replacing the first.
        Add(name, bundle.Dependencies());
        // Needs the namespace, since the methods of the same name hide the functions above.
        Art::Write(Bundles / name, bundle);
    }
    void Write(const std::string& name, std::span<const std::uint8_t> bytes) override {
        // Plain files are recorded as well, without dependencies. Otherwise IsUpToDate would not
        // miss them, and Finish would delete them as old.
        Add(name, {});
        Art::Write(Bundles / name, bytes);
    }
    // Leaves the map to the caller and takes no lock, so all threads of the maker must have
    // finished.
    std::map<std::string, std::vector<std::string>> TakeBundles() { return std::move(bundles_); }

private:
    void Add(const std::string& name, std::vector<std::string> dependencies) {
        // Guards just the map. The files are written outside the lock, so threads do not wait for
        // each other's disk work.
        const std::lock_guard guard(lock_);
        if (!bundles_.emplace(name, std::move(dependencies)).second)
            throw Varnis::ArgumentException("There are two bundles with the name " + name);
    }

    std::mutex lock_;
    std::map<std::string, std::vector<std::string>> bundles_;
};

// Visits folders as well: their dates tell whether files were added or removed.
template <class Visit>
void Workshop::ForEachSource(const Maker& maker, const Visit& visit) const {
    for (const std::vector<std::string>& sources : {form_, maker.Sources}) {
        for (const std::string& source : sources) {
            if (!fs::exists(source))
                throw Varnis::ArgumentException("The maker " + maker.Name + " needs " + source);
            visit(fs::path(source));
            if (!fs::is_directory(source)) continue;
            for (const auto& entry : fs::recursive_directory_iterator(source)) visit(entry.path());
        }
    }
}

std::string Workshop::KeyOf(const Maker& maker) const {
    // Folders are listed in no fixed order, and two sources may overlap, such as a folder and a
    // file in it. The set sorts the paths and drops duplicates, so equal sources give an equal
    // key.
    std::set<std::string> files;
    ForEachSource(maker, [&](const fs::path& path) {
        if (fs::is_regular_file(path)) files.insert(path.string());
    });
    std::string all;
    // The path goes in beside the digest, so renaming a file changes the key too.
    for (const std::string& file : files)
        all += file + "\n" + Varnis::CMD5::CalculateMD5(fs::directory_entry(file)) + "\n";
    return Varnis::CMD5::CalculateMD5(all);
}

// A record has a line for the key, and one for each bundle: its name and those of the bundles that it uses,
// with tabs between them.
std::optional<Workshop::Record> Workshop::Read(const Maker& maker) {
    const fs::path file = Records / maker.Name;
    if (!fs::exists(file)) return std::nullopt;
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes(file);
    std::istringstream lines(std::string(bytes.begin(), bytes.end()));
    Record record;
    std::getline(lines, record.Key);
    for (std::string line, word; std::getline(lines, line);) {
        std::istringstream words(line);
        std::getline(words, word, '\t');
        // The line "a.ab", tab, "b.ab", tab, "c.ab" gives the entry a.ab with b.ab and c.ab. The
        // entry is created here, so a name without dependencies is kept with an empty list.
        std::vector<std::string>& dependencies = record.Bundles[word];
        while (std::getline(words, word, '\t')) dependencies.push_back(word);
    }
    return record;
}

bool Workshop::IsUpToDate(const Maker& maker) const {
    const std::optional<Record> record = Read(maker);
    // The key is computed only if there is a record. One deleted output is enough to run the maker
    // again, but the content of the outputs is not compared.
    return record && record->Key == KeyOf(maker) &&
           std::ranges::all_of(record->Bundles,
                               [](const auto& bundle) { return fs::exists(Bundles / bundle.first); });
}

void Workshop::Make(const std::string& name) const {
    const auto maker = std::ranges::find(makers_, name, &Maker::Name);
    if (maker == makers_.end()) throw Varnis::ArgumentException("There is no maker " + name);
    // The key is taken before the work, so that a source that changes meanwhile is made again. After a
    // mistake there is no record, and the maker runs again.
    std::string record = KeyOf(*maker) + "\n";
    fs::remove(Records / name);
    Engine::Application application;
    Output output;
    maker->Make(output);
    for (const auto& [bundle, dependencies] : output.TakeBundles()) {
        record += bundle;
        for (const std::string& dependency : dependencies) record += "\t" + dependency;
        record += "\n";
    }
    Write(Records / name, Varnis::BytesOf(record));
}

bool Workshop::MakeAll(const Start& start) const {
    std::vector<const Maker*> busy;
    for (const Maker& maker : makers_)
        if (!IsUpToDate(maker)) busy.push_back(&maker);
    // Set from several threads. A failure is just noted here and does not throw.
    std::atomic<bool> isGood = true;
    Varnis::ForEachAtOnce(busy, [&](const Maker* maker) {
        if (!start(maker->Name)) isGood = false;
    });
    // Also runs when no maker was busy, so that the files of a maker that was taken off the list
    // still disappear.
    if (isGood) Finish();
    return isGood;
}

void Workshop::Finish() const {
    Engine::Application application;
    const auto manifest = std::make_shared<Engine::Manifest>();
    manifest->SetName("AssetBundleManifest");
    std::set<fs::path> files;
    for (const Maker& maker : makers_) {
        // Throws if a maker has no record, which is why MakeAll comes here only after success.
        const Record record = Read(maker).value();
        for (const auto& [name, dependencies] : record.Bundles) {
            // The set finds clashes between makers, which Output cannot see since it knows one
            // maker, and later tells which files to keep.
            if (!files.insert(Bundles / name).second)
                throw Varnis::ArgumentException("Two makers make the bundle " + name);
            if (IsBundle(name)) manifest->Entries.push_back({name, dependencies});
        }
    }
    for (const auto& [platform, root] : Platforms) {
        Engine::BundleWriter bundle(std::string(platform), application.Bundles().Kinds());
        bundle.Add(manifest);
        Art::Write(Bundles / platform, bundle);
        // Without this, the cleaning below would delete the manifest just written, as no record
        // names it.
        files.insert(Bundles / platform);
        Link(DataRoot / root / "res", Bundles);
    }
    // Follows the links to the bundles on purpose. If data/ has a StreamingAssets folder, the real
    // folder made above is now filled link by link. In the other order it would become a link
    // itself, and the bundle links would be created inside data/.
    for (const auto& entry : fs::directory_iterator("data"))
        Link(DataRoot / entry.path().filename(), entry.path());

    // Collected first and removed afterwards, so that the folders do not change while the iterator
    // walks them.
    std::vector<fs::path> old;
    for (const auto& entry : fs::recursive_directory_iterator(Bundles))
        if (entry.is_regular_file() && !files.contains(entry.path())) old.push_back(entry.path());
    for (const fs::path& file : old) fs::remove(file);
    WriteDependencies();
}

// Tells the build which files to watch, so that it knows when to run this program again.
void Workshop::WriteDependencies() const {
    std::string root;
    for (const char letter : fs::current_path().string()) {
        if (letter == ' ') root += '\\';  // otherwise the path ends here
        root += letter;
    }
    std::string rule = root + "/" + Records.string() + "/all:";
    for (const Maker& maker : makers_)
        ForEachSource(maker, [&](const fs::path& path) { rule += " \\\n  " + root + "/" + path.string(); });
    Write(Records / "all.d", Varnis::BytesOf(rule + "\n"));
}

}  // namespace Art
