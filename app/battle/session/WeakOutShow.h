#pragma once

#include <map>
#include <vector>

#include "framework/core/threading/Task.h"
#include "framework/uikit/motion/Tweens.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/SceneText.h"

namespace Quen {

// The scene between two rounds of a match: each player stands on a plate, and the plates of players who are
// out fall. It is loaded once for a match, and keeps the players who go on:
//
//     WeakOutShow show;
//     show.PreLoad();                      // while a round is played
//     if (show.IsReady()) show.Start();    // behind it
//     show.Update(seconds);                // in each frame
//     show.Clear(hasNext);
//
// A client that shows nothing loads no scene, so IsReady stays false.
class WeakOutShow {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    struct Stand {
        ObjectHandle Plane;
        ObjectHandle Model;  // child of a physics body of its own
    };

    // Loads the scene with a figure for each player of the match room, without those who are out already.
    void PreLoad();
    // The scene is loaded, and is not shown at the moment.
    bool IsReady() const { return root_ && !root_->IsActive(); }
    void Start();
    void Update(double seconds);
    // Ends the show. Without a next one, the scene is destroyed as well.
    void Clear(bool hasNext);
    void Dispose();

    // The stands by user id. They are added one after the other, as the figures are loaded.
    const std::map<int, Stand>& RolePlane() const noexcept { return rolePlane_; }

private:
    Varnis::Task<> Load();
    Varnis::Task<> GenerateModel();
    void AddRole(int userId, const ObjectHandle& plane, const ObjectHandle& model);

    void ShowOut();
    void Release(std::size_t count);
    void ShowCount(int count);
    void PlayMusic() const;
    void CloseRanks();

    ObjectHandle root_;
    std::map<int, Stand> rolePlane_;
    std::vector<Stand> falling_;
    std::size_t released_ = 0;
    int shownCount_ = 0;
    Kui::Tweens tweens_;
    // Reset with the scene, which tells Load to stop.
    std::shared_ptr<const bool> match_;
};

}  // namespace Quen
