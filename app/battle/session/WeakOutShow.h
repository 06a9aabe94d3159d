#pragma once

#include <map>
#include <vector>

#include "framework/core/threading/Task.h"
#include "framework/uikit/motion/Tweens.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/SceneText.h"

namespace Quen {

// What is shown between two rounds of a match: everybody stands on a plate of his own, and those of people
// who are out fall. The scene is loaded once for a match, and keeps those who go on:
//
//     WeakOutShow show;
//     show.PreLoad();                      // while a round is played
//     if (show.IsReady()) show.Start();    // behind it
//     show.Update(seconds);                // in each frame
//     show.Clear(hasNext);
//
// A battle that nobody sees has no scene. Then none of this does anything.
class WeakOutShow {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    struct Stand {
        ObjectHandle Plane;
        ObjectHandle Model;  // stands on a body of its own
    };

    // Of the match room's people. Those who were out before have none.
    void PreLoad();
    // The scene is there, and does not show.
    bool IsReady() const { return root_ && !root_->IsActive(); }
    void Start();
    void Update(double seconds);
    // Ends the show. Without another one after it, the scene goes too.
    void Clear(bool hasNext);
    void Dispose();

    // By user id. They come one after the other.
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
    // Ends with the scene, for those who load.
    std::shared_ptr<const bool> match_;
};

}  // namespace Quen
