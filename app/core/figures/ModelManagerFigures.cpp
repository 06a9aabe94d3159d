// The part of ModelManager that dresses figures and shows them in windows.

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/figures/ModelManager.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/util/Format.h"
#include "framework/engine/PathIndexer.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

using namespace Varnis;
using Kavra::Client::Engine::PathIndexer;
using Kavra::Data::GameDataManager;

namespace {

// An outfit takes up to a megabyte.
constexpr std::size_t kMostLoaders = 16;

// Null before the player has a role.
Ref<Kavra::Data::Info::QuenRoleInfo> OwnRole() {
    const Ref<GameGlobal::KavraClient>& client = GameGlobal::Client();
    return client ? client->CharacterModule->RoleInfo : nullptr;
}

// Accepts hex digits in either case, with dashes just where the form has them. The cast is needed
// because isxdigit is undefined for negative char values.
bool IsUuid(const std::string& text) {
    constexpr std::string_view form = "00000000-0000-0000-0000-000000000000";
    return text.size() == form.size() && std::ranges::equal(text, form, [](char letter, char place) {
               return place == '-' ? letter == '-' : std::isxdigit(static_cast<unsigned char>(letter)) != 0;
           });
}

}  // namespace

// ---- Outfits

std::shared_ptr<AvatarLoader> ModelManager::GetLoader(const std::string& key) {
    const auto found = std::ranges::find(container_, key, [](const auto& loader) { return loader->UUID; });
    if (found != container_.end()) {
        // The outfit moves to the end, so back() is the one that was found.
        KeepLongest(found);
        return container_.back();
    }
    // More than one may have to go, when many were in use until now, as in a race.
    while (container_.size() >= kMostLoaders) {
        // A use count of 1 means that only container_ holds the outfit; those in defaults_ have at
        // least 2 and are passed over. The search starts at the front, so the one unused for
        // longest goes first.
        const auto rested = std::ranges::find(container_, 1, [](const auto& one) { return one.use_count(); });
        // With all outfits in use, the list grows past the limit. With 18 outfits, three of them
        // at rest, all three go, and the new one makes 16.
        if (rested == container_.end()) break;
        container_.erase(rested);
    }
    return container_.emplace_back(std::make_shared<AvatarLoader>(key));
}

// Turns the rest of the list by one place: for B in A B C D, the result is A C D B. The iterator
// must point to an outfit, not to the end.
void ModelManager::KeepLongest(std::vector<std::shared_ptr<AvatarLoader>>::iterator loader) {
    std::ranges::rotate(loader, std::next(loader), container_.end());
}

// Looks at the parts and ignores the key, so players dressed alike share an outfit. It does not
// count as a request: the order stays as it is.
std::shared_ptr<AvatarLoader> ModelManager::GetLoaderWithConfig(const PartMap& worn) const {
    const auto found =
        std::ranges::find_if(container_, [&](const auto& loader) { return loader->IsSame(worn); });
    return found != container_.end() ? *found : nullptr;
}

// Whoever still holds the outfit can go on using it; it is just not found here any more.
void ModelManager::RemoveLoader(const std::string& key) {
    std::erase_if(container_, [&](const auto& loader) { return loader->UUID == key; });
}

// ---- Figures

Task<ModelManager::ObjectHandle> ModelManager::LoadAvatar(std::string key, Ref<PartMap> worn,
                                                          AvatarModeType mode,
                                                          std::function<bool()> isWanted) {
    try {
        // Dress gets its own copy of the parts, so later changes to `worn` do not reach a figure
        // in the making. Waiting inside the try is what brings the errors of the task here.
        co_return co_await Dress(key, *worn, mode, std::move(isWanted));
    } catch (const OperationCanceledException&) {
        // Nobody waits for the figure any more.
    } catch (const std::exception& error) {
        Log().Error("The figure " + key + " cannot be dressed", error);
    }
    co_return nullptr;
}

// Outfits change while parts load, so the figure is made and copied in one step at the end.
Task<ModelManager::ObjectHandle> ModelManager::Dress(std::string key, PartMap worn, AvatarModeType mode,
                                                     std::function<bool()> isWanted) {
    const Engine::Handle<ModelManager> self = *this;
    // Holding the pointer across the waits keeps GetLoader from throwing the outfit out meanwhile.
    std::shared_ptr<AvatarLoader> loader = GetLoaderWithConfig(worn);
    if (!loader) {
        loader = GetLoader(key);
        // GetLoader may return an outfit that this key had before, with other parts; they are
        // replaced here.
        loader->SetData(worn);
    }
    // The outfit is surely in the list: it was found or added just above, with no wait in between.
    KeepLongest(std::ranges::find(container_, loader));
    const AvatarLoader::Controller controller =
        co_await GetAnimatorController(worn[AvatarPart::Skeleton], mode);
    const auto templates = co_await LoadParts(worn, mode);
    // Asked only once, after all waits. LoadAvatar turns this exception into null without an entry
    // in the log.
    if (!self || (isWanted && !isWanted())) throw OperationCanceledException();
    loader->Build(worn, mode, templates);
    co_return loader->CopyAvatar(controller);
}

// Loads all parts at once. Each missing one is an error in the log.
Task<std::vector<ModelManager::ObjectHandle>> ModelManager::LoadParts(PartMap worn, AvatarModeType mode) {
    const Engine::Handle<ModelManager> self = *this;
    const std::vector<WornPart> parts = VisibleParts(worn, mode, *Gender0Avatar, *Gender1Avatar);
    // All loads start before the first wait, so they run side by side. They are awaited in the
    // order of `parts`, so the templates keep that order whichever arrives first.
    std::vector<Task<WrapGO>> loading;
    for (const WornPart& part : parts)
        loading.push_back(templates_.Get(part.Asset, [&] { return LoadAvatarAsync(part.Asset); }));
    std::vector<ObjectHandle> templates;
    for (std::size_t i = 0; i < parts.size(); ++i) {
        // One try for each part lets the loop go on after a failure. With two of five parts
        // missing, the log gets two entries, and the count of three raises the exception below.
        try {
            const WrapGO wrap = co_await loading[i];
            templates.push_back(wrap->SceneObject());
        } catch (const std::exception& error) {
            Log().Error(Format("{0:G} {1} cannot be worn", parts[i].Slot, parts[i].Id), error);
        }
    }
    if (templates.size() < parts.size()) throw Exception("Parts of the outfit are missing");
    // dressing_ belongs to the manager, so this has to be checked before it is used.
    if (!self) throw OperationCanceledException();
    co_await dressing_.Turn();
    co_return templates;
}

// The sex of this client's player decides how all figures move.
Task<AvatarLoader::Controller> ModelManager::GetAnimatorController(std::uint32_t skeleton,
                                                                   AvatarModeType mode) {
    // Null leaves the figure with the movement of its skeleton. That is the result for other
    // skeletons, other modes, a player without a role, and a controller that fails to load.
    const auto role = OwnRole();
    if (skeleton != GameDataManager::DefaultSkeleton || mode != AvatarModeType::h_ || !role)
        co_return nullptr;
    try {
        const char* const name = role->Avatar->Sex == 1 ? "common_animator_boy" : "common_animator_gril";
        co_return co_await LoadAnimController("", name);
    } catch (const std::exception& error) {
        Log().Error("Figures move as their skeleton does", error);
    }
    co_return nullptr;
}

// ---- Views

ModelManager::View ModelManager::NewView(int width, int height) {
    // The view has no id yet and is not in fakeObjList_; Register sees to both.
    const View view = Code::System::Pool::ObjectPool<FakeObject>::Get();
    view->w = width;
    view->h = height;
    return view;
}

// Ids count up from 0 and are not given out again, so an old id cannot remove a newer view.
void ModelManager::Register(const View& view) {
    view->ID = fakeID_++;
    fakeObjList_.emplace(view->ID, view);
}

Task<ModelManager::View> ModelManager::GetFakeObject(std::string modelNameOrUuid, int width, int height) {
    const View view = NewView(width, height);
    try {
        if (!IsUuid(modelNameOrUuid)) {
            // Registered before the wait, so that the view can be updated and removed while its
            // model loads.
            Register(view);
            co_await view->Create(modelNameOrUuid, true);
            co_return view;
        }
        const auto role = OwnRole();
        Ref<PartMap> worn;
        if (role && role->uuid == modelNameOrUuid) {
            worn = role->Avatar->avatar;
        } else if (const auto snap =
                       co_await GameGlobal::CharacterModule()->GetOtherPlayerSnap(modelNameOrUuid)) {
            worn = snap->avatar;
        }
        // Without an outfit the view is returned unregistered, and RemoveFakeObject then disposes
        // of it directly.
        if (worn) co_await ShowAvatar(view, worn);
    } catch (const std::exception& error) {
        Log().Error("The view of " + modelNameOrUuid + " is incomplete", error);
    }
    co_return view;
}

Task<ModelManager::View> ModelManager::GetFakeAvatar(Ref<PartMap> worn, int width, int height) {
    const View view = NewView(width, height);
    try {
        co_await ShowAvatar(view, worn);
    } catch (...) {
        // The caller gets the error instead of a view, so nobody else could remove it.
        // GetFakeObject differs: it logs the error and returns the view.
        RemoveFakeObject(view);
        throw;
    }
    co_return view;
}

Task<> ModelManager::ShowAvatar(View view, Ref<PartMap> worn) {
    Register(view);
    // The id serves as the key of the outfit, so Register has to come first. Once the view is
    // disposed of, the lambda gives false and Dress stops before building.
    const ObjectHandle figure = co_await LoadAvatar(std::to_string(view->ID), worn, AvatarModeType::h_,
                                                    [view] { return static_cast<bool>(view); });
    // The view may have gone during the wait. A figure that was made nevertheless has no owner
    // then and is destroyed.
    if (view)
        view->Create(figure, true);
    else if (figure)
        figure->Destroy();
}

void ModelManager::RemoveFakeObject(const View& view) {
    if (view && !TryRemoveFakeObjectByID(view->ID)) view.Dispose();
}

bool ModelManager::TryRemoveFakeObjectByID(int id) {
    // Taken out of the map before Dispose, so that a second removal of the same id from within
    // finds nothing.
    const auto removed = fakeObjList_.extract(id);
    if (!removed) return false;
    removed.mapped().Dispose();
    return true;
}

void ModelManager::OnLateUpdate() {
    // Each view may remove itself or others while it is updated.
    for (auto next = fakeObjList_.begin(); next != fakeObjList_.end();) {
        // Copies of both, because the entry may vanish during Update while the id is still needed
        // below.
        const auto [id, view] = *next;
        Object().Home().Loop().MainThread()->Call([&, view = view] {
            if (view) view->Update();
        });
        // Searches by id, as the iterator may be invalid by now. With views 3, 5 and 8, if
        // updating 3 removes 5, the next is 8. A view added meanwhile has a higher id and gets its
        // turn in this pass.
        next = fakeObjList_.upper_bound(id);
    }
}

// ---- The start

Task<> ModelManager::PreLoad() {
    // Must come before the loads below, which begin with the first figure.
    Code::System::AB::ABSystemImpl::Inst().SetManifestBundleName("/res/" + PathIndexer::PlatformStr,
                                                                 "assetbundlemanifest");
    const Engine::Handle<ModelManager> self = *this;
    for (const auto& [key, worn] :
         {std::pair("Gender0Avatar", Gender0Avatar), {"Gender1Avatar", Gender1Avatar}}) {
        const ObjectHandle figure = co_await LoadAvatar(key, worn, AvatarModeType::h_);
        // A default figure that cannot be made ends the whole preparation, including the view and
        // the model below.
        if (!self || !figure) co_return;
        // Searched by parts, since Dress may have used an outfit with another key. The extra
        // pointer keeps GetLoader from dropping it.
        defaults_.push_back(GetLoaderWithConfig(*worn));
        // The figure was made only to get its parts loaded; the outfit stays.
        figure->Destroy();
    }
    const View view = co_await GetFakeObject("matchscene", 512, 512);
    if (!self) co_return;
    // The view itself stays registered, with its model switched off.
    if (view && view->Model()) view->Model()->SetActive(false);
    try {
        // Nobody waits for PreLoad, so a failure is caught and logged here.
        co_await LoadModelAB("WeakOutScence");
    } catch (const std::exception& error) {
        Log().Error("The start-up loads less than it could", error);
    }
}

}  // namespace Quen
