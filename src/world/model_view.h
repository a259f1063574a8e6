// The body of a character. It hangs below the character's view and is handed from one to the next.
#pragma once

#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"
#include "model/uid.h"

class APersistentBuff;
class FootstepHandler;
class Model;

class AModelView : public Component {
public:
    virtual ::Animator& Animator() const = 0;
    virtual const std::vector<Ref<Model>>& Renderers() const = 0;
    /// Where attacks aim at.
    virtual std::vector<Ref<Transform>> TargetPoints() const { return {}; }

    /// Of the entity that it belongs to.
    ::Uid Uid() const { return uid_; }
    void AssignUid(::Uid uid) { uid_ = uid; }

    /// Makes what a body needs once, at the first call.
    void EnsureInit();
    ::FootstepHandler& FootstepHandler();
    /// Those that sit on the body.
    const std::vector<APersistentBuff*>& PersistentBuffs();

    void SetDespawn(std::function<void(AModelView&)> despawn) { despawn_ = std::move(despawn); }
    /// Puts the animator back to rest and gives the body back to its pool.
    void Dispose();

private:
    ::Uid uid_;
    Ref<::FootstepHandler> footstepHandler_;
    std::optional<std::vector<APersistentBuff*>> persistentBuffs_;
    std::function<void(AModelView&)> despawn_;
};
